import { shallow } from "zustand/shallow";
import {
  compareConversationSessionsByCreatedAtDesc,
  isConversationSessionRunning,
  listConversationsOfContext,
  type ConversationSession,
} from "../../../model/conversations/index.ts";
import {
  readConversationsOfPlace,
  type ConversationPlace,
  type DesktopState,
} from "../../../store/index.ts";
import { findPendingQuestion } from "../use-conversation.ts";

/** What the list shows of a conversation. */
export interface ConversationLine {
  id: string;
  /** As it is stored. */
  title: string;
  isTitleLocked: boolean;
  isRunning: boolean;
  /** Its run has asked something, and goes on once that is answered. */
  isWaiting: boolean;
  /** To the second, which is all that is shown. */
  changedAt: string;
  messageCount: number;
}

/**
 * Reads the list of a place, newest first. While an answer streams its conversation changes many times in a
 * second, and its line does not: a line that says the same stays the same object.
 */
export function createConversationLineReader(
  place: ConversationPlace,
): (state: DesktopState) => ConversationLine[] {
  const lines = new WeakMap<ConversationSession, ConversationLine>();
  let shown = new Map<string, ConversationLine>();
  const readLine = (session: ConversationSession, isWaiting: boolean) => {
    const known = lines.get(session);
    if (known?.isWaiting === isWaiting) return known;
    const next = createLine(session, isWaiting);
    const last = shown.get(next.id);
    const line = last && shallow(last, next) ? last : next;
    lines.set(session, line);
    return line;
  };
  return (state) => {
    const conversations = readConversationsOfPlace(place, state) ?? { sessions: [] };
    const sorted = listConversationsOfContext(conversations, place.contextKey)
      .sort(compareConversationSessionsByCreatedAtDesc)
      .map((session) =>
        readLine(session, findPendingQuestion(state, place, session) !== undefined),
      );
    shown = new Map(sorted.map((line) => [line.id, line]));
    return sorted;
  };
}

function createLine(session: ConversationSession, isWaiting: boolean): ConversationLine {
  const { conversationId, title, titleLocked, updatedAt, messages } = session;
  return {
    id: conversationId,
    title,
    isTitleLocked: titleLocked,
    isRunning: isConversationSessionRunning(session),
    isWaiting,
    changedAt: `${updatedAt.slice(0, "2026-01-01T00:00:00".length)}Z`,
    messageCount: messages.length,
  };
}
