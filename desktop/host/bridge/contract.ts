import type { WorkflowScheduleInput } from "@orvanta/shared/schedules";
import type { WorkflowSourceFile } from "@orvanta/shared/source-files";
import type {
  ConnectionChange,
  ConnectionInfo,
  DesktopReleaseChannel,
} from "../configuration/index.ts";
import type {
  LocalProjectFilesResult,
  LocalProjectInfoUpdate,
  LocalProjectServerBinding,
  LocalProjectSummary,
  LocalWorkspaceOpenResult,
  ProjectGroupMaterializationResult,
  ServerProject,
  ServerProjectGroup,
} from "../local-projects/types.ts";
import type { LocalWorkflowFile } from "../run-files/index.ts";
import type {
  LocalProjectRuntimeEvent,
  LocalRunRequestOptions,
  LocalRunResult,
  UserInputSubmission,
} from "../runs/types.ts";
import type {
  CompactWorkflowExecutionReport,
  LocalDesktopStateSnapshot,
  LocalRunRecord,
  LocalRunSummary,
  PreviewedWorkflowSchedule,
  RecentLocalRunTaskPage,
  RuntimeConversationSnapshot,
  StoredFileReference,
  WorkflowConversations,
  WorkflowScheduleFire,
} from "../store/index.ts";
import type {
  LocalStructureInspectionResult,
  OrvantaCliResult,
  ParamResolveAnswer,
  ParamResolveRequest,
} from "../tool/index.ts";

export interface DesktopLoginItemState {
  /** Whether the system starts the application at login. */
  enabled: boolean;
  backgroundArgument: string;
}

/** A run that is still going on, with the message that it writes into its conversation. */
export interface LocalRuntimeSnapshot {
  runRecord: LocalRunRecord;
  conversation?: RuntimeConversationSnapshot;
}

/** Every operation that a page may ask of the host. */
export interface HostOperations {
  getConnectionInfo(): Promise<ConnectionInfo>;
  /** Connects to a server or goes on without one; what is started afterwards uses the new connection. */
  setConnectionInfo(change: ConnectionChange): Promise<ConnectionInfo>;
  setDesktopReleaseChannel(channel: DesktopReleaseChannel): Promise<never>;
  getDesktopVersion(): Promise<string>;
  getDesktopLoginItem(): Promise<DesktopLoginItemState>;
  setDesktopLoginItem(enabled: boolean): Promise<DesktopLoginItemState>;

  /** Those whose folders hold a valid project, the one that changed last first. */
  listLocalProjects(): Promise<LocalProjectSummary[]>;
  /** Lets the user choose a folder. Null when they close the picker. */
  importLocalProjectFolder(): Promise<LocalProjectFilesResult | null>;
  /** The same for any folder; one that holds no project is registered beside them. */
  openLocalWorkspaceDirectory(): Promise<LocalWorkspaceOpenResult | null>;
  readLocalProjectFiles(projectId: string): Promise<LocalProjectFilesResult>;
  /** Shows the project's folder in the file manager. */
  openLocalProjectFolder(projectId: string): Promise<void>;
  /** Forgets the project. Its folder, its runs and its conversations stay. */
  removeLocalProjectRegistration(projectId: string): Promise<{ projectId: string }>;
  updateLocalProjectInfo(
    projectId: string,
    update: LocalProjectInfoUpdate,
  ): Promise<LocalProjectSummary>;

  /** Makes a project that of the server. It goes on with all that it has, under the id of the server. */
  bindLocalProjectToServer(
    projectId: string,
    binding: LocalProjectServerBinding,
  ): Promise<LocalProjectSummary>;
  /** Gives a project another id, which the server has chosen when it was published. */
  rebindLocalProjectId(projectId: string, nextWorkflowId: string): Promise<LocalProjectSummary>;
  /** Puts a server project into a new folder. */
  materializeServerProject(project: ServerProject): Promise<LocalProjectFilesResult>;
  /** The same for a board together with the projects whose data it reads: all of them or none. */
  materializeServerProjectGroup(
    group: ServerProjectGroup,
  ): Promise<ProjectGroupMaterializationResult>;

