/** What all that keeps or reads something on the Orvanta Server has in common. */
import { isRecord } from "@orvanta/shared/json";
import { WorkflowError } from "../../base/errors/index.ts";

export interface ServerConnection {
  serverUrl: string;
  token: string;
}

/** The form of every answer that is a record. */
export interface ServerAnswer {
  /** 0 means success. */
  errCode: number;
  errMessage: string;
  data?: unknown;
}

export function isServerAnswer(body: unknown): body is ServerAnswer {
  return isRecord(body) && typeof body.errCode === "number" && typeof body.errMessage === "string";
}

/** The server can't be reached, or refuses, or answers something else than it was asked for. */
export function createStorageError(
  message: string,
  metadata?: Record<string, unknown>,
): WorkflowError {
  return new WorkflowError({ type: "workflow_execution", message, metadata });
}
