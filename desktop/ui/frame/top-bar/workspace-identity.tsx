/*
 * Shows what is open in one of three forms: a project with its card icon and chips, a folder with
 * its path, or just the name the store holds. A given project wins over a folder. All three go
 * through the same name component, which also sets the window's title from the name and the
 * current view.
 */
import { useTranslation } from "react-i18next";
import { Chip } from "../../kit/states/index.ts";
import {
  findOpenFolder,
  getProjectCard,
  getProjectDisplayName,
  listProjectDeclarationLabels,
  listProjectPlatformLabels,
  type ProjectSummary,
} from "../../model/projects/index.ts";
import { FolderCardIcon, ProjectAppCardIcon } from "../../projects/project-card/index.ts";
import { useDesktopStore } from "../../store/index.ts";
import { getWorkspaceActivityItems } from "../../workspace/views/index.ts";
import styles from "./top-bar.module.css";

/** What is open: its badge, its name and what kind of thing it is. */
export function WorkspaceIdentity({ project }: { project?: ProjectSummary }) {
  const folder = useDesktopStore(findOpenFolder);
  const { t, i18n } = useTranslation("desktop");
  // An empty name falls back to the project's id. It is needed only where neither a project nor a
  // folder is found.
  const storedName = useDesktopStore(
    ({ selectedWorkflowName, selectedWorkflow }) => selectedWorkflowName || selectedWorkflow,
  );
  if (project) {
    // Depends on the language in use, so it is worked out anew when that changes.
    const name = getProjectDisplayName(project, i18n.language);
    return (
      <>
        <ProjectAppCardIcon appCard={getProjectCard(project)} projectName={name} size="sm" />
        <Name name={name} />
        <ProjectChips project={project} />
      </>
    );
  }
  if (!folder) return <Name name={storedName} />;
  const { name, folderPath, appCard } = folder;
  return (
    <>
      <FolderCardIcon appCard={appCard} size="sm" />
      <Name name={name} />
      <span className={styles.chips}>
        <Chip>{t("folderWorkspaceType")}</Chip>
        <Chip className={styles.path} title={folderPath}>
          <span>{folderPath}</span>
        </Chip>
      </span>
    </>
  );
}

/** The window is called after it, too, and after the view in sight. */
function Name({ name }: { name: string }) {
  const shownView = useDesktopStore((state) => state.workspaceCenterView);
  // Every view the store can hold needs an entry in this list, or reading its label below would
  // throw. A project "demo" in a view labelled "Files" gives the title "demo – Files – Orvanta".
  const view = getWorkspaceActivityItems().find((item) => item.view === shownView)!;
  return (
    <>
      <title>{`${name} – ${view.label} – Orvanta`}</title>
      <h1 title={name}>{name}</h1>
    </>
  );
}

/**
 * The first chip tells the side: a project with a local part is called local development, any
 * other gets the cloud badge with its version.
 */
function ProjectChips({ project }: { project: ProjectSummary }) {
  const { t } = useTranslation("desktop");
  // While no version is known, the badge carries the translated words for the latest version
  // instead of a number.
  const latestVersion = useDesktopStore((state) => state.latestVersion);
  // Declarations come before platforms. Their ids serve as keys in one common list, so they must
  // differ across both; a label without a translation key shows its id.
  const labels = [...listProjectDeclarationLabels(project), ...listProjectPlatformLabels(project)];
  return (
    <span className={styles.chips}>
      <Chip>
        {project.local
          ? t("localDevelopment")
          : t("cloudVersionBadge", { version: latestVersion ?? t("latestVersion") })}
      </Chip>
      {labels.map(({ id, labelKey }) => (
        <Chip key={id}>{labelKey ? t(labelKey) : id}</Chip>
      ))}
    </span>
  );
}
