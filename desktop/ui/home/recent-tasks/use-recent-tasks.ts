/*
 * Loads the recent tasks page by page and mixes in the runs that the page follows itself. A string
 * made of page, attempt and project ids names each request; when it changes, an effect loads, and
 * the answer is kept together with the string it settles. Loading and error are derived by
 * comparing that string with the current one, so neither can linger from an older request.
 */
import { translateOrvantaError } from "@orvanta/shared/i18n";
import { useEffect, useEffectEvent, useMemo, useRef, useState } from "react";
import { useTranslation } from "react-i18next";
import type { ProjectSummary } from "../../model/projects/index.ts";
import { useDesktopStore, useServerReturn } from "../../store/index.ts";
import type { HomeScope } from "../view-state.ts";
import { addLiveTasks, createLiveTasksSelector, selectNoTasks } from "./live-tasks.ts";
import { loadLocalTasks, loadServerTasks } from "./load-tasks.ts";
import { RECENT_TASKS_PAGE_SIZE, type RecentRunTask, type RecentRunTaskPage } from "./tasks.ts";

interface LoadedTasks extends RecentRunTaskPage {
  page: number;
  /** When they were asked for. */
  readAt: number;
}

export interface RecentTasks {
  /** On the page that is shown. */
  tasks: RecentRunTask[];
  /** On all pages. */
  total: number;
  /**
   * Counted from 0; the page on show, which lags behind the wanted one while that loads or after
   * it fails.
   */
  page: number;
  pageCount: number;
  isLoading: boolean;
  isLoaded: boolean;
  error: string | undefined;
  showPage(page: number): void;
  reload(): void;
}

/** The page that is shown stays until the next one is there; only the newest load counts. */
export function useRecentTasks(scope: HomeScope, projects: ProjectSummary[]): RecentTasks {
  const { t } = useTranslation("desktop");
  // Raising `attempt` changes the request without changing the page, which is how a reload is set
  // off.
  const [wanted, setWanted] = useState({ page: 0, attempt: 0 });
  const [loaded, setLoaded] = useState<LoadedTasks>();
  const [settled, setSettled] = useState<{ request: string; error?: string }>();
  // A new list of the same projects is no reason to ask the server for the runs of each of them again.
  const projectIds = projects.map(({ id }) => id).sort();
  const source = `${wanted.attempt} ${projectIds}`;
  // With page 0, attempt 0 and projects b and a this is "0 0 a,b". The scope is not part of it, so
  // a change of scope needs a new mount to load anew.
  const request = `${wanted.page} ${source}`;
  const loadPage = usePages(scope, projects, source);

  const ask = useEffectEvent(() => loadPage(wanted.page));
  const take = useEffectEvent((answer: RecentRunTaskPage, readAt: number) => {
    // The list may have shrunk since. If page 1 was asked for and 20 tasks remain, the last page
    // is 0; that one is requested instead, and loading goes on as nothing has settled.
    const { page } = wanted;
    const lastPage = countPages(answer.total) - 1;
    if (page > lastPage) return setWanted((current) => ({ ...current, page: lastPage }));
    setLoaded({ ...answer, page, readAt });
    setSettled({ request });
  });
  const fail = useEffectEvent((failure: unknown) => {
    setSettled({ request, error: translateOrvantaError(failure, t("recentTasksLoadFailed")) });
  });
  useEffect(() => {
    let isCurrent = true;
    // Taken before the request goes out, so that a run ending while it is under way counts as
    // later than the list.
    const readAt = Date.now();
    ask().then(
      (answer) => isCurrent && take(answer, readAt),
      (failure: unknown) => isCurrent && fail(failure),
    );
    return () => {
      isCurrent = false;
    };
  }, [request]);

  const { page, total, items, readAt } = loaded ?? NOTHING_LOADED;
  // The newest runs belong on the first page, and only local ones are followed.
  const hasLiveTasks = scope === "local" && page === 0;
  const selectLiveTasks = useMemo(
    () => (hasLiveTasks ? createLiveTasksSelector(readAt) : selectNoTasks),
    [hasLiveTasks, readAt],
  );
  const live = useDesktopStore(selectLiveTasks);
  const { tasks, newCount } = useMemo(() => addLiveTasks(items, live), [items, live]);

  const isLoading = settled?.request !== request;
  const error = isLoading ? undefined : settled.error;
  const reload = () => setWanted((current) => ({ ...current, attempt: current.attempt + 1 }));
  useServerReturn(error !== undefined, reload);
  // New live tasks raise the total but not the page count: 20 stored and 1 new give a total of 21
  // on a single page.
  return {
    tasks,
    total: total + newCount,
    page,
    pageCount: countPages(total),
    isLoading,
    isLoaded: loaded !== undefined,
    error,
    reload,
    // After a failed load the wanted page is already set, and setting it again would change
    // nothing, so the same page means a reload.
    showPage: (next) =>
      next === wanted.page ? reload() : setWanted((current) => ({ ...current, page: next })),
  };
}

const NOTHING_LOADED: LoadedTasks = { page: 0, total: 0, items: [], readAt: Infinity };

function countPages(total: number): number {
  // At least 1, so an empty list still has page 0.
  return Math.max(1, Math.ceil(total / RECENT_TASKS_PAGE_SIZE));
}

/** The host answers page by page; of the server's tasks all are there at once, until the key changes. */
function usePages(scope: HomeScope, projects: ProjectSummary[], key: string) {
  // Holds the promise rather than its result, so turning pages shares one load, even one still
  // under way. A failed one stays too, until a reload changes the key.
  const serverTasks = useRef<{ key: string; answer: Promise<RecentRunTask[]> }>(null);
  return async (page: number): Promise<RecentRunTaskPage> => {
    if (scope === "local") return loadLocalTasks(page);
    if (serverTasks.current?.key !== key) {
      serverTasks.current = { key, answer: loadServerTasks(projects) };
    }
    const tasks = await serverTasks.current.answer;
    const start = page * RECENT_TASKS_PAGE_SIZE;
    return { total: tasks.length, items: tasks.slice(start, start + RECENT_TASKS_PAGE_SIZE) };
  };
}
