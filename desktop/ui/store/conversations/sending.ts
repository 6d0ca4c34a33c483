/** Sends messages: each starts a run that answers it. */
import { createId, readCurrentTime } from "@orvanta/shared/records";
import {
  appendConversationMessages,
  createConversationQueuedInput,
  createConversationTurnMessages,
  dequeueConversationInput,
  enqueueConversationInput,
  failConversationRun,
  hasRoomForQueuedInput,
  isConversationInputQueueEnabledForStructure,
  readContextTarget,
  type ConversationQueuedInput,
} from "../../model/conversations/index.ts";
import { ensureSavedBeforeRun, hasUnsavedChanges } from "../files/index.ts";
import { useDesktopStore } from "../record/index.ts";
import { createPendingRun, startRun, stopRun } from "../runs/index.ts";
import { finishConversationTurn, sendChanges, updateConversations } from "../turns/index.ts";
import {
  findConversation,
  readOpenPlace,
  updateConversation,
  type ConversationPlace,
} from "./place.ts";
import { ensureConversation } from "./sessions.ts";

/** What the user sends: the arguments of the run, and how the conversation shows them. */
export type ConversationInput = Pick<
  ConversationQueuedInput,
  "args" | "messageText" | "attachments"
>;

type ProjectStructure = Parameters<typeof isConversationInputQueueEnabledForStructure>[0];

/**
 * Sends a message to a conversation, the current one unless told otherwise. While a run answers the one before,
 * it waits for its turn. False when nobody has taken it: too many wait already, or the user has kept their files
 * unsaved. `structure` is that of the project that answers.
 */
export async function runConversation(
  input: ConversationInput,
  place: ConversationPlace = readOpenPlace(),
  requestedId = "",
  structure: ProjectStructure = useDesktopStore.getState().structure,
): Promise<boolean> {
  if (!place.workflowId) return false;
  if (hasUnsavedChanges() && !(await ensureSavedBeforeRun())) return false;
  const session = findConversation(place, requestedId) ?? ensureConversation(place);
  const { conversationId, activeRequestId, activeRunId } = session;
  const mustWait =
    (activeRequestId || activeRunId) && isConversationInputQueueEnabledForStructure(structure);
  if (!mustWait) {
    void startConversationTurn(place, conversationId, input);
    return true;
  }
  if (!hasRoomForQueuedInput(session)) return false;
  updateConversation(place, conversationId, (current) => ({
    ...enqueueConversationInput(current, createConversationQueuedInput(input)),
    queuedInputReady: true,
  }));
  return true;
}

/** Settles when the run has answered or waits for the user. A message that has waited leaves the queue. */
export async function startConversationTurn(
  place: ConversationPlace,
  conversationId: string,
  { id = "", args, messageText, attachments }: ConversationInput & { id?: string },
): Promise<void> {
  const { workflowId, source, contextKey } = place;
  const requestId = createId("req");
  const messages = createConversationTurnMessages({ requestId, messageText, attachments });
  updateConversation(place, conversationId, (session) => ({
    ...appendConversationMessages(dequeueConversationInput(session, id).session, messages),
    activeRequestId: requestId,
    // A question may still be open. What comes of it belongs to its own message.
    activeRunId: undefined,
    queuedInputReady: true,
  }));
  if (source === "local") void sendChanges();
  const request = { workflowId, requestId, source };
  const pending = createPendingRun(request, {
    args,
    conversationId,
    assistantTarget: readContextTarget(contextKey),
  });
  const run = await startRun(request, pending, messages.at(-1)!.id);
  finishConversationTurn(request, conversationId, run);
}

/** The answer counts as cancelled as soon as its run is told to end; what that still brings is left out. */
export async function cancelConversationRun(
  conversationId: string,
  place: ConversationPlace = readOpenPlace(),
): Promise<void> {
  const { workflowId, source } = place;
  const { activeRequestId: requestId, activeRunId: runId } =
    findConversation(place, conversationId) ?? {};
  if (!requestId) return;
  if (await stopRun({ workflowId, source }, { runId, requestId })) {
    const end = { message: "user_cancelled", status: "aborted", updatedAt: readCurrentTime() };
    updateConversations(
      (conversations) =>
        failConversationRun({ conversations, workflowId, conversationId, requestId, ...end }),
      source,
    );
  }
  // Where the page has heard of the run's end first, it has taken that for the end of the application.
  updateConversation(place, conversationId, (session) =>
    session.activeRequestId ? session : { ...session, queuedInputReady: true },
  );
}
