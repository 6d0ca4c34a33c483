import { X } from "lucide-react";
import { useTranslation } from "react-i18next";
import {
  hasRoomForQueuedInput,
  type ConversationSession,
} from "../../model/conversations/index.ts";
import {
  deleteConversationQueuedInput,
  promoteConversationQueuedInput,
} from "../../store/index.ts";
import { Button, DesktopIconButton } from "../../kit/controls/index.ts";
import styles from "./conversation-view.module.css";

/** The messages that wait for the run that answers the one before them. */
export function InputQueue({ session }: { session: ConversationSession }) {
  const { t } = useTranslation("common");
  const { queuedInputs = [], queuedInputReady } = session;
  if (queuedInputs.length === 0) return undefined;
  const readState = () => {
    if (!queuedInputReady) return t("queuePreservedAfterReopen");
    return hasRoomForQueuedInput(session) ? t("queueWillExecuteInOrder") : t("queueFull");
  };
  return (
    <section className={styles.queue} aria-label={t("waitingInputQueue")}>
      <p className={styles.queueState}>{readState()}</p>
      <ol>
        {queuedInputs.map(({ id, messageText }) => (
          <li key={id}>
            <span title={messageText}>{messageText || t("blankInput")}</span>
            <Button
              variant="ghost"
              size="sm"
              onClick={() => void promoteConversationQueuedInput(session, id)}
            >
              {t("promote")}
            </Button>
            <DesktopIconButton
              size="sm"
              title={t("deleteQueuedInput")}
              onClick={() => deleteConversationQueuedInput(session, id)}
            >
              <X />
            </DesktopIconButton>
          </li>
        ))}
      </ol>
    </section>
  );
}
