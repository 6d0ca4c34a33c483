/*
 * Lays out the home page: a sidebar with recent runs and the account, a header with the switch
 * between local and cloud, and the filtered entries below. `useHomeView` holds scope, search, kind
 * and sort; `useHomeItems` derives the entries from them, and the toolbar and the collection get
 * the same view. Switching to the cloud also asks the server for its projects again. What opens a
 * project, a folder, a run or a dialog is left to the callbacks in the props.
 */
import { Cloud, HardDrive, Link2, Plus, UserRound } from "lucide-react";
import { useEffect, useMemo } from "react";
import { useTranslation } from "react-i18next";
import { Button, SegmentedControl } from "../kit/controls/index.ts";
import { ProductBrand } from "../kit/identity/index.ts";
import { usePersistentSidebarLayout } from "../kit/panels/index.ts";
import { PageHeader } from "../kit/sheets/index.ts";
import { PageWithSidebar, ShowSidebarButton } from "../kit/sidebar-shell/index.ts";
import { isAuthenticatedConnection } from "../model/connection/index.ts";
import type { ProjectSource } from "../model/projects/index.ts";
import { refreshServerProjects, useDesktopStore } from "../store/index.ts";
import { AccountCard } from "./account-card.tsx";
import { Collection, Toolbar, useHomeItems } from "./collection/index.ts";
import styles from "./home-page.module.css";
import { OpenFolderButton } from "./open-folder-button.tsx";
import { RecentRunTasks, type RecentRunTask } from "./recent-tasks/index.ts";
import { useHomeFocus } from "./use-home-focus.ts";
import { useHomeView } from "./use-home-view.ts";

interface HomePageProps {
  /** "local:", "server:" or "folder:", and the id of what is being opened. */
  openingProjectKey?: string;
  onSelectProject: (projectId: string, source: ProjectSource) => void;
  onSelectFolder: (folderId: string) => void;
  onOpenRunTask: (task: RecentRunTask) => void;
  onNewProject: () => void;
  onOpenSettings: () => void;
  onOpenLogin: () => void;
  onJoinCloudProject: () => void;
}

/**
 * Used twice: as the default and bounds of the stored layout, and as props of the sidebar itself,
 * so that both keep to the same widths.
 */
const SIDEBAR = { defaultWidth: 288, minWidth: 252, maxWidth: 360 };

/** Where users start: their projects and folders, those of the server, and what has run last. */
export function HomePage(props: HomePageProps) {
  const { onNewProject, onOpenLogin } = props;
  const { t } = useTranslation("desktop");
  const isSignedIn = useDesktopStore((state) => isAuthenticatedConnection(state.connection));
  const { layout, setWidth, setHidden } = usePersistentSidebarLayout("desktop-navigation", SIDEBAR);
  const view = useHomeView();
  useHomeFocus();
  const { all, visible } = useHomeItems(view);
  // Taken from `all` and not from `visible`, so that a search doesn't narrow the recent runs. The
  // memo hands on the same array until the entries change.
  const projects = useMemo(
    () => all.flatMap((item) => (item.kind === "project" ? [item.project] : [])),
    [all],
  );
  const isLocal = view.scope === "local";
  // Runs when the page mounts in the cloud scope and on each switch to it, not on other renders
  // such as those caused by typing.
  useEffect(() => {
    if (!isLocal) lookAtServer();
  }, [isLocal]);
  // Both are needed at once: the heading shows one and carries the other in `data-other`.
  const headings = { local: t("localWorkspaces"), cloud: t("cloudProjects") };
  const heading = headings[view.scope];
  // With two workspaces and a search that matches one, `count` is 1 and `total` is 2, which reads
  // "1 / 2 workspaces". Unfiltered, the text without a total is chosen.
  const counts = { count: visible.length, total: all.length };
  const countText = isLocal
    ? t(view.isFiltered ? "workspaceCountWithTotal" : "workspaceCount", counts)
    : t(view.isFiltered ? "projectCountWithTotal" : "projectCount", counts);
  // Nobody knows how many there are as long as the server has not told.
  const isCounted = useDesktopStore((state) => isLocal || state.serverWorkflowsStatus === "read");
  // Shared by the page shell and the button that shows the sidebar, so both act on one width and
  // one hidden state. `SIDEBAR` is spread after the layout, so its bounds win over fields of the
  // same name.
  const sidebar = { ...layout, ...SIDEBAR, onWidthChange: setWidth, onHiddenChange: setHidden };
  // The recent runs have the scope as their key: a switch mounts them anew, and no state of the
  // local list is carried over into that of the cloud.
  return (
    <PageWithSidebar
      {...sidebar}
      className={styles.home}
      label={t("homeSidebar")}
      hideTitle={t("hideHomeSidebar")}
      brand={<ProductBrand aria-label="Orvanta" />}
      sidebar={
        <>
          <RecentRunTasks
            key={view.scope}
            scope={view.scope}
            isSignedIn={isSignedIn}
            projects={projects}
            onOpenRunTask={props.onOpenRunTask}
            onRequestLogin={onOpenLogin}
          />
          <AccountCard onOpenSettings={props.onOpenSettings} onOpenLogin={onOpenLogin} />
        </>
      }
    >
      <title>{`${heading} – Orvanta`}</title>
      <PageHeader className={styles.header}>
        <ShowSidebarButton {...sidebar} title={t("showHomeSidebar")} />
        <h1
          id="home-heading"
          className={styles.heading}
          data-other={headings[isLocal ? "cloud" : "local"]}
        >
          {heading}
        </h1>
        <SegmentedControl
          size="sm"
          ariaLabel={t("homeProjectMode")}
          controls="home-workspaces"
          value={view.scope}
          onValueChange={view.changeScope}
          options={[
            { value: "local", label: t("local"), title: t("localMode"), icon: <HardDrive /> },
            { value: "cloud", label: t("cloud"), title: t("cloudMode"), icon: <Cloud /> },
          ]}
        />
        {isCounted && (
          <span role="status" aria-label={`${heading} ${countText}`} className={styles.count}>
            {countText}
          </span>
        )}
        <div className={styles.actions}>
          {isLocal && <OpenFolderButton />}
          {isLocal && (
            // The empty page has one of its own.
            <Button variant={all.length > 0 ? "primary" : "default"} onClick={onNewProject}>
              <Plus />
              {t("newProject")}
            </Button>
          )}
          {!isLocal && (
            <Button onClick={props.onJoinCloudProject}>
              <Link2 />
              {t("joinProject")}
            </Button>
          )}
          {!isLocal && !isSignedIn && (
            <Button onClick={onOpenLogin}>
              <UserRound />
              {t("login")}
            </Button>
          )}
        </div>
      </PageHeader>
      <div className={styles.body}>
        <Toolbar view={view} />
        <Collection {...props} view={view} items={visible} />
      </div>
    </PageWithSidebar>
  );
}

/** Others make and publish projects there, too, and so does the command-line tool. */
function lookAtServer(): void {
  // Read once instead of subscribed to, because only the moment of the switch counts. A later
  // change of the connection doesn't lead here.
  const { connection, serverWorkflowsStatus } = useDesktopStore.getState();
  // A list that nobody has read yet is on its way.
  if (!isAuthenticatedConnection(connection) || serverWorkflowsStatus === "unread") return;
  // Not awaited: the page goes on with what the store holds and renders again when that changes.
  void refreshServerProjects({ keepsKnown: true });
}
