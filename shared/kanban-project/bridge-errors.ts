/** All that a board learns of a failure: a code and its fixed text, never what happened inside. */
import { isRecord } from "@orvanta/shared/json";

interface KanbanBridgeError {
  code: string;
  message: string;
}

/** The answer to a call of a board. */
export type KanbanBridgeResult =
  { ok: true; value: unknown } | { ok: false; error: KanbanBridgeError };

export const KANBAN_BRIDGE_SAFE_ERRORS = {
  KANBAN_BRIDGE_INVALID_REQUEST: "The Kanban bridge request is invalid.",
  KANBAN_BRIDGE_BUSY: "Too many Kanban bridge requests are pending.",
  KANBAN_BRIDGE_TIMEOUT: "Kanban bridge request timed out.",
  KANBAN_BRIDGE_UNAVAILABLE: "Kanban project data is unavailable in this host.",
  KANBAN_BRIDGE_SESSION_INVALID: "The Kanban preview session is invalid or expired.",
  KANBAN_BRIDGE_SERVER_ERROR: "Kanban project data operation failed.",
  KANBAN_DATA_OPERATION_FAILED: "Kanban project data operation failed.",
  KANBAN_DATA_SOURCE_UNAVAILABLE: "Kanban data source is unavailable.",
} as const;

type KanbanBridgeSafeCode = keyof typeof KANBAN_BRIDGE_SAFE_ERRORS;

/** For any other failure. */
export const KANBAN_BRIDGE_GENERIC_ERROR: KanbanBridgeError = {
  code: "KANBAN_BRIDGE_ERROR",
  message: "Kanban bridge request failed.",
};

export function createKanbanBridgeError(reason: unknown): KanbanBridgeError {
  const code = isRecord(reason) ? reason.code : undefined;
  const isSafe = typeof code === "string" && Object.hasOwn(KANBAN_BRIDGE_SAFE_ERRORS, code);
  if (!isSafe) return { ...KANBAN_BRIDGE_GENERIC_ERROR };
  return { code, message: KANBAN_BRIDGE_SAFE_ERRORS[code as KanbanBridgeSafeCode] };
}

/** A failure that a board may know of. */
export function kanbanBridgeFailure(code: KanbanBridgeSafeCode): Error & { code: string } {
  return Object.assign(new Error(KANBAN_BRIDGE_SAFE_ERRORS[code]), { code });
}
