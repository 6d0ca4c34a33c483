import type { HostOperations } from "./contract.ts";

/**
 * How the failures of an operation travel. "plain": as the message alone. "localized": with the
 * reference to a translated message, when the failure has one. "schedule": the same, in a record that
 * tells success from failure. "kanban": as an error code with its message, for board pages.
 */
export type FailureConvention = "plain" | "localized" | "schedule" | "kanban";

/** The operations whose failures are more than a message. */
export const FAILURE_CONVENTIONS: { [Name in keyof HostOperations]?: FailureConvention } = {
  runLocalProject: "localized",
  awaitLocalRun: "localized",
  submitLocalWorkflowUserInput: "localized",
  createLocalProjectFromFiles: "localized",
  cloneLocalProject: "localized",
  materializeServerProject: "localized",
  materializeServerProjectGroup: "localized",
  openLocalDesktopState: "localized",
  saveLocalConversationChanges: "localized",
  saveLocalProjectFiles: "localized",
  replaceLocalProjectFiles: "localized",
  saveLocalProjectEnvConfig: "localized",
  updateLocalProjectInfo: "localized",
  saveLocalWorkspaceFolderFiles: "localized",
  listLocalWorkflowSchedules: "schedule",
  createLocalWorkflowSchedule: "schedule",
  updateLocalWorkflowSchedule: "schedule",
  deleteLocalWorkflowSchedule: "schedule",
  runLocalWorkflowSchedule: "schedule",
  listLocalWorkflowScheduleFires: "schedule",
  removeBuiltinProject: "localized",
  createTerminalSession: "localized",
  invokeKanbanBridge: "kanban",
};
