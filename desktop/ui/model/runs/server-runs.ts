/** The unfinished runs of server projects. They are never stored, and go with the connection. */
import { isRunRecordMatch } from "@orvanta/shared/live-runs";
import { upsertRecord } from "./run-lists.ts";
import type { LocalRunRecord, RunIds } from "./types.ts";

/** By workflow id. */
export const serverRuntimeRunMemory = new Map<string, LocalRunRecord[]>();

export function cacheServerRuntimeRunRecord(
  workflowId: string,
  record: LocalRunRecord | null | undefined,
  requestId?: string,
): void {
  if (!record) return;
  const records = serverRuntimeRunMemory.get(workflowId);
  serverRuntimeRunMemory.set(workflowId, upsertRecord(records, record, requestId));
}

export function removeServerRuntimeRunRecord(workflowId: string, ids: RunIds): void {
  const records = serverRuntimeRunMemory.get(workflowId) ?? [];
  const others = records.filter((record) => !isRunRecordMatch(record, ids));
  if (others.length > 0) serverRuntimeRunMemory.set(workflowId, others);
  else serverRuntimeRunMemory.delete(workflowId);
}
