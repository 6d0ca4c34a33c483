/** Inputs that wait until their conversation's run has ended. */
import { createId, readCurrentTime } from "@orvanta/shared/records";
import type { WorkflowStructureResult } from "../projects/index.ts";
import { MAX_QUEUED_INPUTS_PER_SESSION } from "@orvanta/shared/conversations";
import type {
  ConversationQueuedInput,
  ConversationSession,
  WorkflowFileReference,
} from "./types.ts";

/**
 * Without a result, or where the project says nothing of a queue, the answer is false; nothing but
 * a literal true turns it on.
 */
export function isConversationInputQueueEnabledForStructure(
  result?: Pick<WorkflowStructureResult, "structure"> | null,
): boolean {
  return result?.structure.conversation?.inputQueue?.enabled === true;
}

/** Ask before an input is added: one more would be dropped, and its text with it. */
export function hasRoomForQueuedInput({
  queuedInputs = [],
}: Pick<ConversationSession, "queuedInputs">): boolean {
  // At the limit itself there is no room left: the last input is let in while the queue is one
  // short of it.
  return queuedInputs.length < MAX_QUEUED_INPUTS_PER_SESSION;
}

export function createConversationQueuedInput({
  args,
  messageText,
  attachments,
  now = readCurrentTime(),
}: {
  args: string[];
  messageText: string;
  attachments?: WorkflowFileReference[];
  now?: string;
}): ConversationQueuedInput {
  // One time serves for both fields, and enqueueConversationInput hands it on to the session.
  return { id: createId("queue"), args, messageText, attachments, createdAt: now, updatedAt: now };
}

/**
 * Appends without looking at the limit, so hasRoomForQueuedInput has to be asked first. The
 * session takes the input's own time, not the clock's.
 */
export function enqueueConversationInput(
  session: ConversationSession,
  input: ConversationQueuedInput,
): ConversationSession {
  const queuedInputs = [...(session.queuedInputs ?? []), input];
  return { ...session, queuedInputs, updatedAt: input.updatedAt };
}

export function dequeueConversationInput(
  session: ConversationSession,
  inputId: string,
): { queuedInput?: ConversationQueuedInput; session: ConversationSession } {
  const { queuedInputs = [] } = session;
  const queuedInput = queuedInputs.find(({ id }) => id === inputId);
  // An unknown id gives back the same session object with its time unchanged, and the missing
  // queuedInput tells the caller so.
  if (!queuedInput) return { session };
  // Compares objects, not ids: if two inputs shared an id, the second would stay in the queue.
  const waiting = queuedInputs.filter((input) => input !== queuedInput);
  return {
    queuedInput,
    session: { ...session, queuedInputs: waiting, updatedAt: readCurrentTime() },
  };
}

/** The named inputs first, in the given order, then the others. */
export function reorderConversationQueuedInputs(
  session: ConversationSession,
  inputIds: string[],
): ConversationSession {
  const { queuedInputs = [] } = session;
  if (queuedInputs.length <= 1) return session;
  // Ids that are not queued vanish in flatMap, and the Set below keeps the first place of an
  // input. With a, b, c queued and c, x, a given, named is c, a and the result c, a, b.
  const named = inputIds.flatMap((inputId) => queuedInputs.find(({ id }) => id === inputId) ?? []);
  return {
    ...session,
    queuedInputs: [...new Set([...named, ...queuedInputs])],
    updatedAt: readCurrentTime(),
  };
}
