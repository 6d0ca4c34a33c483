import { formatDateTime } from "@orvanta/shared/i18n/page";
import { Plus } from "lucide-react";
import { useTranslation } from "react-i18next";
import {
  isBlankConversationTitle,
  type ConversationSession,
} from "../../model/conversations/index.ts";
import { createConversation, deleteConversation, selectConversation } from "../../store/index.ts";
import { requestDesktopConfirm } from "../../kit/question/index.ts";
import { Button, HistoryList } from "../../kit/widgets/index.ts";

interface ConversationListProps {
  sessions: ConversationSession[];
  selectedId?: string;
}

export function ConversationList({ sessions, selectedId }: ConversationListProps) {
  const { t } = useTranslation("common");

  async function remove({ id, title }: { id: string; title: string }): Promise<boolean> {
    const isConfirmed = await requestDesktopConfirm({
      title: t("deleteConversation"),
      description: t("deleteConversationConfirm", { title }),
      confirmLabel: t("delete"),
      tone: "danger",
    });
    if (isConfirmed) deleteConversation(id);
    return isConfirmed;
  }

  return (
    <HistoryList
      title={t("conversations")}
      emptyText={t("noConversations")}
      selectedId={selectedId}
      onSelect={selectConversation}
      removeLabel={t("deleteConversation")}
      onRemove={remove}
      entries={sessions.map(({ conversationId, title, updatedAt, activeRequestId }) => ({
        id: conversationId,
        title: isBlankConversationTitle(title) ? t("newConversation") : title,
        isRunning: activeRequestId !== undefined,
        detail: <time dateTime={updatedAt}>{formatDateTime(updatedAt)}</time>,
      }))}
    >
      <Button onClick={createConversation}>
        <Plus aria-hidden />
        {t("newConversation")}
      </Button>
    </HistoryList>
  );
}
