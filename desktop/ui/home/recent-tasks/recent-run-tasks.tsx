/*
 * Draws the home page's pane of recently run tasks for one scope. A gate decides first whether
 * tasks can be loaded, and only then mounts the component whose hook starts loading, so this pane
 * asks for no server runs before the user is signed in and the project list is read. The hook's
 * answer flows down into the header's count, the entries and the pager, while reloads and page
 * changes go back up into the hook.
 */
import { ChevronLeft, ChevronRight, Cloud, History, RefreshCw } from "lucide-react";
import { useMemo, type ReactNode } from "react";
import { useTranslation } from "react-i18next";
import { Button, DesktopIconButton } from "../../kit/controls/index.ts";
import { Alert, EmptyState, Ring, Skeleton } from "../../kit/states/index.ts";
import type { ProjectSummary } from "../../model/projects/index.ts";
import { useDesktopStore } from "../../store/index.ts";
import type { HomeScope } from "../view-state.ts";
import styles from "./recent-run-tasks.module.css";
import { TaskEntry } from "./task-entry.tsx";
import { getRecentRunTaskKey, type RecentRunTask } from "./tasks.ts";
import { useRecentTasks, type RecentTasks } from "./use-recent-tasks.ts";

interface RecentRunTasksProps {
  scope: HomeScope;
  /**
   * Matters for the cloud scope alone; local runs are listed without signing in.
   */
  isSignedIn: boolean;
  /** Those that the page lists; of the server's ones the runs are asked for. */
  projects: ProjectSummary[];
  /**
   * Handed on to memoised entries, so a function made anew on each render draws all of them again.
   */
  onOpenRunTask: (task: RecentRunTask) => void;
  onRequestLogin: () => void;
}

/** What has run last. `key` it by its scope: each begins anew. */
export function RecentRunTasks(props: RecentRunTasksProps) {
  const { scope, isSignedIn, onRequestLogin } = props;
  const { t } = useTranslation("desktop");
  const listStatus = useDesktopStore((state) => state.serverWorkflowsStatus);
  // Whose runs to ask the server for is only known with its list.
  if (scope === "local" || (isSignedIn && listStatus === "read")) return <LoadedTasks {...props} />;
  return (
    <section className={styles.pane}>
      <Header note={t("desktopCloudRunRecordsLabel")} />
      {isSignedIn && listStatus === "unread" && <LoadingTasks />}
      {!isSignedIn && (
        <EmptyState
          isNote
          icon={<Cloud />}
          title={t("loginToViewCloudRunRecords")}
          actions={
            <Button size="sm" onClick={onRequestLogin}>
              {t("login")}
            </Button>
          }
        />
      )}
    </section>
  );
}

function LoadedTasks({ scope, projects, onOpenRunTask }: RecentRunTasksProps) {
  const { t } = useTranslation("desktop");
  const recent = useRecentTasks(scope, projects);
  // Entries are looked up by `workflowId`. A task whose project is not listed finds nothing and
  // falls back to what it carries itself.
  const projectsById = useMemo(
    () => new Map(projects.map((project) => [project.id, project])),
    [projects],
  );
  const { tasks, total, isLoading, isLoaded, error } = recent;
  const isLocal = scope === "local";
  // The alert stands above whatever list is still held, so a failed refresh hides no tasks.
  // Without tasks there are three outcomes: the skeleton while loading before any page has
  // arrived, the alert alone after a failure, and otherwise the empty state, which would wrongly
  // claim that nothing has run if it stood beside an error.
  return (
    <section className={styles.pane}>
      <Header note={t(isLocal ? "localRunCount" : "cloudRunCount", { count: total })}>
        <DesktopIconButton
          size="sm"
          title={t(isLoading ? "refreshingRecentTasks" : "refreshRecentTasks")}
          aria-label={t("refreshRecentTasks")}
          disabled={isLoading}
          onClick={recent.reload}
        >
          {isLoading ? <Ring /> : <RefreshCw />}
        </DesktopIconButton>
      </Header>
      {error !== undefined && (
        <Alert message={error}>
          <Button size="sm" onClick={recent.reload}>
            {t("retry")}
          </Button>
        </Alert>
      )}
      {tasks.length > 0 ? (
        <>
          <h3 className={styles.title}>
            <History />
            {t("recentRecords")} <span>{tasks.length}</span>
          </h3>
          <ul>
            {tasks.map((task) => (
              <TaskEntry
                key={getRecentRunTaskKey(task)}
                task={task}
                project={projectsById.get(task.workflowId)}
                onOpen={onOpenRunTask}
              />
            ))}
          </ul>
          <Pager {...recent} />
        </>
      ) : isLoading && !isLoaded ? (
        <LoadingTasks />
      ) : (
        error === undefined && (
          <EmptyState
            isNote
            icon={<History />}
            title={t(isLocal ? "noLocalRunRecords" : "noCloudRunRecords")}
          />
        )
      )}
    </section>
  );
}

function LoadingTasks() {
  const { t } = useTranslation("desktop");
  // The label gives the status region words that a screen reader can speak.
  return (
    <div role="status" aria-label={t("recentTasksLoading")}>
      <Skeleton rows={4} />
    </div>
  );
}

function Header({ note, children }: { note: string; children?: ReactNode }) {
  const { t } = useTranslation("desktop");
  return (
    <header className={styles.header}>
      <h2>{t("recentTasks")}</h2>
      <small>{note}</small>
      {children}
    </header>
  );
}

/**
 * `page` counts from 0 and is the page on show, not the one asked for. With 3 pages, page 0 reads
 * as 1 and locks the way back; page 2 locks the way on, as 2 + 1 >= 3. Should page 1 fail to load,
 * page 0 stays and the next click asks for page 1 again, which the hook takes as a reload.
 */
function Pager({ page, pageCount, isLoading, showPage }: RecentTasks) {
  const { t } = useTranslation("desktop");
  return (
    <footer className={styles.pager}>
      <DesktopIconButton
        size="sm"
        title={t("previousPage")}
        disabled={isLoading || page === 0}
        onClick={() => showPage(page - 1)}
      >
        <ChevronLeft />
      </DesktopIconButton>
      {t("pageIndicator", { current: page + 1, total: pageCount })}
      <DesktopIconButton
        size="sm"
        title={t("nextPage")}
        disabled={isLoading || page + 1 >= pageCount}
        onClick={() => showPage(page + 1)}
      >
        <ChevronRight />
      </DesktopIconButton>
    </footer>
  );
}
