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
  if (status === "success") return { ...end, type: "workflow_succeeded" };
  const shortRun = withShortLogs(run);
  if (status === "aborted") {
    const reason = readLocalRunFailureMessage(null, shortRun);
    return { ...end, type: "workflow_aborted", reason };
  }
  const printed = shortRun.stderr.trim() || shortRun.stdout.trim();
  const values = { code: run.exitCode, printed: printed && `\n${printed}` };
  const error = {
    type: "workflow_execution",
    message: `The process ended without a report (exit code ${values.code}).${values.printed}`,
    metadata: { orvantaI18n: { namespace: "common", key: "runReportMissing", values } },
  };
  return { ...end, type: "workflow_failed", error };
}
