import type { WorkflowPayload } from "../output/types.ts";

export type WorkflowTimerStatus = "running" | "success" | "failed" | "cleared";

/** What a started timer hands back; a valid result of a workflow. Times are ISO-8601 texts. */
export interface WorkflowTimerPayload extends WorkflowPayload {
  timerId: string;
  title: string;
  startedAt: string;
  metadata?: Record<string, unknown>;
}

export interface WorkflowTimerRecord extends WorkflowTimerPayload {
  status: WorkflowTimerStatus;
  endedAt?: string;
  durationMs?: number;
  message?: string;
}

export interface WorkflowTimerInput {
  title?: string;
  timerId?: string;
  metadata?: Record<string, unknown>;
}

export interface WorkflowTimerFinishOptions {
  status?: "success" | "failed";
  message?: string;
  metadata?: Record<string, unknown>;
}
