/** A question of a server's run may be answered, or withdrawn, where this page hears nothing of it. */
import {
  isRunOpen,
  normalizeWorkflowRunRecord,
  readOpenRuns,
  readWorkflowRunRequestId,
  type LocalRunRecord,
} from "../../model/runs/index.ts";
import { apiClient, isApiSuccess } from "../../server/index.ts";
import { noteDataOwner, useDesktopStore } from "../record/index.ts";
import { finishConversationTurn } from "../turns/index.ts";
import { resumeServerAnswer } from "./live-runs.ts";
import { findKnownRun, findTurn, readProjectPlace, type ProjectPlace } from "./request.ts";
import { answeredRuns, isRunFollowed } from "./run-ends.ts";
import { updateRun } from "./update-run.ts";

/** Looks at what the server lists as ended while it still asks here. Called once for each page. */
export function followListedRuns(): void {
  useDesktopStore.subscribe((state, { runHistory: before }) => {
    if (state.runHistory === before || state.selectedProjectSource !== "server") return;
    for (const run of readOpenRuns(state)) {
      const listed = state.runHistory.find(({ runId }) => runId === run.runId);
      if (run.status !== "waiting_for_input" || answeredRuns.has(run)) continue;
      if (listed && listed.status !== run.status) void readRunAgain(readProjectPlace(), run);
    }
  });
}

/** For whoever comes back to a run. It may ask something else by now, and the list only says that it waits. */
export function checkQuestion(place: ProjectPlace, runId: string): void {
  const run = findKnownRun(place, runId);
  if (run?.status === "waiting_for_input" && !answeredRuns.has(run)) void readRunAgain(place, run);
}

/** Takes over what has become of a run that waits here: it has ended, goes on, or asks something else. */
export async function readRunAgain(place: ProjectPlace, waiting: LocalRunRecord): Promise<void> {
  const isSameOwner = noteDataOwner();
  const answer = await apiClient.getRun(place.workflowId, waiting.runId);
  const run = normalizeWorkflowRunRecord(answer.data, place.workflowId);
  if (!isApiSuccess(answer) || !isSameOwner() || !run) return;
  const isSameQuestion = run.pendingUserInput?.requestId === waiting.pendingUserInput?.requestId;
  if (run.status === waiting.status && isSameQuestion) return;
  const requestId = findTurn(waiting, place) ?? readWorkflowRunRequestId(waiting) ?? run.runId;
  const request = { ...place, requestId };
  if (isRunOpen(run)) {
    // The user may have answered it here meanwhile.
    if (!isRunFollowed(findKnownRun(place, run.runId))) await resumeServerAnswer(request, run);
    return;
  }
  updateRun(request, run);
  finishConversationTurn(request, waiting.conversationId, run);
}
