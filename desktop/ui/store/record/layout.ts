import { readStoredRecord } from "@orvanta/shared/browser-storage";
import { isRecord } from "@orvanta/shared/json";
import type { WorkspaceTarget } from "../../../host/local-projects/types.ts";

export type WorkspaceView =
  "run" | "kanban" | "schedules" | "info" | "knowledge" | "kv" | "files" | "terminal";

export interface PanelLayout {
  /** In whole pixels. */
  width: number;
  hidden: boolean;
}

export type WorkspacePanel = "resourceExplorer" | "fileList" | "developerAssistant" | "diagnostics";

export type WorkspaceLayout = Record<WorkspacePanel, PanelLayout>;

/** What the drawer beside a run can show of it. */
export type WorkspaceDiagnosticView = "diagram" | "logs";

/** Which views and panels of the open project are in sight. */
export interface LayoutRecord {
  workspaceCenterView: WorkspaceView;
  workspaceLayout: WorkspaceLayout;
  /** What the drawer shows of the selected run, or showed until it was hidden; null before it was opened. */
  workspaceDiagnostic: WorkspaceDiagnosticView | null;
  terminalOpen: boolean;
  terminalProjectId: string;
  /** Absent for a project on the server. */
  terminalTarget?: WorkspaceTarget;
  terminalHeight: number;
}

/** In pixels. */
interface PanelLimits {
  minWidth: number;
  maxWidth: number;
}

export const WORKSPACE_PANEL_LIMITS: Record<WorkspacePanel, PanelLimits> = {
  resourceExplorer: { minWidth: 200, maxWidth: 420 },
  fileList: { minWidth: 180, maxWidth: 420 },
  developerAssistant: { minWidth: 320, maxWidth: 480 },
  diagnostics: { minWidth: 360, maxWidth: 820 },
};

const DEFAULT_WORKSPACE_LAYOUT: WorkspaceLayout = {
  resourceExplorer: { width: 248, hidden: false },
  fileList: { width: 244, hidden: false },
  developerAssistant: { width: 390, hidden: false },
  diagnostics: { width: 520, hidden: true },
};

export const WORKSPACE_LAYOUT_STORAGE_KEY = "orvanta:workspace-layout:v1";

const DEFAULT_TERMINAL_HEIGHT = 260;

export function clampWidth(panel: WorkspacePanel, width: number): number {
  const { minWidth, maxWidth } = WORKSPACE_PANEL_LIMITS[panel];
  return Math.min(Math.max(Math.round(width), minWidth), maxWidth);
}

/** A whole layout, whatever is stored. */
export function normalizeWorkspaceLayout(stored: Record<string, unknown>): WorkspaceLayout {
  const panels = Object.keys(DEFAULT_WORKSPACE_LAYOUT) as WorkspacePanel[];
  return Object.fromEntries(
    panels.map((panel) => {
      const { width, hidden } = isRecord(stored[panel]) ? stored[panel] : {};
      const standard = DEFAULT_WORKSPACE_LAYOUT[panel];
      return [
        panel,
        {
          width: clampWidth(panel, Number.isFinite(width) ? (width as number) : standard.width),
          hidden: typeof hidden === "boolean" ? hidden : standard.hidden,
        },
      ];
    }),
  ) as WorkspaceLayout;
}

export const initialLayout: LayoutRecord = {
  workspaceCenterView: "run",
  workspaceLayout: normalizeWorkspaceLayout(readStoredRecord(WORKSPACE_LAYOUT_STORAGE_KEY)),
  workspaceDiagnostic: null,
  terminalOpen: false,
  terminalProjectId: "",
  terminalHeight: DEFAULT_TERMINAL_HEIGHT,
};
