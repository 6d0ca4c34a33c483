import { isPendingRunOf } from "@orvanta/shared/live-runs";
import { readCurrentTime } from "@orvanta/shared/records";
import {
  createFailedLocalRunRecord,
  createRunForgettingPatch,
  createRunRemovalPatch,
  findProjectOfRun,
  findRuntimeEventRunRecord,
  isRunOpen,
  type LocalRunRecord,
} from "../../model/runs/index.ts";
import { invalidateLocalRunStorageReport } from "../history/index.ts";
import { useDesktopStore } from "../record/index.ts";
import { putRun } from "./put-run.ts";
import type { RunRequest } from "./request.ts";
import { flushPendingRuntimeEvents } from "./runtime-events.ts";

/** Puts the record in place of what stood for the run, and shows it where that was shown. */
export function updateRun(request: RunRequest, record: LocalRunRecord): void {
  // What still waits belongs to the record before this one.
  flushPendingRuntimeEvents();
  const { requestId, source } = request;
  useDesktopStore.setState((state) => {
    const workflowId = findProjectOfRun(state, request.workflowId, { requestId });
    // The run of a process that died before it told anything has another id afterwards.
    const known = findRuntimeEventRunRecord(state, workflowId, { requestId }, source);
    const others = known
      ? { ...state, ...createRunRemovalPatch(state, workflowId, known.runId, source) }
      : state;
    const patch = putRun(others, { workflowId, requestId, source }, record);
    // What has streamed is in the record, with all else that the run has said.
    const next = { ...others, ...patch, ...(patch.selectedRun && { runOutputMarkdown: "" }) };
    // A server keeps the runs that have ended, but knows nothing of one that has not begun.
    return source === "server" && !isRunOpen(record) && !isPendingRunOf(record)
      ? { ...next, ...createRunForgettingPatch(next, workflowId, record.runId, source) }
      : next;
  });
  if (source !== "server") invalidateLocalRunStorageReport(request.workflowId, record.runId);
}

/** Ends a run whose request has failed; what it has shown until then stays. */
export function failRun(
  request: RunRequest,
  started: LocalRunRecord,
  errMessage: string,
): LocalRunRecord {
  const failed = createFailedLocalRunRecord(findLiveRun(request) ?? started, {
    status: "failed",
    errMessage,
    endedAt: readCurrentTime(),
  });
  updateRun(request, failed);
  return failed;
}

/** The run as its events have left it. */
export function findLiveRun({ workflowId, requestId, source }: RunRequest): LocalRunRecord | null {
  flushPendingRuntimeEvents();
  return findRuntimeEventRunRecord(useDesktopStore.getState(), workflowId, { requestId }, source);
}
