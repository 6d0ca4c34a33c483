/** The messages that wait while a run answers the one before them. */
import {
  createAssistantTargetContextKey,
  dequeueConversationInput,
  reorderConversationQueuedInputs as reorderQueuedInputs,
} from "../../model/conversations/index.ts";
import { ensureSavedBeforeRun } from "../files/index.ts";
import { readOpenTarget } from "../record/open-project.ts";
import { useDesktopStore, type DesktopState } from "../record/index.ts";
import {
  findQueuedInput,
  readConversationsOfPlace,
  readOpenPlace,
  updateConversation,
  type ConversationPlace,
} from "./place.ts";
import { cancelConversationRun, startConversationTurn } from "./sending.ts";

/**
 * Sends the next message of a conversation as soon as no run answers in it, whatever ended the one before, and
 * whatever is open by then. Those that an earlier page has left wait until the user sends something, those to a
 * server until its project is open, and both the server and its user are there.
 */
export function startConversationQueues(): void {
  useDesktopStore.subscribe((state, before) => {
    const isUnchanged =
      state.workflowConversations === before.workflowConversations &&
      state.serverConversations === before.serverConversations &&
      state.connection === before.connection &&
      state.selectedWorkflow === before.selectedWorkflow &&
      state.selectedProjectSource === before.selectedProjectSource &&
      state.dirtyFilePaths === before.dirtyFilePaths;
    if (isUnchanged) return;
    for (const place of listAnsweringPlaces(state)) {
      for (const session of readConversationsOfPlace(place, state)?.sessions ?? []) {
        const { conversationId, activeRequestId, queuedInputReady, queuedInputs = [] } = session;
        const next = queuedInputs[0];
        if (!next || activeRequestId || !queuedInputReady) continue;
        const { contextKey } = session;
        if (hasUnsavedFiles(state, contextKey)) continue;
        void startConversationTurn({ ...place, contextKey }, conversationId, next);
        // Starting it has changed the state, and so the others have been looked at.
        return;
      }
    }
  });
}

function listAnsweringPlaces(state: DesktopState): ConversationPlace[] {
  const open = readOpenPlace(state);
  const local = state.localProjects.map(({ id }): ConversationPlace => ({
    workflowId: id,
    source: "local",
    contextKey: "",
  }));
  const { status, user } = state.connection;
  const isServerThere = status === "connected" && user !== undefined;
  return open.source === "local" || isServerThere ? [open, ...local] : local;
}

/** Whether the developer assistant would change files that the user has not saved. */
function hasUnsavedFiles(state: DesktopState, contextKey: string): boolean {
  const isOpen = contextKey === createAssistantTargetContextKey(readOpenTarget(state));
  return contextKey !== "" && isOpen && state.dirtyFilePaths.length > 0;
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
  const isWaiting = () => findQueuedInput(place, conversationId, inputId) !== undefined;
  if (!isWaiting()) return;
  updateConversation(place, conversationId, (session) => ({
    ...reorderQueuedInputs(session, [inputId]),
    queuedInputReady: true,
  }));
  const mustSave = hasUnsavedFiles(useDesktopStore.getState(), place.contextKey);
  if (mustSave && !(await ensureSavedBeforeRun())) return;
  // Where nothing was under way, it has begun by now.
  if (isWaiting()) await cancelConversationRun(conversationId, place);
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
