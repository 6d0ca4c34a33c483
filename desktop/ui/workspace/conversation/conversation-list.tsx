/*
 * Turns conversation sessions into the rows of a shared history list and deletes one only after
 * the user agrees. Selecting a row goes straight to the store, and the rows keep the order in
 * which the sessions come. A session with an active request gets a running ring and is marked as
 * not removable.
 */
import { MessageCircle } from "lucide-react";
import { useTranslation } from "react-i18next";
import { requestDesktopConfirm } from "../../kit/question/index.ts";
import { EmptyState, Ring } from "../../kit/states/index.ts";
import {
  isBlankConversationTitle,
  type ConversationSession,
} from "../../model/conversations/index.ts";
import { deleteConversation, selectConversation } from "../../store/index.ts";
import { HistoryList, type HistoryEntry } from "../run-shell/index.ts";

interface ConversationListProps {
  sessions: ConversationSession[];
  selectedId?: string;
}

export function ConversationList({ sessions, selectedId }: ConversationListProps) {
  const { t } = useTranslation("common");

  // The title is the one on the row, so a blank conversation is named in the question by the
  // translated text for a new one.
  async function remove({ id, title }: HistoryEntry): Promise<boolean> {
    const isConfirmed = await requestDesktopConfirm({
      title: t("deleteConversation"),
      description: t("deleteConversationConfirm", { title }),
      confirmLabel: t("delete"),
      tone: "danger",
    });
    if (isConfirmed) deleteConversation(id);
    // False tells the list that nothing was deleted.
    return isConfirmed;
  }

  return (
    <HistoryList
      label={t("conversationList")}
      whenEmpty={<EmptyState icon={<MessageCircle />} title={t("noConversations")} />}
      selectedId={selectedId}
      onSelect={selectConversation}
      removeLabel={t("deleteConversation")}
      onRemove={remove}
      entries={sessions.map(({ conversationId, title, activeRequestId }) => ({
        id: conversationId,
        title: isBlankConversationTitle(title) ? t("newConversation") : title,
        end: activeRequestId && <Ring data-tone="running" />,
        canRemove: activeRequestId === undefined,
      }))}
    />
  );
}
