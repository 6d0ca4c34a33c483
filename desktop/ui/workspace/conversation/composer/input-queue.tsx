import { useState } from "react";
import { useTranslation } from "react-i18next";
import { requestDesktopConfirm } from "../../../kit/question/index.ts";
import { hasRoomForQueuedInput } from "../../../model/conversations/index.ts";
import {
  deleteConversationQueuedInput,
  editConversationQueuedInput,
  promoteConversationQueuedInput,
  reorderConversationQueuedInputs,
  type ConversationPlace,
} from "../../../store/index.ts";
import { useConversation } from "../use-conversation.ts";
import styles from "./input-queue.module.css";
import { QueuedInputCard } from "./queued-input-card.tsx";

interface InputQueueProps {
  place: ConversationPlace;
  conversationId: string;
  /** Whether something stands in the composer, which a message to be edited would take the place of. */
  isWriting: boolean;
  /** One of them is about to stand in the composer. */
  onEdit(): void;
}

/** The messages that wait for the run that answers the one before them. */
export function InputQueue({ place, conversationId, isWriting, onEdit }: InputQueueProps) {
  const { t } = useTranslation("common");
  const [draggedId, setDraggedId] = useState<string>();
  const { queuedInputs, isReady } = useConversation(place, conversationId, (session) => ({
    queuedInputs: session?.queuedInputs,
    isReady: session?.queuedInputReady,
  }));
  if (!queuedInputs?.length) return undefined;
  const ids = queuedInputs.map(({ id }) => id);

  function readState(): string {
    if (!isReady) return t("queuePreservedAfterReopen");
    return t(hasRoomForQueuedInput({ queuedInputs }) ? "queueWillExecuteInOrder" : "queueFull");
  }

  async function edit(inputId: string): Promise<void> {
    const mayReplace =
      !isWriting ||
      (await requestDesktopConfirm({
        title: t("replaceDraft"),
        description: t("replaceDraftDescription"),
        confirmLabel: t("replace"),
        tone: "warning",
      }));
    if (!mayReplace) return;
    onEdit();
    editConversationQueuedInput(conversationId, inputId, place);
    // It would be sent as it was, and once more as it is corrected.
    deleteConversationQueuedInput(conversationId, inputId, place);
  }

  function move(inputId: string, index: number): void {
    if (index < 0 || index >= ids.length || ids[index] === inputId) return;
    const order = ids.filter((id) => id !== inputId).toSpliced(index, 0, inputId);
    reorderConversationQueuedInputs(conversationId, order, place);
  }

  /** Takes the place of the message that it is dropped on. */
  function drop(index: number): void {
    setDraggedId(undefined);
    if (draggedId) move(draggedId, index);
  }

  return (
    <section className={styles.queue} aria-label={t("waitingInputQueue")}>
      <header>
        <strong>{t("waitingInputQueue")}</strong> <span role="status">{readState()}</span>
      </header>
      <ol>
        {queuedInputs.map((input, index) => (
          <QueuedInputCard
            key={input.id}
            messageText={input.messageText}
            isDragged={input.id === draggedId}
            onDragStart={() => setDraggedId(input.id)}
            onDragEnd={() => setDraggedId(undefined)}
            onDrop={() => drop(index)}
            onMove={(step) => move(input.id, index + step)}
            onPromote={() => void promoteConversationQueuedInput(conversationId, input.id, place)}
            onEdit={() => void edit(input.id)}
            onDelete={() => deleteConversationQueuedInput(conversationId, input.id, place)}
          />
        ))}
      </ol>
    </section>
  );
}
