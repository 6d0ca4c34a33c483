import type { DesktopBridge } from "../../../host/bridge/index.ts";
import { normalizeWorkflowRunRecord } from "./normalize-record.ts";
import type { LocalRunRecord } from "./types.ts";

/** The whole record in place of a summary: null when the store has lost it, the summary when it can't be asked. */
export async function hydrateLocalRunRecordIfNeeded(
  workflowId: string,
  record: LocalRunRecord,
  bridge: Pick<DesktopBridge, "getLocalRunRecord"> | undefined,
): Promise<LocalRunRecord | null> {
  if (record.reportHydrated !== false || !bridge) return record;
  try {
    const stored = await bridge.getLocalRunRecord(workflowId, record.runId);
    return normalizeWorkflowRunRecord(stored, workflowId, { allowLocalReportStored: true });
  } catch {
    return record;
  }
}
