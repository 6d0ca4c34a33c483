import { Pencil, X } from "lucide-react";
import { useRef, useState, type KeyboardEvent } from "react";
import { useTranslation } from "react-i18next";
import { Button, DesktopIconButton, Field, Input } from "../../../kit/controls/index.ts";
import {
  Dialog,
  DialogBody,
  DialogContent,
  DialogFooter,
  DialogHeader,
  DialogTitle,
} from "../../../kit/overlays/index.ts";

interface RenameDialogProps {
  /** Empty as long as nobody has named it. */
  title: string;
  onCancel(): void;
  onRename(title: string): void;
}

/** A press beside it answers nothing. */
export function RenameDialog({ title: currentTitle, onCancel, onRename }: RenameDialogProps) {
  const { t } = useTranslation("common");
  const field = useRef<HTMLInputElement>(null);
  const [title, setTitle] = useState(currentTitle);
  const isBlank = title.trim() === "";

  /** The button can't be pressed without a title, and Enter presses that button. */
  function leaveOnEnter(event: KeyboardEvent): void {
    if (event.key !== "Enter" || !isBlank) return;
    event.preventDefault();
    onCancel();
  }

  return (
    <Dialog onOpenChange={(_open, reason) => reason !== "outside" && onCancel()}>
      <DialogContent
        width="360px"
        showCloseButton={false}
        initialFocusRef={field}
        onSubmit={() => onRename(title)}
      >
        <DialogHeader
          icon={<Pencil />}
          actions={
            <DesktopIconButton
              title={t("close")}
              aria-label={t("closeRenameConversation")}
              onClick={onCancel}
            >
              <X />
            </DesktopIconButton>
          }
        >
          <DialogTitle>{t("renameConversation")}</DialogTitle>
        </DialogHeader>
        <DialogBody>
          <Field label={t("title")}>
            <Input
              ref={field}
              value={title}
              onChange={(event) => setTitle(event.currentTarget.value)}
              onKeyDown={leaveOnEnter}
            />
          </Field>
        </DialogBody>
        <DialogFooter>
          <Button title={t("cancel")} onClick={onCancel}>
            {t("cancel")}
          </Button>
          <Button
            type="submit"
            variant="primary"
            title={t("saveConversationTitle")}
            disabled={isBlank}
          >
            {t("save")}
          </Button>
        </DialogFooter>
      </DialogContent>
    </Dialog>
  );
}
