/*
 * Shows the local projects as cards, followed by the folders, straight from the store. The key of
 * what is being opened has a prefix, "local:" or "folder:", so a project and a folder with the
 * same id are not mistaken for each other.
 */
import { PackageOpen } from "lucide-react";
import { useMemo } from "react";
import { useTranslation } from "react-i18next";
import { EmptyState } from "../kit/states/index.ts";
import { useDesktopStore } from "../store/index.ts";
import { FolderCard, ProjectCard } from "./cards/index.ts";
import type { HomePageProps } from "./home-page.tsx";
import { OpenFolderButton } from "./open-folder-button.tsx";

/** The projects and folders of this machine. */
export function LocalWorkspaces(props: HomePageProps) {
  const { openingProjectKey, onSelectProject, onSelectFolder } = props;
  const { t } = useTranslation("desktop");
  const workflows = useDesktopStore((state) => state.workflows);
  const folders = useDesktopStore((state) => state.localWorkspaceFolders);
  const isListed = useDesktopStore((state) => state.localProjectsHydrated);
  // Only an explicit `false` hides a project; one whose `homeVisible` is not set is listed.
  const projects = useMemo(
    () => workflows.filter(({ local }) => local && local.homeVisible !== false),
    [workflows],
  );
  // Before the projects have been read, an empty list means nothing yet, so nothing is drawn. The
  // invitation to open a folder appears only once they are known to be none.
  if (projects.length === 0 && folders.length === 0) {
    if (!isListed) return undefined;
    return (
      <EmptyState
        icon={<PackageOpen />}
        title={t("noLocalWorkspaces")}
        description={t("noLocalWorkspacesDescription")}
        actions={<OpenFolderButton variant="primary" />}
      />
    );
  }
  return (
    <>
      {projects.map((project) => (
        <ProjectCard
          key={project.id}
          project={project}
          source="local"
          isOpening={openingProjectKey === `local:${project.id}`}
          onOpen={onSelectProject}
        />
      ))}
      {folders.map((folder) => (
        <FolderCard
          key={folder.id}
          folder={folder}
          isOpening={openingProjectKey === `folder:${folder.id}`}
          onOpen={onSelectFolder}
        />
      ))}
    </>
  );
}
