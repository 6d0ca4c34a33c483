/*
 * Renders a button that adds a configuration and one that opens a menu for renaming, duplicating
 * and deleting. Creating and duplicating go straight to the shared action runner, while renaming
 * and deleting open a dialog that starts its own action there. A pending action disables both
 * buttons, whichever control began it. The configuration a dialog works on is captured when it
 * opens, and the dialog closes once that configuration has left the list.
 */
import { Copy, Ellipsis, Pencil, Plus, Trash2 } from "lucide-react";
import { useRef, useState } from "react";
import { useTranslation } from "react-i18next";
import { DesktopIconButton } from "../../../kit/controls/index.ts";
import { Menu, MenuItem, MenuSeparator } from "../../../kit/overlays/index.ts";
import type { ConfigurationControlProps } from "./configuration-picker.tsx";
import { DeleteConfigurationDialog } from "./delete-configuration-dialog.tsx";
import { RenameConfigurationDialog } from "./rename-configuration-dialog.tsx";

/** What can be done with the configurations of a board. What was changed in them is saved first. */
export function ConfigurationActions(props: ConfigurationControlProps) {
  const { configurations, active, drafts, actions } = props;
  const { operations } = configurations;
  const { t } = useTranslation("common");
  const opener = useRef<HTMLButtonElement>(null);
  // One value for all three, so the menu and the two dialogs can never be open together.
  const [opened, setOpened] = useState<"menu" | "rename" | "delete">();
  /** The one that the open dialog is about: meanwhile another may be shown, or this one be removed. */
  const [configuration, setConfiguration] = useState(active);
  const { pendingKey } = actions;
  const isBusy = pendingKey !== undefined;
  const close = () => setOpened(undefined);
  const isGone = !configurations.configurations.some(({ id }) => id === configuration.id);
  // State is set during rendering, so React renders again before the dialog is shown for a missing
  // configuration; the condition is then false, which ends the loop. The busy check leaves a
  // running action, such as the deletion itself, to finish and close its own dialog.
  if ((opened === "rename" || opened === "delete") && isGone && !isBusy) close();
  // The dialogs show whatever failure the runner holds, so an older one is cleared before either
  // opens.
  const openDialog = (dialog: "rename" | "delete") => () => {
    actions.forgetFailure();
    setConfiguration(active);
    setOpened(dialog);
  };

  const create = () =>
    actions.start({ key: "create", label: t("newConfiguration"), run: operations.create });
  const duplicate = () =>
    actions.start({
      key: "duplicate",
      label: t("duplicateConfiguration"),
      // A flush that answers false stops the copy, which would otherwise lack the unsaved values.
      // The runner then reports no failure of its own; the reason is in the drafts state.
      run: async () => (await drafts.flush()) && operations.duplicate(active.id),
    });

  const dialogProps = { configurations, configuration, drafts, actions, returnFocusRef: opener };
  return (
    <>
      <DesktopIconButton
        title={t("newConfiguration")}
        disabled={isBusy}
        isBusy={pendingKey === "create"}
        onClick={() => void create()}
      >
        <Plus />
      </DesktopIconButton>
      <DesktopIconButton
        ref={opener}
        title={t("configurationActions")}
        aria-haspopup="menu"
        aria-expanded={opened === "menu"}
        disabled={isBusy}
        isBusy={pendingKey === "duplicate"}
        onClick={() => setOpened(opened ? undefined : "menu")}
      >
        <Ellipsis />
      </DesktopIconButton>
      {opened === "menu" && (
        <Menu
          anchorRef={opener}
          ariaLabel={t("configurationActions")}
          placement="bottom-end"
          onClose={close}
        >
          <MenuItem icon={<Pencil />} onSelect={openDialog("rename")}>
            {t("rename")}
          </MenuItem>
          <MenuItem icon={<Copy />} onSelect={() => void duplicate()}>
            {t("duplicate")}
          </MenuItem>
          <MenuSeparator />
          <MenuItem
            icon={<Trash2 />}
            tone="danger"
            disabled={configurations.configurations.length < 2}
            onSelect={openDialog("delete")}
          >
            {t("delete")}
          </MenuItem>
        </Menu>
      )}
      {opened === "rename" && <RenameConfigurationDialog {...dialogProps} onClose={close} />}
      {opened === "delete" && <DeleteConfigurationDialog {...dialogProps} onClose={close} />}
    </>
  );
}
