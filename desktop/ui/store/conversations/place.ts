/*
 * Finds and changes conversations by the place that holds them: a project id together with the
 * side it is looked at from. The readers work on the store's present state unless they are given
 * another one, and answer undefined for what they don't find. Changes to a single conversation go
 * through updatePlace too, so its check for a missing project covers them as well.
 */
import {
  findSession,
  readCurrentConversationContextKey,
  updateConversationSession,
  updateWorkflowConversationState,
  type ConversationQueuedInput,
  type ConversationSession,
  type WorkflowConversationState,
} from "../../model/conversations/index.ts";
import { readOpenProject } from "../record/open-project.ts";
import { useDesktopStore, type DesktopState } from "../record/index.ts";
import { readConversations, updateConversations, type ConversationSource } from "../turns/index.ts";

/** Where conversations are held: a project on one of its sides, and there what they are about. */
export interface ConversationPlace {
  workflowId: string;
  source: ConversationSource;
  /** Empty, but for the developer assistant, which has conversations of their own for each target. */
  contextKey: string;
}

/** The conversations in front of the user. */
export function readOpenPlace(state: DesktopState = useDesktopStore.getState()): ConversationPlace {
  return { ...readOpenProject(state), contextKey: readCurrentConversationContextKey(state) };
}

export function readConversationsOfPlace(
  { workflowId, source }: ConversationPlace,
  state: DesktopState = useDesktopStore.getState(),
): WorkflowConversationState | undefined {
  return readConversations(state, source)[workflowId];
}

export function findConversation(
  { workflowId, source }: ConversationPlace,
  conversationId: string,
  state: DesktopState = useDesktopStore.getState(),
): ConversationSession | undefined {
  return findSession(readConversations(state, source), workflowId, conversationId);
}

export function findQueuedInput(
  place: ConversationPlace,
  conversationId: string,
  inputId: string,
): ConversationQueuedInput | undefined {
  // An unknown conversation and one without a queue both end up as an empty list here, so the
  // caller gets undefined and no exception.
  const { queuedInputs = [] } = findConversation(place, conversationId) ?? {};
  return queuedInputs.find(({ id }) => id === inputId);
}

/**
 * The update gets the state of the whole project on that side. The contextKey of the place isn't
 * handed on, so an update that depends on it has to bring it along.
 */
export function updatePlace(
  { workflowId, source }: ConversationPlace,
  update: (state: WorkflowConversationState) => WorkflowConversationState,
): void {
  // Without a project id there is no entry to change, and the update is dropped silently.
  if (!workflowId) return;
  updateConversations(
    (conversations) => updateWorkflowConversationState(conversations, workflowId, update),
    source,
  );
}

export function updateConversation(
  place: ConversationPlace,
  conversationId: string,
  update: (session: ConversationSession) => ConversationSession,
): void {
  updatePlace(place, (state) => updateConversationSession(state, conversationId, update));
}
