import {
  createPendingRunId,
  findRuntimeEventRunRecord,
  type LocalRunRecord,
} from "../../model/runs/index.ts";
import { flushPendingRuntimeEvents } from "./runtime-events.ts";
import { useDesktopStore } from "../record/index.ts";

/** A snapshot holds all that the run has shown, so one for each event would cost more than the run. */
const PAUSE_MS = 1000;

/**
 * Lets the host keep a run as far as it has come, should the application end before the run does.
 * Answers how to stop; the end of the run is kept by the host itself.
 */
export function startRunSnapshots(workflowId: string, requestId: string): () => void {
  let saved: LocalRunRecord | undefined;
  const timer = setInterval(() => {
    saved = saveRunSnapshot(workflowId, requestId, saved);
  }, PAUSE_MS);
  return () => clearInterval(timer);
}

/** Answers what is saved now. */
export function saveRunSnapshot(
  workflowId: string,
  requestId: string,
  saved?: LocalRunRecord,
): LocalRunRecord | undefined {
  flushPendingRuntimeEvents();
  const state = useDesktopStore.getState();
  const runRecord = findRuntimeEventRunRecord(state, workflowId, { requestId });
  const isUnderWay =
    runRecord?.status === "running" && runRecord.runId !== createPendingRunId(requestId);
  if (!isUnderWay || runRecord === saved) return saved;
  window.orvantaDesktop.saveLocalRuntimeSnapshot(workflowId, { runRecord }).catch(() => {
    // The next one holds the same and more.
  });
  return runRecord;
}
