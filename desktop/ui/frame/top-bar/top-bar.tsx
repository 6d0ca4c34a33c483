/*
 * Puts together the bar: identity and pull on one side, actions on the other, with the environment
 * and publishing dialogs they open. What may be done is worked out once from the project and the
 * folder, then handed to the actions and used to gate both dialogs. With neither a project nor a
 * folder selected, only the back button and a hint are left.
 */
import { useState } from "react";
import { useTranslation } from "react-i18next";
import { DesktopBackButton } from "../../kit/controls/index.ts";
import { windowTitlebar } from "../../kit/window-drag/index.ts";
import type { ProjectSummary } from "../../model/projects/index.ts";
import { dismissError, showFailure, useDesktopStore } from "../../store/index.ts";
import { ProjectEnvDialog } from "../../workspace/environment/index.ts";
import { findPublishRefusal, PublishDialog } from "../../workspace/publishing/index.ts";
import { flushEditorToStore, openLoginDialog } from "../navigation/index.ts";
import { PullCode } from "./pull-code.tsx";
import styles from "./top-bar.module.css";
import { useWorkspaceAccess } from "./workspace-access.ts";
import { WorkspaceActions } from "./workspace-actions.tsx";
import { WorkspaceIdentity } from "./workspace-identity.tsx";

interface TopBarProps {
  /** The open side of the project; absent while a folder is open. */
  project?: ProjectSummary;
  onBack?(): void;
}

/** The title bar of the workspace, by which the window is moved, too. */
export function TopBar({ project, onBack }: TopBarProps) {
  const { t } = useTranslation("desktop");
  const access = useWorkspaceAccess(project);
  // These two flags hold only the wish to see a dialog. Each is combined with the matching access
  // below, so a dialog also closes when that access goes, though its flag stays set.
  const [isEnvironmentOpen, setIsEnvironmentOpen] = useState(false);
  const [isPublishingOpen, setIsPublishingOpen] = useState(false);
  const isEmpty = useDesktopStore(
    ({ selectedWorkflow, selectedWorkspaceFolderId }) =>
      !selectedWorkflow && !selectedWorkspaceFolderId,
  );
  // Made once for both shapes of the bar; without a handler there is no button in either.
  const backButton = onBack && <DesktopBackButton onClick={onBack} />;

  if (isEmpty) {
    return (
      <header aria-label={t("workspaceToolbar")} className={styles.bar} {...windowTitlebar}>
        {backButton}
        <span className={styles.hint}>{t("selectWorkspaceToStartEditing")}</span>
      </header>
    );
  }
  return (
    <header aria-label={t("workspaceToolbar")} className={styles.bar} {...windowTitlebar}>
      <div className={styles.identity}>
        {backButton}
        <WorkspaceIdentity project={project} />
        {access.canEditProject && <PullCode />}
      </div>
      <WorkspaceActions
        access={access}
        onOpenEnvironment={() => {
          // Moves the editor's text into the store before the dialog opens over it.
          flushEditorToStore();
          setIsEnvironmentOpen(true);
        }}
        onOpenPublishing={() => {
          flushEditorToStore();
          // Clears the error of an earlier try, so that what is shown afterwards belongs to this
          // one.
          dismissError();
          const refusal = findPublishRefusal();
          // Without a refusal the dialog opens and the handler ends here; the lines below run only
          // for a refusal, and the dialog then stays shut.
          if (!refusal) return setIsPublishingOpen(true);
          showFailure(refusal);
          // 401 is the HTTP status for a missing sign-in, so the login dialog follows the message.
          // Any other refusal is only shown.
          if (refusal.errCode === 401) openLoginDialog();
        }}
      />
      <ProjectEnvDialog
        open={isEnvironmentOpen && access.canEditProject}
        onClose={() => setIsEnvironmentOpen(false)}
      />
      {project && (
        <PublishDialog
          project={project}
          open={isPublishingOpen && access.canPublish}
          onClose={() => setIsPublishingOpen(false)}
          onRequestLogin={openLoginDialog}
        />
      )}
    </header>
  );
}
