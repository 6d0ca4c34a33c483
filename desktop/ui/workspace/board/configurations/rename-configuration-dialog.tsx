/*
 * Lets the user type a new name for one configuration and submits it as an action of the shared
 * runner. The dialog closes on success; a failure is shown at the field, with the typed text kept
 * for another try. Cancelling while busy ends the action first.
 */
import { Pencil } from "lucide-react";
import { useRef, useState } from "react";
import { useTranslation } from "react-i18next";
import { Button, Field, Input } from "../../../kit/controls/index.ts";
import type { ElementRef } from "../../../kit/focus/index.ts";
import {
  Dialog,
  DialogBody,
  DialogContent,
  DialogFooter,
  DialogHeader,
  DialogTitle,
} from "../../../kit/overlays/index.ts";
import type { KanbanConfiguration } from "../../../../host/store/types.ts";
import type { ConfigurationControlProps } from "./configuration-picker.tsx";

/**
 * Props of both dialogs. The active configuration is left out so that neither can act on it by
 * mistake.
 */
export interface ConfigurationDialogProps extends Omit<ConfigurationControlProps, "active"> {
  /** The one for which the dialog was opened: another one may be shown by now. */
  configuration: KanbanConfiguration;
  /**
   * The element that gets the focus back when the dialog closes.
   */
  returnFocusRef: ElementRef;
  onClose(): void;
}

export function RenameConfigurationDialog(props: ConfigurationDialogProps) {
  const { configurations, configuration, actions, returnFocusRef, onClose } = props;
  const { t } = useTranslation("common");
  const field = useRef<HTMLInputElement>(null);
  // Read once on mounting, so a change of the stored name does not overwrite what is being typed.
  const [draft, setDraft] = useState(configuration.name);
  // Outer spaces do not count: " Plan " is sent as "Plan", and a name of spaces alone is empty.
  const name = draft.trim();
  const isBusy = actions.pendingKey !== undefined;

  async function rename(): Promise<void> {
    // The form's submit handler leads here too, so the disabled button is not the sole guard
    // against an empty name.
    if (!name) return;
    // An unchanged name counts as done and closes the dialog without asking the host.
    const isDone =
      name === configuration.name ||
      (await actions.start({
        key: "rename",
        label: t("rename"),
        run: (signal) => configurations.operations.rename(configuration.id, name, signal),
      }));
    if (isDone) onClose();
  }

  const cancel = isBusy ? actions.leave : onClose;
  return (
    <Dialog isBusy={isBusy} canLeave onOpenChange={cancel}>
      <DialogContent
        initialFocusRef={field}
        returnFocusRef={returnFocusRef}
        onSubmit={() => void rename()}
      >
        <DialogHeader icon={<Pencil />}>
          <DialogTitle>{t("renameConfiguration")}</DialogTitle>
        </DialogHeader>
        <DialogBody>
          <Field label={t("configurationName")} issue={actions.failure?.message}>
            <Input
              ref={field}
              value={draft}
              disabled={isBusy}
              onChange={(event) => setDraft(event.target.value)}
            />
          </Field>
        </DialogBody>
        <DialogFooter>
          <Button onClick={cancel}>{t("cancel")}</Button>
          <Button type="submit" variant="primary" disabled={isBusy || !name} isBusy={isBusy}>
            {t("save")}
          </Button>
        </DialogFooter>
      </DialogContent>
    </Dialog>
  );
}
