import type {
  ConversationSession as StoredConversationSession,
  WorkflowConversations as StoredWorkflowConversations,
} from "../../../host/store/types.ts";

export type {
  ConversationMessage,
  ConversationMessageStatus,
  ConversationQueuedInput,
  StoredFileReference as WorkflowFileReference,
} from "../../../host/store/types.ts";

/** A conversation, with what the page alone knows of it. */
export interface ConversationSession extends StoredConversationSession {
  /** The first waiting input may go as soon as no run is in flight; never after a restart. */
  queuedInputReady?: boolean;
  /** The request of the run in flight, and the run once it is known. Neither is ever stored. */
  activeRequestId?: string;
  activeRunId?: string;
}

/** The conversations of one workflow. */
export interface WorkflowConversationState extends StoredWorkflowConversations {
  sessions: ConversationSession[];
}

/** All conversations, by workflow id. */
export type WorkflowConversations = Record<string, WorkflowConversationState>;
