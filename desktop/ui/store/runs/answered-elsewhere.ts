/** A question of a server's run may be answered, or withdrawn, where this page hears nothing of it. */
import {
  normalizeWorkflowRunRecord,
  readOpenRuns,
  readWorkflowRunRequestId,
  type LocalRunRecord,
} from "../../model/runs/index.ts";
import { apiClient, isApiSuccess } from "../../server/index.ts";
import { noteDataOwner, useDesktopStore } from "../record/index.ts";
import { finishConversationTurn } from "../turns/index.ts";
import { findTurn, readProjectPlace, type ProjectPlace } from "./request.ts";
import { answeredRuns } from "./run-ends.ts";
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

/** Takes over what has become of a run that waits here: its end, or its next question. */
export async function readRunAgain(place: ProjectPlace, waiting: LocalRunRecord): Promise<void> {
  const isSameOwner = noteDataOwner();
  const answer = await apiClient.getRun(place.workflowId, waiting.runId);
  const run = normalizeWorkflowRunRecord(answer.data, place.workflowId);
  // As long as it goes on elsewhere, nobody tells here how.
  if (!isApiSuccess(answer) || !isSameOwner() || !run || run.status === "running") return;
  const isSameQuestion = run.pendingUserInput?.requestId === waiting.pendingUserInput?.requestId;
  if (run.status === waiting.status && isSameQuestion) return;
  const requestId = findTurn(waiting, place) ?? readWorkflowRunRequestId(waiting) ?? run.runId;
  const request = { ...place, requestId };
  updateRun(request, run);
  finishConversationTurn(request, waiting.conversationId, run);
}