  /** Runs a workflow to its end, or until it asks the user; its events arrive meanwhile. */
  runLocalProject(
    projectId: string,
    args: string[],
    options?: LocalRunRequestOptions,
  ): Promise<LocalRunResult>;
  /** Answers the question that a run waits with; the run goes on as in `runLocalProject`. */
  submitLocalWorkflowUserInput(
    projectId: string,
    runId: string,
    submission: UserInputSubmission,
  ): Promise<LocalRunResult>;
  /** Ends a run that waits with a question. */
  cancelLocalWorkflowUserInput(
    projectId: string,
    runId: string,
    question: { requestId: string },
  ): Promise<{ cancelled: true; runRecord: LocalRunRecord }>;
  /** Asks the project's own code what the parameter form shows. It never fails. */
  resolveLocalProjectParams(
    projectId: string,
    request: ParamResolveRequest,
    runtimeLocale?: string,
  ): Promise<ParamResolveAnswer>;
  /** Reads what a project consists of, from the given unsaved files when there are any. */
  inspectLocalProjectStructure(
    projectId: string,
    files?: WorkflowSourceFile[],
  ): Promise<LocalStructureInspectionResult>;

  /** Runs a command of `orvanta workspace`. */
  runOrvantaCli(
    args: string[],
    cwd?: string,
    options?: { requestId?: string },
  ): Promise<OrvantaCliResult>;
  /** Cancels a run or a command by the id that its request was given. */
  cancelOrvantaCli(requestId: string): Promise<{ cancelled: boolean }>;
  uploadWorkflowFilesWithCli(
    workflowName: string,
    files: WorkflowSourceFile[],
    options?: { create?: boolean; requestId?: string },
  ): Promise<OrvantaCliResult>;
  downloadWorkflowFilesWithCli(
    workflowName: string,
    target: string,
  ): Promise<OrvantaCliResult & { files: WorkflowSourceFile[] }>;

  /** Lets the user choose files for a run; none when they close the picker. */
  uploadLocalWorkflowFiles(
    projectId: string,
    options?: { accept?: string[]; conversationId?: string },
  ): Promise<StoredFileReference[]>;
  /** Keeps files that were dropped or pasted into the page. */
  uploadLocalWorkflowFileBuffers(
    projectId: string,
    files: { name: string; mimeType: string; bytes: Uint8Array }[],
    options?: { conversationId?: string },
  ): Promise<StoredFileReference[]>;
  addLocalWorkflowClipboardImage(
    projectId: string,
    options?: { conversationId?: string },
  ): Promise<StoredFileReference[]>;
  getLocalWorkflowFile(fileId: string): Promise<LocalWorkflowFile>;
  deleteLocalWorkflowFile(fileId: string): Promise<{ id: string }>;

  /** What the page starts from. Runs that are still open had a page that is gone, and count as interrupted. */
  readLocalDesktopState(): Promise<LocalDesktopStateSnapshot>;
  /** Takes over the conversations that an older page kept in the browser. */
  migrateLocalConversations(
    conversations: Record<string, WorkflowConversations>,
  ): Promise<LocalDesktopStateSnapshot>;
  /** Replaces all conversations. */
  saveLocalConversations(
    conversations: Record<string, WorkflowConversations>,
  ): Promise<LocalDesktopStateSnapshot>;
  completeLocalDesktopStateMigration(): Promise<void>;
  /** Newest first; 20 unless told otherwise. */
  listLocalRunRecords(workflowId: string, limit?: number): Promise<LocalRunSummary[]>;
  /** The newest run of each schedule and conversation, and every other run. */
  listRecentLocalRunTasks(limit?: number, offset?: number): Promise<RecentLocalRunTaskPage>;
  getLocalRunRecord(workflowId: string, runId: string): Promise<LocalRunRecord | null>;
  getLocalRunStorageReport(
    workflowId: string,
    runId: string,
  ): Promise<{ report: CompactWorkflowExecutionReport } | null>;
  /** Keeps a run as far as it has come. Of the snapshots that follow each other, only the newest waits. */
  saveLocalRuntimeSnapshot(workflowId: string, snapshot: LocalRuntimeSnapshot): Promise<void>;
  deleteLocalRunRecord(workflowId: string, runId: string): Promise<{ deleted: boolean }>;

