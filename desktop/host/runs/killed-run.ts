import { readLocalRunFailureMessage, type RuntimeEvent } from "@orvanta/shared/live-runs";
import type { LocalRunRecord } from "../store/types.ts";
import { withShortLogs } from "./page-records.ts";

/**
 * What the run would have told at its end, had its process not been killed. Without it, whoever follows the
 * run would wait for the rest, and nobody would say why there is none.
 */
export function createMissingEndEvent(run: LocalRunRecord): RuntimeEvent {
  const { runId, workflowName, status, createdAt, durationMs } = run;
  const endedAt = new Date(Date.parse(createdAt) + durationMs).toISOString();
  const end = { runId, workflowName, endedAt, durationMs };
  const message = readLocalRunFailureMessage(null, withShortLogs(run));
  if (status === "success") return { ...end, type: "workflow_succeeded" };
  if (status === "aborted") return { ...end, type: "workflow_aborted", reason: message };
  return { ...end, type: "workflow_failed", error: { type: "workflow_execution", message } };
}
