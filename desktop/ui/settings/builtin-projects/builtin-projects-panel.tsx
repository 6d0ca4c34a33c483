/*
 * Lists the built-in projects with their state and passes what the user does in a row on to the
 * hook that carries it out. A failure of the feed is pulled out of the projects and told once
 * above the list, while the rows it concerns are told not to repeat it.
 */
import { RefreshCw } from "lucide-react";
import { useTranslation } from "react-i18next";
import { DesktopIconButton } from "../../kit/controls/index.ts";
import { PanelSection } from "../../kit/sheets/index.ts";
import { Alert, LoadingState, Ring } from "../../kit/states/index.ts";
import { SettingRows } from "../setting-rows.tsx";
import { BuiltinProjectRow } from "./builtin-project-row.tsx";
import styles from "./builtin-projects-panel.module.css";
import { findFeedFailure, hasFeed, isFeedUnread } from "./feed-failure.ts";
import { builtinProjectErrorLabel } from "./texts.ts";
import { useBuiltinProjects } from "./use-builtin-projects.ts";

/** Installs, updates and removes the projects that the application's makers offer. */
export function BuiltinProjectsPanel() {
  const { t } = useTranslation("desktop");
  // Pending actions are looked up by project id, so one row's work doesn't mark another as busy.
  const { projects, actions, isLoading, isRefreshing, error, refresh, act } = useBuiltinProjects();
  // One project from development sources is enough to change the description and take the refresh
  // button away. An empty list, as before the first answer, counts as not in development.
  const isDevelopment = projects.some(({ source }) => source === "development");
  const feedFailure = findFeedFailure(projects);
  // The loading state needs an empty list, so a later load leaves the rows where they are.
  return (
    <PanelSection
      title={t("builtinProjects")}
      isTitleRepeated
      description={t(
        isDevelopment ? "builtinProjectsDevModeDescription" : "builtinProjectsInstallDescription",
      )}
      actions={
        !isDevelopment && (
          <DesktopIconButton
            title={t("refreshBuiltinProjects")}
            disabled={isRefreshing}
            onClick={refresh}
          >
            {isRefreshing ? <Ring /> : <RefreshCw />}
          </DesktopIconButton>
        )
      }
    >
      {error && <Alert message={error} />}
      {feedFailure && (
        <Alert
          tone={hasFeed(feedFailure) ? "warning" : "info"}
          message={builtinProjectErrorLabel(feedFailure)}
        />
      )}
      {isLoading && projects.length === 0 ? (
        <LoadingState title={t("loadingBuiltinProjects")} />
      ) : (
        <SettingRows role="list" className={styles.list}>
          {projects.map((project) => (
            <BuiltinProjectRow
              key={project.id}
              project={project}
              projects={projects}
              isFailureTold={feedFailure !== undefined && isFeedUnread(project)}
              action={actions[project.id]}
              onAct={(action) => void act(project.id, action)}
            />
          ))}
        </SettingRows>
      )}
    </PanelSection>
  );
}