  /** Oldest first. */
  listLocalWorkflowSchedules(workflowId: string): Promise<PreviewedWorkflowSchedule[]>;
  createLocalWorkflowSchedule(
    workflowId: string,
    input: WorkflowScheduleInput,
  ): Promise<PreviewedWorkflowSchedule>;
  updateLocalWorkflowSchedule(
    workflowId: string,
    scheduleId: string,
    input: WorkflowScheduleInput,
  ): Promise<PreviewedWorkflowSchedule>;
  deleteLocalWorkflowSchedule(
    workflowId: string,
    scheduleId: string,
  ): Promise<{ deleted: boolean }>;
  /** Runs it at once; the fire is a skipped one while the previous one lasts. */
  runLocalWorkflowSchedule(workflowId: string, scheduleId: string): Promise<WorkflowScheduleFire>;
  /** Newest first; 50 unless told otherwise. */
  listLocalWorkflowScheduleFires(
    workflowId: string,
    scheduleId: string,
    limit?: number,
  ): Promise<WorkflowScheduleFire[]>;
}

/** What the host tells its page, by the name under which the page listens, with what comes along. */
export interface HostEvents {
  onLocalProjectRuntimeEvent: LocalProjectRuntimeEvent;
  onLocalWorkflowSchedulesChanged: { workflowId: string };
}

/** The names of the events, complete because the compiler says so. */
export const HOST_EVENT_NAMES = Object.keys({
  onLocalProjectRuntimeEvent: true,
  onLocalWorkflowSchedulesChanged: true,
} satisfies Record<keyof HostEvents, true>);

export interface BridgeStartValues {
  /** The languages of the operating system, most preferred first. */
  systemLanguages: string[];
  /** The desktop builds that exist; null on every other system. */
  desktopPlatform: "macos" | "windows" | null;
  platform: NodeJS.Platform;
}

type BridgeSubscriptions = {
  /** Returns the function that ends this subscription alone. */
  [Event in keyof HostEvents]: (callback: (payload: HostEvents[Event]) => void) => () => void;
};

/** The page's only way to the host: `window.orvantaDesktop`. */
export interface DesktopBridge extends BridgeStartValues, HostOperations, BridgeSubscriptions {
  /** Moves the window while the user drags a title bar of the page's own. */
  moveWindowBy(x: number, y: number): void;
}

/** The host's side of each operation; an answer may be there at once. */
export type HostHandlers = {
  [Name in keyof HostOperations]: (
    ...args: Parameters<HostOperations[Name]>
  ) => Awaited<ReturnType<HostOperations[Name]>> | ReturnType<HostOperations[Name]>;
};

/**
 * How the failures of an operation travel. "plain": as the message alone. "localized": with the
 * reference to a translated message, when the failure has one. "schedule": the same, in a record that
 * tells success from failure. "kanban": as an error code with its message, for board pages.
 */
export type FailureConvention = "plain" | "localized" | "schedule" | "kanban";

/** The operations whose failures are more than a message. */
export const FAILURE_CONVENTIONS: { [Name in keyof HostOperations]?: FailureConvention } = {
  runLocalProject: "localized",
  submitLocalWorkflowUserInput: "localized",
  materializeServerProjectGroup: "localized",
  listLocalWorkflowSchedules: "schedule",
  createLocalWorkflowSchedule: "schedule",
  updateLocalWorkflowSchedule: "schedule",
  deleteLocalWorkflowSchedule: "schedule",
  runLocalWorkflowSchedule: "schedule",
  listLocalWorkflowScheduleFires: "schedule",
};
