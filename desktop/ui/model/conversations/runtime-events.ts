import {
  readRuntimeEventFinishedOutput,
  readRuntimeEventOutputItemChunk,
  readRuntimeEventStreamText,
  type RuntimeEvent,
} from "../output/index.ts";
import { readCurrentTime } from "../records/index.ts";
import { readRuntimeFailureMessage } from "../runs/index.ts";
import { isConversationRequestActive } from "./requests.ts";
import {
  appendConversationAssistantOutput,
  applyConversationTitleUpdate,
  failConversationRun,
  syncConversationRunId,
} from "./turns.ts";
import type { WorkflowConversations } from "./types.ts";

export interface ConversationRequest {
  workflowId: string;
  conversationId: string;
  requestId: string;
}

const FAILURE_STATUSES = {
  workflow_failed: "failed",
  workflow_aborted: "aborted",
  workflow_timed_out: "timed_out",
} as const;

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
  const turn = {
    conversations,
    ...request,
    runId: event.runId,
    updatedAt: readCurrentTime(),
  };
  switch (event.type) {
    case "conversation_title_updated":
      return applyConversationTitleUpdate({
        conversations,
        workflowId,
        conversationId,
        title: event.title,
        updatedAt: event.updatedAt,
      });
    case "workflow_started":
    case "node_started":
      return syncConversationRunId(turn);
    case "workflow_failed":
    case "workflow_aborted":
    case "workflow_timed_out":
      return failConversationRun({
        ...turn,
        message: readRuntimeFailureMessage(event),
        status: FAILURE_STATUSES[event.type],
        error: event.type === "workflow_failed" ? event.error : undefined,
      });
    case "node_finished": {
      const items = readRuntimeEventFinishedOutput(event)?.items;
      if (!items) return conversations;
      return appendConversationAssistantOutput({ ...turn, items, append: true, separate: true });
    }
    case "node_chunk": {
      const itemChunk = readRuntimeEventOutputItemChunk(event);
      const content = readRuntimeEventStreamText(event);
      if (!itemChunk && !content) return conversations;
      const { executionId, chunkOrder } = event;
      const separate = chunkOrder === 1;
      return appendConversationAssistantOutput({
        ...turn,
        itemChunk,
        content,
        append: true,
        separate,
        executionId,
      });
    }
    default:
      return conversations;
  }
}
