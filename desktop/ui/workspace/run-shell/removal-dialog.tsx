/*
 * Asks a question before a removal and hands the answer to one of two callbacks. The close icon,
 * the cancel button and a dismissal by the dialog itself all lead to `onCancel`, except for a
 * press outside, which is ignored. Only the danger button leads to `onRemove`. No open state is
 * kept here, so whoever renders the dialog has to take it away after either answer.
 */
import { Trash2, X } from "lucide-react";
import { useRef } from "react";
import { useTranslation } from "react-i18next";
import { Button, DesktopIconButton } from "../../kit/controls/index.ts";
import {
  Dialog,
  DialogContent,
  DialogDescription,
  DialogFooter,
  DialogHeader,
  DialogTitle,
} from "../../kit/overlays/index.ts";

interface RemovalDialogProps {
  title: string;
  question: string;
  closeLabel: string;
  onCancel(): void;
  onRemove(): void;
  /** Where the focus goes when the entry that had it is about to go. */
  findNextFocus(): HTMLElement | null;
}

/** Asks before something is gone for good. A press beside it answers nothing. */
export function RemovalDialog(props: RemovalDialogProps) {
  const { title, question, closeLabel, onCancel, onRemove, findNextFocus } = props;
  const { t } = useTranslation("common");
  const returnFocusRef = useRef<HTMLElement>(null);
  return (
    <Dialog onOpenChange={(_open, reason) => reason !== "outside" && onCancel()}>
      <DialogContent width="360px" showCloseButton={false} returnFocusRef={returnFocusRef}>
        <DialogHeader
          icon={<Trash2 />}
          data-tone="danger"
          actions={
            <DesktopIconButton title={t("close")} aria-label={closeLabel} onClick={onCancel}>
              <X />
            </DesktopIconButton>
          }
        >
          <DialogTitle>{title}</DialogTitle>
          <DialogDescription>{question}</DialogDescription>
        </DialogHeader>
        <DialogFooter>
          <Button title={t("cancel")} onClick={onCancel}>
            {t("cancel")}
          </Button>
          <Button
            variant="danger"
            onClick={() => {
              // The target is looked up before `onRemove`, while the entry and its neighbours can
              // still be found in the list. After a cancel the ref stays null, since the entry
              // remains.
              returnFocusRef.current = findNextFocus();
              onRemove();
            }}
          >
            <Trash2 />
            {t("delete")}
          </Button>
        </DialogFooter>
      </DialogContent>
    </Dialog>
  );
}
