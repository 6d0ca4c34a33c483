/*
 * Lays out the buttons for the open project or folder, each shown only if the access it was given
 * allows it. Saving and refreshing also need the files view to be in sight, while environment and
 * publishing don't. Saving and refreshing go straight to the store; the other two call back to the
 * bar, which owns their dialogs.
 */
import { KeyRound, RefreshCw, Save } from "lucide-react";
import { useTranslation } from "react-i18next";
import {
  isSaveHeldUp,
  refreshCurrentFiles,
  saveDraft,
  useDesktopStore,
} from "../../store/index.ts";
import { flushEditorToStore } from "../navigation/index.ts";
import { ActionButton } from "./action-button.tsx";
import { PublishButton } from "./publish-button.tsx";
import styles from "./top-bar.module.css";
import { useIsWorkspaceBusy, type WorkspaceAccess } from "./workspace-access.ts";

interface WorkspaceActionsProps {
  access: WorkspaceAccess;
  onOpenEnvironment(): void;
  onOpenPublishing(): void;
}

/** What can be done to the open project or folder as a whole, in the order of the bar. */
export function WorkspaceActions(props: WorkspaceActionsProps) {
  const { access, onOpenEnvironment, onOpenPublishing } = props;
  const { t } = useTranslation("desktop");
  const isFilesView = useDesktopStore((state) => state.workspaceCenterView === "files");
  // Feeds only the toolbar's aria-busy. Each button looks up for itself whether the workspace is
  // busy.
  const isBusy = useIsWorkspaceBusy();
  // Handed to the save button as its disabled state, which there takes the place of the general
  // busy check, even when it is false. So saving can stay possible while something else goes on,
  // whereas refresh and environment are blocked by any running work.
  const isSaveWaiting = useDesktopStore(isSaveHeldUp);
  return (
    <div
      role="toolbar"
      aria-label={t("workspaceActions")}
      aria-busy={isBusy}
      className={styles.actions}
    >
      {isFilesView && access.canSave && (
        <ActionButton
          icon={<Save />}
          text={t("save")}
          running={{ action: "save", text: t("saving") }}
          variant="default"
          disabled={isSaveWaiting}
          title={t("saveLocalCodeTitle")}
          onClick={() => {
            // The order matters: saveDraft is handed no text, so what was typed last must be in
            // the store before it starts.
            flushEditorToStore();
            void saveDraft();
          }}
        />
      )}
      {isFilesView && access.canRefresh && (
        <ActionButton
          icon={<RefreshCw />}
          text={t("refresh")}
          running={{ action: "refresh", text: t("refreshing") }}
          title={t("refreshLocalFilesTitle")}
          onClick={() => void refreshCurrentFiles()}
        />
      )}
      {access.canEditProject && (
        <ActionButton
          icon={<KeyRound />}
          text={t("environment")}
          title={t("projectEnvironmentVariables")}
          onClick={onOpenEnvironment}
        />
      )}
      {access.canPublish && <PublishButton onClick={onOpenPublishing} />}
    </div>
  );
}
