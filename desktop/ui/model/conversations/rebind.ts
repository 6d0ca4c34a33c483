import { rebindManagedFileWorkflowId } from "../projects/index.ts";
import { trimWorkflowConversationState } from "./limits.ts";
import type { WorkflowConversations } from "./types.ts";

/** Moves a workflow's conversations to its new id, in front of those that stand there already. */
export function rebindWorkflowConversations(
  conversations: WorkflowConversations,
  oldId: string,
  newId: string,
): WorkflowConversations {
  if (oldId === newId) return conversations;
  const { [oldId]: moved, ...others } = conversations;
  if (!moved) return others;
  const existing = others[newId];
  return {
    ...others,
    [newId]: trimWorkflowConversationState({
      activeConversationId: moved.activeConversationId ?? existing?.activeConversationId,
      sessions: [...moved.sessions, ...(existing?.sessions ?? [])].map((session) =>
        rebindManagedFileWorkflowId(session, oldId, newId),
      ),
    }),
  };
}
