/*
 * Frames the open project with a header and hands the rest to the view for its kind. The
 * structure, its loading state and its error come from the shared store, while the project itself
 * comes from the caller. Refreshing goes through the store and removing through a confirmation
 * first; the folder is opened by the desktop host.
 */
import { FolderOpen, RefreshCw, Trash2 } from "lucide-react";
import { useTranslation } from "react-i18next";
import type { LocalProjectSummary } from "../../host/local-projects/types.ts";
import { ConversationView } from "./conversation/index.ts";
import { RunView } from "./run/index.ts";
import { deleteProject, loadStructure, showError, useDesktopStore } from "../store/index.ts";
import { requestDesktopConfirm } from "../kit/question/index.ts";
import { Alert, Button } from "../kit/widgets/index.ts";
import styles from "./project-view.module.css";

/** The open project: what it is, and the view in which its kind of project is used. */
export function ProjectView({ project }: { project: LocalProjectSummary }) {
  const { t } = useTranslation("desktop");
  // A structure that is already there stays in view during a refresh, as the loading note appears
  // only when there is none. An error is likewise shown above the view and does not replace it.
  const structure = useDesktopStore((state) => state.structure?.structure);
  const isLoading = useDesktopStore((state) => state.structureLoading);
  const error = useDesktopStore((state) => state.structureError);
  const { id, name, folderPath, projectType, capabilities } = project;
  // Each type other than "conversation" is used in the run view. The capital letter matters: JSX
  // would take a lower-case name for an HTML element.
  const View = projectType === "conversation" ? ConversationView : RunView;

  async function remove(): Promise<void> {
    // The button for this appears only if the project has the `remove` capability. The question
    // names the project and says that its files stay on the disk.
    const isConfirmed = await requestDesktopConfirm({
      title: `${t("removeLocalProject")}: ${name}`,
      description: t("localDeleteDoesNotDeleteDisk"),
      confirmLabel: t("removeFromList"),
      tone: "danger",
    });
    // The id is that of the project shown at the click, so the project named in the question is
    // the one removed, even if another is opened meanwhile.
    if (isConfirmed) await deleteProject(id);
  }

  return (
    <div className={styles.view}>
      <header className={styles.header}>
        <h1 className={styles.name}>{name}</h1>
        <span className={styles.path} title={folderPath}>
          {folderPath}
        </span>
        <Button
          variant="quiet"
          aria-label={t("refresh")}
          title={t("refresh")}
          disabled={isLoading}
          onClick={() => void loadStructure()}
        >
          <RefreshCw aria-hidden />
        </Button>
        <Button
          variant="quiet"
          aria-label={t("showFolderInFileManager")}
          title={t("showFolderInFileManager")}
          onClick={() => void window.orvantaDesktop.openLocalProjectFolder(id).catch(showError)}
        >
          <FolderOpen aria-hidden />
        </Button>
        {capabilities.remove && (
          <Button
            variant="quiet"
            aria-label={t("removeFromList")}
            title={t("removeFromList")}
            onClick={() => void remove()}
          >
            <Trash2 aria-hidden />
          </Button>
        )}
      </header>
      {error && (
        <div className={styles.notice}>
          <Alert message={error} />
        </div>
      )}
      {isLoading && !structure && (
        <p className={styles.notice} role="status">
          {t("loadingProject")}
        </p>
      )}
      <View workflowId={id} structure={structure} />
    </div>
  );
}
