import type { JsonValue } from "@orvanta/shared/json";

export type WorkflowConversationRole = "user" | "assistant" | "system" | "tool";

export interface WorkflowConversationMessage {
  id: string;
  role: WorkflowConversationRole;
  content: string;
  createdAt: string;
  metadata?: Record<string, unknown>;
  /** The run that appended it. */
  runId?: string;
}

/** What a conversation remembers from run to run. */
export interface WorkflowConversationState {
  conversationId: string;
  workflowName: string;
  title?: string;
  createdAt: string;
  updatedAt: string;
  /** Oldest first. */
  messages: WorkflowConversationMessage[];
  values: Record<string, JsonValue>;
}

/**
 * Every change answers the state as it was written. A run that starts anew, after an answer, gets its own
 * messages only as far as it has come again, and all of them once it appends another one.
 */
export interface WorkflowConversationContext {
  enabled: boolean;
  /** Only when enabled. */
  conversationId?: string;
  getValue(): Promise<WorkflowConversationState>;
  /** Without a value the name is dropped. */
  setValue(key: string, value: unknown): Promise<WorkflowConversationState>;
  /** Without a text the title is cleared. Does nothing when disabled. */
  setTitle(title: string | undefined): Promise<WorkflowConversationState | undefined>;
  appendMessage(
    message: Pick<WorkflowConversationMessage, "role" | "content" | "metadata">,
  ): Promise<WorkflowConversationState>;
}

export interface WorkflowConversationTitleChange {
  conversationId: string;
  /** Absent when the title was cleared. */
  title?: string;
  updatedAt: string;
}
