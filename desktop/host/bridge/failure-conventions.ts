import type { HostOperations } from "./contract.ts";

/**
 * How the failures of an operation travel. "localized": as the message, with the reference to a
 * translated one when the failure has it. "schedule": the same, in a record that tells success from
 * failure. "kanban": as an error code with its message, for board pages.
 */
export type FailureConvention = "localized" | "schedule" | "kanban";

/** The operations whose failures are not simply "localized". */
export const FAILURE_CONVENTIONS: { [Name in keyof HostOperations]?: FailureConvention } = {
  listLocalWorkflowSchedules: "schedule",
  createLocalWorkflowSchedule: "schedule",
  updateLocalWorkflowSchedule: "schedule",
  deleteLocalWorkflowSchedule: "schedule",
  runLocalWorkflowSchedule: "schedule",
  listLocalWorkflowScheduleFires: "schedule",
  invokeKanbanBridge: "kanban",
};
