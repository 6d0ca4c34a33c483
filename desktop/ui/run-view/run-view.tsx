/*
 * Lays out the page of one project: its name and folder on top, the input and the output of the
 * selected run in the middle, and the history beside them. Everything but the project comes from
 * the store, and the buttons call store actions or the desktop bridge, so changes come back as new
 * store state. Choosing an entry in the history changes selectedRun, which in turn opens or
 * replaces the output panel.
 */
import { FolderOpen, RefreshCw } from "lucide-react";
import { useTranslation } from "react-i18next";
import type { LocalProjectSummary } from "../../host/local-projects/types.ts";
import { RunOutputPanel } from "../run-output/index.ts";
import {
  cancelPendingUserInputRun,
  cancelWorkflowRun,
  loadStructure,
  showError,
  submitUserInput,
  useDesktopStore,
} from "../store/index.ts";
import { Alert, Button } from "../widgets/index.ts";
import { RunHistory } from "./run-history.tsx";
import { RunInput } from "./run-input.tsx";
import styles from "./run-view.module.css";

export function RunView({ project }: { project: LocalProjectSummary }) {
  const { t } = useTranslation("desktop");
  // A structure that is already there stays on the page while it is loaded again. The loading note
  // appears only as long as there is none, so a refresh doesn't take the form away.
  const structure = useDesktopStore((state) => state.structure?.structure);
  const isLoading = useDesktopStore((state) => state.structureLoading);
  // The error stands above the input and doesn't replace it: with an earlier structure in the
  // store, both are shown.
  const error = useDesktopStore((state) => state.structureError);
  // Null means that no run is selected. The output panel is then left out, and so is
  // data-beside-output, because React drops an attribute that is undefined but would write false
  // as a text.
  const run = useDesktopStore((state) => state.selectedRun);
  return (
    <div className={styles.view}>
      <header className={styles.header}>
        <h1 className={styles.name}>{project.name}</h1>
        <span className={styles.path} title={project.folderPath}>
          {project.folderPath}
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
          onClick={() => {
            // Nothing waits for this promise, so a failure has to be handed to showError here or
            // it would go unhandled.
            window.orvantaDesktop.openLocalProjectFolder(project.id).catch(showError);
          }}
        >
          <FolderOpen aria-hidden />
        </Button>
      </header>
      <div className={styles.body}>
        <div className={styles.run}>
          <div className={styles.input} data-beside-output={run !== null || undefined}>
            {error && <Alert message={error} />}
            {!structure && isLoading && (
              <p className={styles.note} role="status">
                {t("loadingProject")}
              </p>
            )}
            {structure && <RunInput workflowId={project.id} structure={structure} />}
          </div>
          {run && (
            <RunOutputPanel
              run={run}
              onCancelRun={() => cancelWorkflowRun(run.runId)}
              onSubmitUserInput={submitUserInput}
              onCancelUserInput={cancelPendingUserInputRun}
            />
          )}
        </div>
        <RunHistory />
      </div>
    </div>
  );
}
