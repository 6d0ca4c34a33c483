import { useEffect } from "react";
import { useShallow } from "zustand/react/shallow";
import {
  findConversationOfContext,
  type ConversationSession,
} from "../../model/conversations/index.ts";
import { findRuntimeEventRunRecord, type LocalRunRecord } from "../../model/runs/index.ts";
import {
  ensureConversation,
  findConversation,
  readConversationsOfPlace,
  useDesktopStore,
  type ConversationPlace,
  type DesktopState,
} from "../../store/index.ts";

/** What a view shows of one conversation. It is drawn again only when that changes, however much a run tells. */
export function useConversation<Part>(
  place: ConversationPlace,
  conversationId: string,
  read: (session: ConversationSession | undefined) => Part,
): Part {
  return useDesktopStore(
    useShallow((state) => read(findConversation(place, conversationId, state))),
  );
}

/** The run that has asked something in a conversation, and waits for the answer. */
export function usePendingQuestion(
  place: ConversationPlace,
  conversationId: string,
): LocalRunRecord | undefined {
  return useDesktopStore((state) =>
    findPendingQuestion(state, place, findConversation(place, conversationId, state)),
  );
}

export function findPendingQuestion(
  state: DesktopState,
  { workflowId, source }: ConversationPlace,
  conversation: ConversationSession | undefined,
): LocalRunRecord | undefined {
  const runId = conversation?.activeRunId;
  const run = runId && findRuntimeEventRunRecord(state, workflowId, { runId }, source);
  return run && run.status === "waiting_for_input" ? run : undefined;
}

/** The conversation that is held in a place now. A place without any gets its first. */
export function useCurrentConversation(place: ConversationPlace): string | undefined {
  const conversationId = useDesktopStore((state) => {
    const conversations = readConversationsOfPlace(place, state);
    return (
      conversations && findConversationOfContext(conversations, place.contextKey)?.conversationId
    );
  });
  // Before the stored ones are read, a new one would stand in front of them.
  const isRead = useDesktopStore((state) => state.localDesktopStateHydrated);
  useEffect(() => {
    // By now, the one that the user comes for may be there.
    if (isRead && place.workflowId && !conversationId) ensureConversation(place);
  }, [isRead, place, conversationId]);
  return conversationId;
}
