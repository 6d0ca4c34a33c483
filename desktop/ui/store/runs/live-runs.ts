import type { LiveLocalRun } from "../../../host/runs/index.ts";
import { resumeConversationAnswer } from "../../model/conversations/index.ts";
import { findProjectOfRun } from "../../model/runs/index.ts";
import { useDesktopStore } from "../record/index.ts";
import { finishConversationTurn } from "../turns/index.ts";
import { followStartedRun } from "./local-runs.ts";
import { putRun } from "./put-run.ts";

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
