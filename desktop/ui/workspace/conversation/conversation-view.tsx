/*
 * Lays out the conversations of one workflow: the list at the side, the transcript, and below it
 * the waiting inputs and the composer. It reads them from the store under the workflow's id, picks
 * the active session from them, and hands that one session to each part, so that list, title and
 * messages agree. The project's structure comes from the parent, and without it there is no
 * composer.
 */
import { MessageCircle } from "lucide-react";
import type { WorkflowProjectStructure } from "orvanta";
import { useTranslation } from "react-i18next";
import {
  isBlankConversationTitle,
  resolveActiveConversationSession,
} from "../../model/conversations/index.ts";
import { createConversation, readOpenConversations, useDesktopStore } from "../../store/index.ts";
import { RunShell, StructureNotice } from "../run-shell/index.ts";
import { Composer } from "./composer.tsx";
import { ConversationList } from "./conversation-list.tsx";
import styles from "./conversation-view.module.css";
import { InputQueue } from "./input-queue.tsx";
import { Transcript } from "./transcript.tsx";

interface ConversationViewProps {
  workflowId: string;
  /** Absent while it is read, and for a project that can't be run here. */
  structure?: WorkflowProjectStructure;
}

export function ConversationView({ workflowId, structure }: ConversationViewProps) {
  const { t } = useTranslation("common");
  // Undefined while the store has nothing under this id, which then counts as an empty list.
  const state = useDesktopStore((store) => readOpenConversations(store)[workflowId]);
  const sessions = state?.sessions ?? [];
  // May be undefined. Then the shell is told that a new conversation is open and the transcript
  // gets no messages, but the composer still stands, so that a first message can be written.
  const session = resolveActiveConversationSession(sessions, state?.activeConversationId);
  return (
    <RunShell
      kind={t("projectTypeConversation")}
      kindIcon={<MessageCircle />}
      title={
        session && !isBlankConversationTitle(session.title) ? session.title : t("newConversation")
      }
      list={<ConversationList sessions={sessions} selectedId={session?.conversationId} />}
      entryCount={sessions.length}
      newLabel={t("newConversation")}
      isNew={session === undefined}
      onNew={createConversation}
      texts={{
        list: t("conversations"),
        hideList: t("hideConversationList"),
        showList: t("showConversationList"),
        resizeList: t("resizeConversationList"),
        dragToResizeList: t("dragResizeConversationList"),
      }}
    >
      <div className={styles.conversation}>
        <Transcript
          key={session?.conversationId}
          workflowId={workflowId}
          messages={session?.messages ?? []}
        />
        <div className={styles.dock}>
          <StructureNotice />
          {session && <InputQueue session={session} />}
          {structure && <Composer structure={structure} session={session} />}
        </div>
      </div>
    </RunShell>
  );
}
