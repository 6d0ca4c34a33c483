/*
 * Shows the server side of the projects in the store as cards, or a state that says why there are
 * none. The order of the checks matters: signed out comes first, then the empty list. Loading is
 * asked only for an empty list, so cards that are there already stay in sight during a reload.
 */
import { PackageOpen, UserRound } from "lucide-react";
import { useMemo } from "react";
import { useTranslation } from "react-i18next";
import { Button } from "../kit/controls/index.ts";
import { EmptyState, LoadingState } from "../kit/states/index.ts";
import { isAuthenticatedConnection } from "../model/connection/index.ts";
import { selectProjectSummarySource } from "../model/projects/index.ts";
import { useDesktopStore } from "../store/index.ts";
import { ProjectCard } from "./cards/index.ts";
import type { HomePageProps } from "./home-page.tsx";

/** The projects that the signed-in user reaches on the server, as the server has them. */
export function CloudProjects({ openingProjectKey, onSelectProject, onOpenLogin }: HomePageProps) {
  const { t } = useTranslation("desktop");
  const workflows = useDesktopStore((state) => state.workflows);
  const isLoading = useDesktopStore((state) => state.loading);
  const isSignedIn = useDesktopStore((state) => isAuthenticatedConnection(state.connection));
  // `?? []` makes flatMap drop each project for which there is no "server" summary: of three
  // projects with one such, two cards remain. The memo keeps the list from being worked out again
  // when just the opening key or the loading flag changes.
  const projects = useMemo(
    () => workflows.flatMap((project) => selectProjectSummarySource(project, "server") ?? []),
    [workflows],
  );
  if (!isSignedIn) {
    return (
      <EmptyState
        icon={<UserRound />}
        title={t("loginToViewCloudProjects")}
        description={t("loginToViewCloudProjectsDescription")}
        actions={
          <Button variant="primary" onClick={onOpenLogin}>
            {t("login")}
          </Button>
        }
      />
    );
  }
  if (projects.length === 0) {
    if (isLoading) return <LoadingState title={t("loadingProject")} />;
    return (
      <EmptyState
        icon={<PackageOpen />}
        title={t("noCloudProjects")}
        description={t("noCloudProjectsDescription")}
      />
    );
  }
  // The opening key names the side as well as the id, so "local:7" doesn't mark the card of the
  // server project "7" as opening.
  return projects.map((project) => (
    <ProjectCard
      key={project.id}
      project={project}
      source="server"
      isOpening={openingProjectKey === `server:${project.id}`}
      onOpen={onSelectProject}
    />
  ));
}
