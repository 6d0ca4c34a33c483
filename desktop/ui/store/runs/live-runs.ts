import type { LiveLocalRun } from "../../../host/runs/index.ts";
import { resumeConversationAnswer } from "../../model/conversations/index.ts";
import { findProjectOfRun, type LocalRunRecord } from "../../model/runs/index.ts";
import { useDesktopStore } from "../record/index.ts";
import { finishConversationTurn, showAnswerSoFar } from "../turns/index.ts";
import { followStartedRun } from "./local-runs.ts";
import { putRun } from "./put-run.ts";
import type { RunRequest } from "./request.ts";
import { followFoundRun } from "./server-runs.ts";
import { updateRun } from "./update-run.ts";

/** Goes on with the runs that the page has found under way, or waiting for an answer. */
export function resumeLiveRuns(liveRuns: LiveLocalRun[]): void {
  for (const { projectId, requestId, runRecord, answer } of liveRuns) {
    const ids = { runId: runRecord.runId, requestId };
    const workflowId = findProjectOfRun(useDesktopStore.getState(), projectId, ids);
    const request = { workflowId, requestId };
    useDesktopStore.setState((state) => ({
      ...(answer && {
        workflowConversations: resumeConversationAnswer({
          conversations: state.workflowConversations,
          workflowId,
          ...answer,
        }),
      }),
      ...putRun(state, request, runRecord),
    }));
    // One that has just asked still has to end.
    const isWaiting = runRecord.status === "waiting_for_input" && runRecord.localReportStored;
    if (isWaiting) continue;
    const end = window.orvantaDesktop.awaitLocalRun(requestId);
    void followStartedRun(request, runRecord, end).then((run) =>
      finishConversationTurn(request, answer?.conversationId, run),
    );
  }
}

/** The same for one on the server, which answers in a conversation. */
export async function resumeServerAnswer(
  request: RunRequest,
  found: LocalRunRecord,
): Promise<void> {
  const { requestId: clientRequestId } = request;
  const show = (run: LocalRunRecord) => {
    updateRun(request, { ...run, clientRequestId });
    showAnswerSoFar(request, run);
  };
  show(found);
  // It goes on with the user's answer.
  if (found.status === "waiting_for_input") return;
  const ended = await followFoundRun(request, found, show);
  // What it has said last belongs to its question.
  if (ended.status === "waiting_for_input") showAnswerSoFar(request, ended);
  finishConversationTurn(request, found.conversationId, ended);
}
