/*
 * Fetches recent runs as tasks of one shape from two places: page by page from the desktop host,
 * or from the server, project by project, normalized and then collapsed into one list.
 */
import { translateDesktop } from "@orvanta/shared/i18n";
import { readConversationArgs } from "../../model/conversations/index.ts";
import type { ProjectSummary } from "../../model/projects/index.ts";
import { normalizeStoredRuns } from "../../model/runs/index.ts";
import { apiClient } from "../../server/index.ts";
import {
  collapseRecentRunTasks,
  readAssistantContextKey,
  RECENT_TASKS_PAGE_SIZE,
  type RecentRunTask,
  type RecentRunTaskPage,
} from "./tasks.ts";

/** The newest of each project that were started from a desktop. */
const SERVER_RUNS = { pageSize: 50, source: "desktop" };

/**
 * Pages count from 0: page 0 skips nothing, page 2 skips two full pages.
 */
export async function loadLocalTasks(page: number): Promise<RecentRunTaskPage> {
  const { total, items } = await window.orvantaDesktop.listRecentLocalRunTasks(
    RECENT_TASKS_PAGE_SIZE,
    page * RECENT_TASKS_PAGE_SIZE,
  );
  return {
    total,
    items: items.map((task) => ({
      ...task,
      source: "local",
      assistantContextKey: readAssistantContextKey(task.record),
    })),
  };
}

/** All tasks of the server's projects; where one of them can't be read, there are none. */
export async function loadServerTasks(projects: ProjectSummary[]): Promise<RecentRunTask[]> {
  // The requests run side by side, but the answers keep the order of `projects`, so `place` finds
  // the project that an answer belongs to.
  const answers = await Promise.all(
    projects.map(({ id }) => apiClient.listRunsPage(id, SERVER_RUNS)),
  );
  const tasks = answers.flatMap(({ errCode, errMessage, data }, place) => {
    const { id, name } = projects[place]!;
    if (errCode === 0) return readTasksOfProject(id, data?.items);
    throw new Error(errMessage || translateDesktop("failedToReadCloudRunRecords", { name }));
  });
  return collapseRecentRunTasks(tasks);
}

/**
 * `question` is looked for only where the run has a conversation; a message of nothing but blanks
 * becomes undefined, too.
 */
function readTasksOfProject(workflowId: string, runs: unknown): RecentRunTask[] {
  return normalizeStoredRuns(runs, workflowId).map((run) => {
    const { runId, conversationId, workflowName, status, createdAt, durationMs, args } = run;
    return {
      source: "server",
      workflowId,
      runId,
      conversationId,
      workflowName,
      status,
      createdAt,
      durationMs,
      question: (conversationId && readConversationArgs(args).messageText.trim()) || undefined,
    };
  });
}
