/*
 * Fills the general card with a registered folder: its name, path, last edit and a menu of two
 * actions. Opening goes to the caller by the folder's id, while the menu acts by itself, through
 * the host or the store. A folder that isn't available keeps its card and menu but can't be
 * opened.
 */
import { translateDesktop } from "@orvanta/shared/i18n";
import { Folder, FolderOpen, Trash2 } from "lucide-react";
import { memo } from "react";
import { useTranslation } from "react-i18next";
import type { LocalWorkspaceFolderSummary } from "../../../host/local-projects/types.ts";
import { MenuItem, MenuSeparator } from "../../kit/overlays/index.ts";
import { requestDesktopConfirm } from "../../kit/question/index.ts";
import { Badge } from "../../kit/states/index.ts";
import { FolderCardIcon } from "../../projects/project-card/index.ts";
import { removeWorkspaceFolder, showError } from "../../store/index.ts";
import { formatEditedTime } from "./card-texts.ts";
import styles from "./card.module.css";
import { Card } from "./card.tsx";

/**
 * While isOpening is set, the card disables its main button and shows a ring in place of the menu
 * button.
 */
interface FolderCardProps {
  folder: LocalWorkspaceFolderSummary;
  isOpening: boolean;
  onOpen: (folderId: string) => void;
}

/**
 * Drawn again only when one of its three props changes by identity. That saves work only if the
 * caller passes the same onOpen function each time; it receives the id, so one function can serve
 * all the cards.
 */
export const FolderCard = memo(function FolderCard(props: FolderCardProps) {
  const { folder, isOpening, onOpen } = props;
  // When available is false, a warning badge appears and the card gets no onOpen, which disables
  // its main button.
  const { name, folderPath, appCard, available, updatedAt } = folder;
  // The menu's height of 172 pixels is set by hand, not measured, and decides how near the
  // window's lower edge the menu may start. More entries in FolderActions call for a larger value.
  return (
    <Card
      label={translateDesktop("openFolderWithName", { name })}
      title={folderPath}
      icon={<FolderCardIcon appCard={appCard} />}
      name={name}
      edited={formatEditedTime(updatedAt)}
      facts={
        <span>
          <Folder />
          {translateDesktop("folderWorkspaceType")}
        </span>
      }
      badges={
        <>
          {!available && (
            <Badge variant="warning">{translateDesktop("assistantLinkUnavailable")}</Badge>
          )}
          <span className={styles.path}>{folderPath}</span>
        </>
      }
      isOpening={isOpening}
      onOpen={available ? () => onOpen(folder.id) : undefined}
      menu={{
        title: translateDesktop("folderActions"),
        buttonLabel: translateDesktop("openFolderActionsMenuWithName", { name }),
        label: translateDesktop("folderActionsWithName", { name }),
        height: 172,
        items: <FolderActions folder={folder} />,
      }}
    />
  );
});

/**
 * The content of the card's menu, mounted only while that menu is open.
 */
function FolderActions({ folder: { id, name } }: { folder: LocalWorkspaceFolderSummary }) {
  const { t } = useTranslation("desktop");

  // Asks first, and does nothing if the answer is no. The name serves only the question; the store
  // removes by id.
  async function remove(): Promise<void> {
    const isConfirmed = await requestDesktopConfirm({
      title: t("removeFolderTitle"),
      description: t("removeFolderDescription", { name }),
      confirmLabel: t("removeFolderRegistration"),
      tone: "warning",
    });
    if (isConfirmed) await removeWorkspaceFolder(id);
  }

  // Showing the folder is a direct call to the host, so a failure is caught here and passed to
  // showError.
  return (
    <>
      <MenuItem
        icon={<FolderOpen />}
        onSelect={() => void window.orvantaDesktop.openLocalWorkspaceFolder(id).catch(showError)}
      >
        {t("showFolderInFileManager")}
      </MenuItem>
      <MenuSeparator />
      <MenuItem icon={<Trash2 />} tone="danger" onSelect={() => void remove()}>
        {t("removeFolderRegistration")}
      </MenuItem>
    </>
  );
}
