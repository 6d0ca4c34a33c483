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
import type { ConfigurationControlProps } from "./configuration-picker.tsx";

export interface ConfigurationDialogProps extends ConfigurationControlProps {
  returnFocusRef: ElementRef;
  onClose(): void;
}

export function RenameConfigurationDialog(props: ConfigurationDialogProps) {
  const { configurations, active, actions, returnFocusRef, onClose } = props;
  const { t } = useTranslation("common");
  const field = useRef<HTMLInputElement>(null);
  const [draft, setDraft] = useState(active.name);
  const name = draft.trim();
  const isBusy = actions.pendingKey !== undefined;

  async function rename(): Promise<void> {
    if (!name) return;
    const isDone =
      name === active.name ||
      (await actions.start({
        key: "rename",
        label: t("rename"),
        run: () => configurations.operations.rename(active.id, name),
      }));
    if (isDone) onClose();
  }

  return (
    <Dialog isBusy={isBusy} onOpenChange={onClose}>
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
          <Button disabled={isBusy} onClick={onClose}>
            {t("cancel")}
          </Button>
          <Button type="submit" variant="primary" disabled={isBusy || !name} isBusy={isBusy}>
            {t("save")}
          </Button>
        </DialogFooter>
      </DialogContent>
    </Dialog>
  );
}
