/*
 * Asks for confirmation and then removes the configuration for which it was opened. The removal is
 * one action: unsaved changes are flushed, the operation runs, and what is left of the drafts is
 * dropped. Success closes the dialog, while a failure keeps it open with the message.
 */
import { Trash2 } from "lucide-react";
import { useRef } from "react";
import { useTranslation } from "react-i18next";
import { Button } from "../../../kit/controls/index.ts";
import {
  Dialog,
  DialogBody,
  DialogContent,
  DialogDescription,
  DialogFooter,
  DialogHeader,
  DialogTitle,
} from "../../../kit/overlays/index.ts";
import { Alert } from "../../../kit/states/index.ts";
import type { ConfigurationDialogProps } from "./rename-configuration-dialog.tsx";

export function DeleteConfigurationDialog(props: ConfigurationDialogProps) {
  const { configurations, configuration, drafts, actions, returnFocusRef, onClose } = props;
  const { t } = useTranslation("common");
  // Receives the initial focus, so pressing Enter right away does not delete.
  const cancel = useRef<HTMLButtonElement>(null);
  const isBusy = actions.pendingKey !== undefined;

  async function remove(): Promise<void> {
    const isDone = await actions.start({
      key: "delete",
      label: t("deleteConfiguration"),
      async run(signal) {
        // Nothing of it may be saved afterwards, whether it could be before or not.
        await drafts.flush();
        // The flush knows nothing of the signal. Without this check, a user who left during it
        // would still have the configuration removed.
        signal.throwIfAborted();
        await configurations.operations.remove(configuration.id, signal);
        // Reached only when the removal succeeded; if it fails, changes that could not be saved
        // are still there to retry.
        drafts.forget(configuration.id);
      },
    });
    if (isDone) onClose();
  }

  // While busy, leaving ends the action and not the dialog, which then shows the failure and can
  // be closed.
  const leave = isBusy ? actions.leave : onClose;
  return (
    <Dialog isBusy={isBusy} canLeave onOpenChange={leave}>
      <DialogContent
        role="alertdialog"
        initialFocusRef={cancel}
        returnFocusRef={returnFocusRef}
        data-tone="danger"
      >
        <DialogHeader icon={<Trash2 />}>
          <DialogTitle>{t("deleteConfigurationConfirm", { name: configuration.name })}</DialogTitle>
          <DialogDescription>
            {t("deleteConfigurationWarning")}
            <br />
            {t("deleteConfigurationBoardData")}
          </DialogDescription>
        </DialogHeader>
        {actions.failure && (
          <DialogBody>
            <Alert message={actions.failure.message} />
          </DialogBody>
        )}
        <DialogFooter>
          <Button ref={cancel} onClick={leave}>
            {t("cancel")}
          </Button>
          <Button variant="danger" disabled={isBusy} isBusy={isBusy} onClick={() => void remove()}>
            {t("deleteConfiguration")}
          </Button>
        </DialogFooter>
      </DialogContent>
    </Dialog>
  );
}
