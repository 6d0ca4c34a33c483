/*
 * Draws one waiting message as a list item that can be dragged, moved by arrow keys, promoted,
 * edited or deleted. It changes nothing itself: each gesture is passed to the queue, which knows
 * the order and which card is being dragged. A drop is reported by the card that is dropped on,
 * not by the one that was dragged.
 */
import { GripVertical, Pencil, X } from "lucide-react";
import { useId, type KeyboardEvent } from "react";
import { useTranslation } from "react-i18next";
import { Button, DesktopIconButton } from "../../../kit/controls/index.ts";

interface QueuedInputCardProps {
  messageText: string;
  isDragged: boolean;
  onDragStart(): void;
  onDragEnd(): void;
  onDrop(): void;
  /** By so many places. */
  onMove(step: number): void;
  onPromote(): void;
  onEdit(): void;
  onDelete(): void;
}

const STEPS: Record<string, number> = { ArrowUp: -1, ArrowDown: 1 };

export function QueuedInputCard(props: QueuedInputCardProps) {
  const { messageText, isDragged, onDragStart, onDragEnd, onDrop } = props;
  const { t } = useTranslation("common");
  const textId = useId();
  // A message may consist of files alone, so blank text gives way to a translated label, in the
  // tooltip too.
  const text = messageText.trim() || t("blankInput");

  function moveByKey(event: KeyboardEvent): void {
    const step = STEPS[event.key];
    // Other keys, such as Tab and Enter, keep their usual effect on the button.
    if (step === undefined) return;
    event.preventDefault();
    // The ends of the list aren't checked here: ArrowUp on the first card asks for index -1, which
    // the queue ignores.
    props.onMove(step);
  }

  return (
    <li
      draggable
      data-dragged={isDragged || undefined}
      onDragStart={onDragStart}
      onDragEnd={onDragEnd}
      onDragOver={(event) => event.preventDefault()}
      onDrop={(event) => {
        event.preventDefault();
        onDrop();
      }}
    >
      <DesktopIconButton
        size="sm"
        title={t("dragToReorder")}
        objectId={textId}
        aria-keyshortcuts="ArrowUp ArrowDown"
        onKeyDown={moveByKey}
      >
        <GripVertical />
      </DesktopIconButton>
      <span id={textId} title={text}>
        {text}
      </span>
      <Button
        variant="ghost"
        size="sm"
        title={t("promoteDescription")}
        objectId={textId}
        onClick={props.onPromote}
      >
        {t("promote")}
      </Button>
      <DesktopIconButton
        size="sm"
        title={t("editQueuedInput")}
        objectId={textId}
        onClick={props.onEdit}
      >
        <Pencil />
      </DesktopIconButton>
      <DesktopIconButton
        size="sm"
        title={t("deleteQueuedInput")}
        objectId={textId}
        onClick={props.onDelete}
      >
        <X />
      </DesktopIconButton>
    </li>
  );
}
