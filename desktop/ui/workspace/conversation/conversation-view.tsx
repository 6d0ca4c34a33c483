import type { WorkflowProjectStructure } from "orvanta";
import { useTranslation } from "react-i18next";
import { resolveActiveConversationSession } from "../../model/conversations/index.ts";
import { useDesktopStore } from "../../store/index.ts";
import { Composer } from "./composer.tsx";
import { ConversationList } from "./conversation-list.tsx";
import styles from "./conversation-view.module.css";
import { InputQueue } from "./input-queue.tsx";
import { Transcript } from "./transcript.tsx";

interface ConversationViewProps {
  workflowId: string;
  /** Absent while it is read, and for a project that can't be read. */
  structure?: WorkflowProjectStructure;
}

export function ConversationView({ workflowId, structure }: ConversationViewProps) {
  const { t } = useTranslation("common");
  const state = useDesktopStore((store) => store.workflowConversations[workflowId]);
  const sessions = state?.sessions ?? [];
  const session = resolveActiveConversationSession(sessions, state?.activeConversationId);
  return (
    <div className={styles.view}>
      <section className={styles.conversation} aria-label={t("conversationMessages")}>
        <Transcript workflowId={workflowId} messages={session?.messages ?? []} />
        {session && <InputQueue session={session} />}
        {structure && <Composer structure={structure} session={session} />}
      </section>
      <ConversationList sessions={sessions} selectedId={session?.conversationId} />
    </div>
  );
}
