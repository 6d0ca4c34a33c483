import { useTranslation } from "react-i18next";
import { ConnectionStatus } from "./status-bar/connection-status.tsx";
import { OpenFolderButton, ProjectList } from "../home/project-list/index.ts";
import { dismissError, readSelectedProject, useDesktopStore } from "../store/index.ts";
import { Alert, DesktopConfirmDialogHost } from "../kit/widgets/index.ts";
import styles from "./app.module.css";
import { ProjectView } from "../workspace/project-view.tsx";

/** The frame around every screen. */
export function App() {
  const project = useDesktopStore(readSelectedProject);
  const hasProjects = useDesktopStore((state) => state.localProjects.length > 0);
  const output = useDesktopStore((state) => state.output);
  return (
    <div className={styles.frame}>
      <div className={styles.workspace}>
        {hasProjects && <ProjectList />}
        <main className={styles.content}>
          {output.type === "error" && (
            <div className={styles.error}>
              <Alert message={output.errMessage} onClose={dismissError} />
            </div>
          )}
          {project ? <ProjectView key={project.id} project={project} /> : <Welcome />}
        </main>
      </div>
      <ConnectionStatus />
      <DesktopConfirmDialogHost />
    </div>
  );
}

/** Stands where no project is open. */
function Welcome() {
  const { t } = useTranslation("desktop");
  const isEmpty = useDesktopStore(
    ({ localProjects, localProjectsHydrated }) =>
      localProjectsHydrated && localProjects.length === 0,
  );
  return (
    <div className={styles.welcome}>
      <img className={styles.mark} src="/orvanta-icon.svg" alt="" />
      <h1 className={styles.name}>Orvanta</h1>
      {isEmpty && (
        <>
          <p className={styles.hint}>{t("noLocalProjects")}</p>
          <OpenFolderButton variant="primary" />
        </>
      )}
    </div>
  );
}
