/** The messages that wait while a run answers the one before them. */
import { isDeveloperAssistantProject } from "@orvanta/shared/developer-assistant";
import {
  dequeueConversationInput,
  reorderConversationQueuedInputs as reorderQueuedInputs,
} from "../../model/conversations/index.ts";
import { useDesktopStore, type DesktopState } from "../record/index.ts";
import {
  findConversation,
  findQueuedInput,
  readConversationsOfPlace,
  readOpenPlace,
  updateConversation,
  type ConversationPlace,
} from "./place.ts";
import { cancelConversationRun, startConversationTurn } from "./sending.ts";

/**
 * Sends the next message of a conversation as soon as no run answers in it, whatever ended the one
 * before. The messages of a project that is not open wait until it is opened again, except those to the
 * developer assistant, and those that an earlier page has left wait until the user sends something. Those to a
 * server wait for its user.
 */
export function startConversationQueues(): void {
  useDesktopStore.subscribe((state, before) => {
    const isUnchanged =
      state.workflowConversations === before.workflowConversations &&
      state.serverConversations === before.serverConversations &&
      state.connection.user === before.connection.user &&
      state.selectedWorkflow === before.selectedWorkflow &&
      state.selectedProjectSource === before.selectedProjectSource;
    if (isUnchanged) return;
    for (const place of listAnsweringPlaces(state)) {
      for (const session of readConversationsOfPlace(place, state)?.sessions ?? []) {
        const { conversationId, activeRequestId, queuedInputReady, queuedInputs = [] } = session;
        const next = queuedInputs[0];
        if (!next || activeRequestId || !queuedInputReady) continue;
        const { contextKey } = session;
        void startConversationTurn({ ...place, contextKey }, conversationId, next);
        // Starting it has changed the state, and so the others have been looked at.
        return;
      }
    }
  });
}

function listAnsweringPlaces(state: DesktopState): ConversationPlace[] {
  const assistant = state.localProjects.find(isDeveloperAssistantProject);
  const open = readOpenPlace(state);
  const places = open.source === "local" || state.connection.user ? [open] : [];
  if (!assistant || assistant.id === open.workflowId) return places;
  return [...places, { workflowId: assistant.id, source: "local", contextKey: "" }];
}

/**
 * Sends a waiting message now, in place of the answer that is under way. It becomes the next of its queue,
 * which goes on by itself when that answer has ended: so only one run starts.
 */
export async function promoteConversationQueuedInput(
  conversationId: string,
  inputId: string,
  place: ConversationPlace = readOpenPlace(),
): Promise<void> {
  const session = findConversation(place, conversationId);
  if (!findQueuedInput(place, conversationId, inputId)) return;
  updateConversation(place, conversationId, (session) => ({
    ...reorderQueuedInputs(session, [inputId]),
    queuedInputReady: true,
  }));
  // Where nothing was under way, it has begun by now.
  if (session?.activeRequestId) await cancelConversationRun(conversationId, place);
  // A question that could not be withdrawn keeps its run, and holds up nobody.
  const left = findQueuedInput(place, conversationId, inputId);
  if (left) void startConversationTurn(place, conversationId, left);
}

export function deleteConversationQueuedInput(
  conversationId: string,
  inputId: string,
  place: ConversationPlace = readOpenPlace(),
): void {
  updateConversation(
    place,
    conversationId,
    (session) => dequeueConversationInput(session, inputId).session,
  );
}

/** The named ones first, in the order given. */
export function reorderConversationQueuedInputs(
  conversationId: string,
  inputIds: string[],
  place: ConversationPlace = readOpenPlace(),
): void {
  updateConversation(place, conversationId, (session) => reorderQueuedInputs(session, inputIds));
}
