import { X } from "lucide-react";
import { useTranslation } from "react-i18next";
import type { ConversationSession } from "../../model/conversations/index.ts";
import {
  deleteConversationQueuedInput,
  promoteConversationQueuedInput,
} from "../../store/index.ts";
import { Button } from "../../kit/widgets/index.ts";
import styles from "./conversation-view.module.css";

/** The messages that wait for the run that answers the one before them. */
export function InputQueue({ session }: { session: ConversationSession }) {
  const { t } = useTranslation("common");
  const { queuedInputs = [], queuedInputReady } = session;
  if (queuedInputs.length === 0) return undefined;
  return (
    <section className={styles.queue} aria-label={t("waitingInputQueue")}>
      <p className={styles.note}>
        {queuedInputReady ? t("queueWillExecuteInOrder") : t("queuePreservedAfterReopen")}
      </p>
      <ol>
        {queuedInputs.map(({ id, messageText }) => (
          <li key={id}>
            <span title={messageText}>{messageText || t("blankInput")}</span>
            <Button
              variant="quiet"
              onClick={() => void promoteConversationQueuedInput(session, id)}
            >
              {t("promote")}
            </Button>
            <Button
              variant="quiet"
              aria-label={t("deleteQueuedInput")}
              title={t("deleteQueuedInput")}
              onClick={() => deleteConversationQueuedInput(session, id)}
            >
              <X aria-hidden />
            </Button>
          </li>
        ))}
      </ol>
    </section>
  );
}
