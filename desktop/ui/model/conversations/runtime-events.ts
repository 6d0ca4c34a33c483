import { readAnswerChange } from "@orvanta/shared/live-runs";
import { readCurrentTime } from "@orvanta/shared/records";
import type { RuntimeEvent } from "../output/index.ts";
import { isConversationRequestActive } from "./requests.ts";
import {
  appendConversationAssistantOutput,
  applyConversationTitleUpdate,
  failConversationRun,
  syncConversationRunId,
} from "./turns.ts";
import type { WorkflowConversations } from "./types.ts";

interface ConversationRequest {
  workflowId: string;
  conversationId: string;
  requestId: string;
}

/**
 * Whoever stops an answer in its conversation is not told of its end. So the application is ending, and with it
 * whatever would begin now.
 */
export function isStoppedElsewhere({ status }: { status?: string }): boolean {
  return status === "aborted";
}

/**
 * What one event of a run does to the conversation that asked for the run. Events that say nothing to
 * its reader, and those of a request that is no longer active, change nothing. A run that succeeds is
 * completed by its report.
 */
export function applyRuntimeEventToConversations(
  conversations: WorkflowConversations,
  event: RuntimeEvent,
  request: ConversationRequest,
): WorkflowConversations {
  const { workflowId, conversationId, requestId } = request;
  if (!isConversationRequestActive(conversations, workflowId, conversationId, requestId)) {
    return conversations;
  }
  if (event.type === "conversation_title_updated") {
    const { title, updatedAt } = event;
    const update = { conversations, workflowId, conversationId, title, updatedAt };
    return applyConversationTitleUpdate(update);
  }
  const change = readAnswerChange(event);
  const turn = { conversations, ...request, runId: event.runId, updatedAt: readCurrentTime() };
  switch (change?.type) {
    case "running":
      return syncConversationRunId(turn);
    case "output":
      return appendConversationAssistantOutput({ ...turn, ...change.output });
    case "failure":
      return failConversationRun({
        ...turn,
        ...change.failure,
        holdsQueue: isStoppedElsewhere(change.failure),
      });
    default:
      return conversations;
  }
}
