/** Stops runs, whether or not the page has a record of them. */
import { isPendingRunOf } from "@orvanta/shared/live-runs";
import {
  abortServerRun,
  createCancelledLocalRunRecord,
  findRuntimeEventRunRecord,
  isRunOpen,
  normalizeWorkflowRunRecord,
  readWorkflowRunRequestId,
  type LocalRunRecord,
  type RunIds,
} from "../../model/runs/index.ts";
import { showError, useDesktopStore } from "../record/index.ts";
import { finishConversationTurn } from "../turns/index.ts";
import { readRunAgain } from "./answered-elsewhere.ts";
import { askServerToStop } from "./ask-server-to-stop.ts";
import { readProjectPlace, type ProjectPlace, type RunActionOptions } from "./request.ts";
import { answeredRuns } from "./run-ends.ts";
import { flushPendingRuntimeEvents } from "./runtime-events.ts";
import { updateRun } from "./update-run.ts";
import { cancelPendingUserInputRun } from "./user-input.ts";

export async function cancelWorkflowRun(runId: string, options?: RunActionOptions): Promise<void> {
  await stopRun(readProjectPlace(options), { runId });
}

/**
 * Answers whether the run was stopped: then the page says so at once, and its record follows when its process
 * has ended. Otherwise the page shows how it stands. One that waits for its user is given up.
 */
export async function stopRun(place: ProjectPlace, ids: RunIds): Promise<boolean> {
  const live = findRun(place, ids);
  try {
    if (live?.status === "waiting_for_input" && !answeredRuns.has(live)) {
      await giveUpQuestion(place, live);
      return false;
    }
    return await (place.source === "server"
      ? stopServerRun(place, ids, live)
      : stopLocalRun(place, ids, live));
  } catch (error) {
    showError(error);
    return false;
  }
}

function findRun({ workflowId, source }: ProjectPlace, ids: RunIds): LocalRunRecord | null {
  flushPendingRuntimeEvents();
  return findRuntimeEventRunRecord(useDesktopStore.getState(), workflowId, ids, source);
}

function giveUpQuestion(
  { workflowId, source }: ProjectPlace,
  { runId }: LocalRunRecord,
): Promise<void> {
  return cancelPendingUserInputRun(runId, undefined, { workflowId, projectSource: source });
}

/** The host is asked by the request, whoever has made it. */
async function stopLocalRun(
  place: ProjectPlace,
  ids: RunIds,
  live: LocalRunRecord | null,
): Promise<boolean> {
  const runId = live?.runId ?? ids.runId;
  const requestId =
    ids.requestId ??
    readWorkflowRunRequestId(live) ??
    readWorkflowRunRequestId(await readStoredRun(place, runId)) ??
    "";
  const request = { ...place, requestId };
  const { cancelled } = await window.orvantaDesktop.cancelOrvantaCli(requestId);
  const stored = cancelled ? null : await readStoredRun(place, runId);
  if (!stored) {
    const run = findRun(place, ids);
    // One that has told its end keeps it: only its record was still to come.
    if (run && !isRunOpen(run)) return false;
    if (run) updateRun(request, createStoppedRun(run));
    return true;
  }
  // Nothing goes on for the request: the run has ended meanwhile, or waits without the page's knowledge.
  updateRun(request, stored);
  if (stored.status === "waiting_for_input") await giveUpQuestion(place, stored);
  else finishConversationTurn(request, stored.conversationId, stored);
  return false;
}

async function readStoredRun(
  { workflowId }: ProjectPlace,
  runId: string | undefined,
): Promise<LocalRunRecord | null> {
  const stored = runId && (await window.orvantaDesktop.getLocalRunRecord(workflowId, runId));
  return normalizeWorkflowRunRecord(stored, workflowId, { allowLocalReportStored: true });
}

/** A server also stops what another page has started. */
function stopServerRun(place: ProjectPlace, ids: RunIds, live: LocalRunRecord | null): boolean {
  if (live && !isRunOpen(live)) return false;
  const runId = live?.runId ?? ids.runId ?? "";
  const requestId = ids.requestId ?? readWorkflowRunRequestId(live) ?? runId;
  const stopped = live && createStoppedRun(live);
  if (stopped) updateRun({ ...place, requestId }, stopped);
  abortServerRun(requestId);
  // Without an id of its own, the run has not begun: whoever follows it stops it then.
  if (runId && !isPendingRunOf({ runId })) {
    void askServerToStop(place, runId).then((hadEnded) => {
      // It stands as it has ended, whatever the page has said since.
      if (hadEnded && stopped) void readRunAgain(place, stopped);
    });
  }
  return true;
}

function createStoppedRun(run: LocalRunRecord): LocalRunRecord {
  return createCancelledLocalRunRecord(run, { message: "user_cancelled" });
}
