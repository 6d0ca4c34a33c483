import { GripVertical, Pencil, X } from "lucide-react";
import { useTranslation } from "react-i18next";
import { Button, DesktopIconButton } from "../../../kit/controls/index.ts";

interface QueuedInputCardProps {
  messageText: string;
  isDragged: boolean;
  onDragStart(): void;
  onDragEnd(): void;
  onDrop(): void;
  onPromote(): void;
  onEdit(): void;
  onDelete(): void;
}

export function QueuedInputCard(props: QueuedInputCardProps) {
  const { messageText, isDragged, onDragStart, onDragEnd, onDrop } = props;
  const { t } = useTranslation("common");
  const text = messageText.trim() || t("blankInput");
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
      <span role="img" aria-label={t("dragToReorder")} title={t("dragToReorder")}>
        <GripVertical />
      </span>
      <span title={text}>{text}</span>
      <Button variant="ghost" size="sm" onClick={props.onPromote}>
        {t("promote")}
      </Button>
      <DesktopIconButton size="sm" title={t("editQueuedInput")} onClick={props.onEdit}>
        <Pencil />
      </DesktopIconButton>
      <DesktopIconButton size="sm" title={t("deleteQueuedInput")} onClick={props.onDelete}>
        <X />
      </DesktopIconButton>
    </li>
  );
}
