/*
 * Carries conversations over when a workflow's id changes. The id occurs both as the key of a
 * state and as the contextKey of sessions under other workflows, so contexts are renamed
 * throughout before the old entry is taken out and merged into the new one. The input objects are
 * left unchanged.
 */
import { trimWorkflowConversationState } from "@orvanta/shared/conversations";
import { rebindManagedFileWorkflowId } from "../projects/index.ts";
import type { WorkflowConversations, WorkflowConversationState } from "./types.ts";

/**
 * Moves a workflow's conversations to its new id, in front of those that stand there already. Those of the
 * developer assistant about it go along.
 */
export function rebindWorkflowConversations(
  conversations: WorkflowConversations,
  oldId: string,
  newId: string,
): WorkflowConversations {
  if (oldId === newId) return conversations;
  const { [oldId]: moved, ...others } = Object.fromEntries(
    Object.entries(conversations).map(([id, state]) => [id, rebindContext(state, oldId, newId)]),
  );
  // Without an entry of its own, the old id may still have been a context elsewhere, so the
  // renamed states are returned, not the input.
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

function rebindContext(
  state: WorkflowConversationState,
  oldKey: string,
  newKey: string,
): WorkflowConversationState {
  // A state without sessions in the old context keeps its identity.
  if (!state.sessions.some(({ contextKey }) => contextKey === oldKey)) return state;
  const { [oldKey]: activeId, ...activeConversationIds } = state.activeConversationIds ?? {};
  return {
    ...state,
    activeConversationIds: activeId
      ? { ...activeConversationIds, [newKey]: activeId }
      : activeConversationIds,
    sessions: state.sessions.map((session) =>
      session.contextKey === oldKey ? { ...session, contextKey: newKey } : session,
    ),
  };
}
