import { translateDesktop, type MessageKey } from "@orvanta/shared/i18n";
import { isWorkflowProjectType, type WorkflowProjectType } from "@orvanta/shared/project-types";
import {
  BookOpenText,
  Boxes,
  CalendarClock,
  Database,
  Files,
  Info,
  Play,
  SquareTerminal,
  type LucideIcon,
} from "lucide-react";
import type { ComponentType } from "react";
import { LateViews } from "../../kit/late-view/index.ts";
import type { WorkspaceView } from "../../store/index.ts";
import type { WorkspaceRoomProps } from "./room-props.ts";

/** What a workspace is about: a registered folder, or a project of one of the types. */
type WorkspacePlace = "folder" | WorkflowProjectType;

interface WorkspaceViewDefinition {
  view: WorkspaceView;
  label: MessageKey<"desktop">;
  description: MessageKey<"desktop">;
  icon: LucideIcon;
  places: readonly WorkspacePlace[];
  /** What shows it, loaded when it is first needed. A view that has no room yet is offered nowhere. */
  Room?: ComponentType<WorkspaceRoomProps>;
}

const rooms = new LateViews<WorkspaceRoomProps>([
  async () => (await import("../diagnostics/index.ts")).loadDiagnosticViews(),
  () => import("../assistant/index.ts"),
]);

/** Loads what is not there yet of every view. */
export function loadWorkspaceRooms(): Promise<void> {
  return rooms.loadAll();
}

const PROJECTS = ["kanban", "workflow", "conversation"] as const;

/** Every view, in the order of the rail. */
const WORKSPACE_VIEWS: readonly WorkspaceViewDefinition[] = [
  {
    view: "kanban",
    label: "activityPreviewLabel",
    description: "activityPreviewDescription",
    icon: Boxes,
    places: ["kanban"],
    Room: rooms.add(async () => (await import("../board/index.ts")).BoardWorkspace),
  },
  {
    view: "run",
    label: "activityRunLabel",
    description: "activityRunDescription",
    icon: Play,
    places: ["workflow", "conversation"],
    Room: rooms.add(async () => (await import("../execution-panel.tsx")).ExecutionPanel),
  },
  {
    view: "schedules",
    label: "activitySchedulesLabel",
    description: "activitySchedulesDescription",
    icon: CalendarClock,
    places: ["workflow"],
    Room: rooms.add(async () => (await import("../schedules/index.ts")).WorkflowSchedulesWorkspace),
  },
  {
    view: "info",
    label: "activityInfoLabel",
    description: "activityInfoDescription",
    icon: Info,
    places: PROJECTS,
    Room: rooms.add(async () => (await import("../info/index.ts")).ProjectInfoWorkspace),
  },
  {
    view: "knowledge",
    label: "activityKnowledgeLabel",
    description: "activityKnowledgeDescription",
    icon: BookOpenText,
    places: PROJECTS,
    Room: rooms.add(
      async () => (await import("../data/knowledge/index.ts")).ProjectKnowledgeWorkspace,
    ),
  },
  {
    view: "kv",
    label: "activityKvLabel",
    description: "activityKvDescription",
    icon: Database,
    places: PROJECTS,
    Room: rooms.add(async () => (await import("../data/key-values/index.ts")).ProjectKVWorkspace),
  },
  {
    view: "files",
    label: "activityFilesLabel",
    description: "activityFilesDescription",
    icon: Files,
    places: ["folder", ...PROJECTS],
    Room: rooms.add(async () => (await import("../files/index.ts")).FilesWorkspace),
  },
  {
    view: "terminal",
    label: "activityTerminalLabel",
    description: "activityTerminalDescription",
    icon: SquareTerminal,
    places: ["folder", ...PROJECTS],
    Room: rooms.add(async () => (await import("../terminal/index.ts")).TerminalPanel),
  },
];

/** Where a workspace begins, and where it goes from a view that it doesn't have. */
const FIRST_VIEWS: Record<WorkspacePlace, WorkspaceView> = {
  folder: "files",
  kanban: "kanban",
  workflow: "run",
  conversation: "run",
};

interface WorkspaceActivityItem {
  view: WorkspaceView;
  label: string;
  description: string;
  icon: LucideIcon;
}

/** All views, with their texts in the current language. */
export function getWorkspaceActivityItems(): WorkspaceActivityItem[] {
  return WORKSPACE_VIEWS.map(({ view, label, description, icon }) => ({
    view,
    label: translateDesktop(label),
    description: translateDesktop(description),
    icon,
  }));
}

/** A project whose type nobody knows yet is taken for a conversation, which has the fewest views. */
export function readWorkspacePlace(
  isFolder: boolean,
  projectType: WorkflowProjectType | undefined,
): WorkspacePlace {
  if (isFolder) return "folder";
  return isWorkflowProjectType(projectType) ? projectType : "conversation";
}

/** Whether the rail shows the view. */
export function isWorkspaceViewOffered(view: WorkspaceView, place: WorkspacePlace): boolean {
  return hasView(findWorkspaceView(view), place);
}

/** The view itself where the workspace has it, else the one that takes its place. */
export function resolveWorkspaceView(view: WorkspaceView, place: WorkspacePlace): WorkspaceView {
  const candidates = [
    findWorkspaceView(view),
    findWorkspaceView(FIRST_VIEWS[place]),
    ...WORKSPACE_VIEWS,
  ];
  return candidates.find((candidate) => hasView(candidate, place))!.view;
}

export function findWorkspaceView(view: WorkspaceView): WorkspaceViewDefinition {
  return WORKSPACE_VIEWS.find((definition) => definition.view === view)!;
}

function hasView({ places, Room }: WorkspaceViewDefinition, place: WorkspacePlace): boolean {
  return Room !== undefined && places.includes(place);
}
