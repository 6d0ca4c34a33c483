/** A run is known by its request until its first event tells its own id. */
import type { LiveRunRecord, RunIds } from "../types.ts";

const PENDING = "pending-";

export function createPendingRunId(requestId: string): string {
  return PENDING + requestId;
}

/** Whether the record waits for the run of this request; of any request where none is given. */
export function isPendingRunOf({ runId }: { runId: string }, requestId?: string): boolean {
  return requestId ? runId === createPendingRunId(requestId) : runId.startsWith(PENDING);
}

export function readWorkflowRunRequestId(record?: LiveRunRecord | null): string | undefined {
  if (!record) return undefined;
  const { clientRequestId, runId } = record;
  const pendingId = runId.startsWith(PENDING) ? runId.slice(PENDING.length) : undefined;
  return clientRequestId?.trim() || pendingId;
}

export function isRunRecordMatch(
  record: LiveRunRecord | null | undefined,
  { runId, requestId }: RunIds,
): boolean {
  if (!record) return false;
  if (runId && (record.runId === runId || record.report?.runId === runId)) return true;
  if (!requestId) return false;
  return record.clientRequestId === requestId || record.runId === createPendingRunId(requestId);
}

/** Whether an entry of a list stands for the run, under its own id or that of its request. */
export function isEntryOfRun(entry: { runId: string }, { runId, requestId }: RunIds): boolean {
  if (entry.runId === runId) return true;
  return !!requestId && entry.runId === createPendingRunId(requestId);
}
