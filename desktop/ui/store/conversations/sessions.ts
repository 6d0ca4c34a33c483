/** The list of conversations, and what the user decides for each of them. */
import { readCurrentTime } from "@orvanta/shared/records";
import type { WorkflowToolPermissionDefinition, WorkflowToolPermissionPolicy } from "orvanta";
import {
  createConversationSession,
  ensureWorkflowConversationState,
  findConversationOfContext,
  findReusableBlankConversationSession,
  type ConversationSession,
  type WorkflowConversationState,
} from "../../model/conversations/index.ts";
import { sanitizeWorkflowToolPermissionPolicies } from "../../model/projects/index.ts";
import { showError, useDesktopStore } from "../record/index.ts";
import { updateConversations } from "../turns/index.ts";
import { forgetConversationDraft } from "./drafts.ts";
import {
  findConversation,
  readOpenPlace,
  updateConversation,
  updatePlace,
  type ConversationPlace,
} from "./place.ts";

/** Begins another conversation; one that is still empty is used again. */
export function createConversation(place: ConversationPlace = readOpenPlace()): void {
  const { contextKey } = place;
  updatePlace(place, (state) => {
    const blank = findReusableBlankConversationSession(state.sessions, contextKey);
    return showSession(state, blank ?? createConversationSession(undefined, contextKey));
  });
}

/** The current conversation of a place, which may be its first. */
export function ensureConversation({
  workflowId,
  source,
  contextKey,
}: ConversationPlace): ConversationSession {
  let session: ConversationSession;
  updateConversations((conversations) => {
    const state = ensureWorkflowConversationState(conversations, workflowId, contextKey);
    session = state.session;
    return state.conversations;
  }, source);
  return session!;
}

export function selectConversation(
  conversationId: string,
  place: ConversationPlace = readOpenPlace(),
): void {
  const session = findConversation(place, conversationId);
  if (session) updatePlace(place, (state) => showSession(state, session));
}

/** A title that the user has locked stays. */
export function renameConversation(
  conversationId: string,
  title: string,
  place: ConversationPlace = readOpenPlace(),
): void {
  const name = title.trim();
  if (!name) return;
  updateConversation(place, conversationId, (session) =>
    session.titleLocked ? session : { ...session, title: name, updatedAt: readCurrentTime() },
  );
}

/** A locked title is changed neither by the user nor by what the workflow calls the conversation. */
export function setConversationTitleLocked(
  conversationId: string,
  titleLocked: boolean,
  place: ConversationPlace = readOpenPlace(),
): void {
  updateConversation(place, conversationId, (session) => ({
    ...session,
    titleLocked,
    updatedAt: readCurrentTime(),
  }));
}

/**
 * Removes a conversation with its messages and, on this machine, with what its runs have kept for it. When it
 * was the one in front of the user, the newest of the others takes its place, or a new one.
 */
export function deleteConversation(
  conversationId: string,
  place: ConversationPlace = readOpenPlace(),
): void {
  const deleted = findConversation(place, conversationId);
  if (!deleted) return;
  const { contextKey } = deleted;
  const { workflowId, source } = place;
  forgetConversationDraft(conversationId);
  updatePlace(place, (state) => {
    const shown = findConversationOfContext(state, contextKey);
    const sessions = state.sessions.filter((session) => session !== deleted);
    const others = { ...state, sessions };
    if (shown !== deleted) return others;
    const next = findConversationOfContext(others, contextKey);
    return showSession(others, next ?? createConversationSession(undefined, contextKey));
  });
  if (source === "local") {
    const { orvantaDesktop } = window;
    orvantaDesktop.deleteLocalConversationMemory(workflowId, conversationId).catch(showError);
  }
}

/** Keeps what the user has chosen beside the message, for the next one in this conversation. */
export function setConversationComposerParamValues(
  conversationId: string,
  values: Record<string, string>,
  place: ConversationPlace = readOpenPlace(),
): void {
  updateConversation(place, conversationId, (session) => ({
    ...session,
    composerParamValues: values,
  }));
}

/** What a tool may do in this conversation. Tools that are not declared any more are forgotten with it. */
export function setConversationToolPermissionPolicy(
  conversationId: string,
  toolName: string,
  { enabled, autoApprove }: WorkflowToolPermissionPolicy,
  place: ConversationPlace = readOpenPlace(),
  tools: WorkflowToolPermissionDefinition[] | undefined = useDesktopStore.getState().structure
    ?.structure.tools,
): void {
  if (!toolName) return;
  updateConversation(place, conversationId, (session) => ({
    ...session,
    toolPermissionPolicies: sanitizeWorkflowToolPermissionPolicies(
      { ...session.toolPermissionPolicies, [toolName]: { enabled, autoApprove } },
      tools,
    ),
  }));
}

function showSession(
  state: WorkflowConversationState,
  session: ConversationSession,
): WorkflowConversationState {
  const { sessions, activeConversationIds } = state;
  const { conversationId, contextKey } = session;
  return {
    activeConversationId: conversationId,
    activeConversationIds: { ...activeConversationIds, [contextKey]: conversationId },
    sessions: sessions.includes(session) ? sessions : [session, ...sessions],
  };
}
