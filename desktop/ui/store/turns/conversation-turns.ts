/** What runs bring to the conversations that asked for them. The host stores it as well. */
import type { RuntimeEvent, RuntimeEventContext } from "@orvanta/shared/live-runs";
import { readCurrentTime } from "@orvanta/shared/records";
import {
  appendConversationAssistantOutput,
  applyRuntimeEventToConversations,
  isConversationRequestActive,
  isStoppedElsewhere,
  readConversationAssistantItems,
  syncCompletedConversationRun,
  syncWaitingConversationRun,
  type WorkflowConversations,
} from "../../model/conversations/index.ts";
import {
  findProjectOfRun,
  readAnswerEnd,
  readOutputItemsFromReport,
  readReportConversationId,
  readReportConversationTitle,
  type LocalRunRecord,
} from "../../model/runs/index.ts";
import { useDesktopStore } from "../record/index.ts";
import {
  readConversations,
  updateConversations,
  type ConversationSource,
} from "./conversations-of-source.ts";

/** All events belong to one run, which may answer in no conversation. */
export function applyEventsToConversations(
  conversations: WorkflowConversations,
  events: RuntimeEvent[],
  { workflowId, conversationId, requestId }: RuntimeEventContext,
): WorkflowConversations {
  if (!conversationId || !requestId) return conversations;
  const request = { workflowId, conversationId, requestId };
  return events.reduce(
    (next, event) => applyRuntimeEventToConversations(next, event, request),
    conversations,
  );
}

interface TurnRequest {
  workflowId: string;
  requestId: string;
  /** The side of the project on which the conversation is held; "local" without one. */
  source?: ConversationSource;
}

/** For a run that doesn't tell piece by piece what it says. */
export function showAnswerSoFar(
  { workflowId, requestId, source }: TurnRequest,
  { runId, conversationId = "", report }: LocalRunRecord,
): void {
  updateConversations(
    (conversations) =>
      appendConversationAssistantOutput({
        conversations,
        workflowId,
        conversationId,
        requestId,
        runId,
        items: readOutputItemsFromReport(report),
        updatedAt: readCurrentTime(),
      }),
    source,
  );
}

/**
 * Puts the run's final answer into the conversation that asked for it, unless the user has cancelled the turn. What
 * waits behind a run that they have given up goes on.
 */
export function finishConversationTurn(
  request: TurnRequest,
  conversationId: string | undefined,
  run: LocalRunRecord,
  { isGivenUp = false } = {},
): void {
  const { requestId, source = "local" } = request;
  const state = useDesktopStore.getState();
  const workflowId = findProjectOfRun(state, request.workflowId, run);
  const isActive =
    conversationId &&
    isConversationRequestActive(
      readConversations(state, source),
      workflowId,
      conversationId,
      requestId,
    );
  if (!isActive) return;
  updateConversations((conversations) => {
    const turn = { conversations, workflowId, conversationId, requestId };
    const { report, runId } = run;
    const end = {
      ...turn,
      runId,
      requestedConversationId: conversationId,
      resolvedConversationId: readReportConversationId(report),
      updatedAt: readCurrentTime(),
    };
    if (run.status === "waiting_for_input") return syncWaitingConversationRun(end);
    return syncCompletedConversationRun({
      ...end,
      ...readAnswerEnd(run, readConversationAssistantItems(turn)),
      conversationTitle: readReportConversationTitle(report),
      // A server that can't be reached, or is lost in the middle, would let every waiting message fail.
      holdsQueue:
        !isGivenUp &&
        (isStoppedElsewhere(run) || (source === "server" && report.result?.ok === false)),
    });
  }, source);
}
