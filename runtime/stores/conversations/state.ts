/*
 * Makes the empty state of a conversation and checks whether a value of unknown type has the shape
 * of one. The state check runs the message check over the whole list, and that one asks the role
 * check, so a single malformed message fails the entire state.
 */
import { isRecord } from "@orvanta/shared/json";

import type {
  WorkflowConversationMessage,
  WorkflowConversationRole,
  WorkflowConversationState,
} from "./types.ts";

/**
 * Typed as unknown so that includes accepts a value whose type is still to be found out.
 */
const ROLES: readonly unknown[] = ["user", "assistant", "system", "tool"];

export function createInitialConversationState(
  conversationId: string,
  workflowName: string,
): WorkflowConversationState {
  // One clock reading serves both fields, so a fresh state has equal createdAt and updatedAt.
  const now = new Date().toISOString();
  return { conversationId, workflowName, createdAt: now, updatedAt: now, messages: [], values: {} };
}

export function isWorkflowConversationState(value: unknown): value is WorkflowConversationState {
  return (
    isRecord(value) &&
    typeof value.conversationId === "string" &&
    typeof value.workflowName === "string" &&
    (value.title === undefined || typeof value.title === "string") &&
    typeof value.createdAt === "string" &&
    typeof value.updatedAt === "string" &&
    Array.isArray(value.messages) &&
    value.messages.every(isWorkflowConversationMessage) &&
    isRecord(value.values)
  );
}

function isWorkflowConversationMessage(value: unknown): value is WorkflowConversationMessage {
  return (
    isRecord(value) &&
    typeof value.id === "string" &&
    isWorkflowConversationRole(value.role) &&
    typeof value.content === "string" &&
    typeof value.createdAt === "string" &&
    (value.metadata === undefined || isRecord(value.metadata))
  );
}

export function isWorkflowConversationRole(value: unknown): value is WorkflowConversationRole {
  return ROLES.includes(value);
}
