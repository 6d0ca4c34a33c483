import { translateDesktop } from "@orvanta/shared/i18n";
import type { ProjectSummary } from "../../model/projects/index.ts";
import { normalizeStoredRuns } from "../../model/runs/index.ts";
import {
  answerOrServerLoss,
  apiClient,
  isApiSuccess,
  type ApiResponse,
} from "../../server/index.ts";
import {
  collapseRecentRunTasks,
  RECENT_TASKS_PAGE_SIZE,
  type RecentRunTask,
  type RecentRunTaskPage,
} from "./tasks.ts";

/** The newest of each project that were started from a desktop. */
const SERVER_RUNS = { pageSize: 50, source: "desktop" };

export async function loadLocalTasks(page: number): Promise<RecentRunTaskPage> {
  const { total, items } = await window.orvantaDesktop.listRecentLocalRunTasks(
    RECENT_TASKS_PAGE_SIZE,
    page * RECENT_TASKS_PAGE_SIZE,
  );
  return { total, items: items.map((task) => ({ ...task, source: "local" })) };
}

/** All tasks of the server's projects; where one of them can't be read, there are none. */
export async function loadServerTasks(projects: ProjectSummary[]): Promise<RecentRunTask[]> {
  const { errCode, errMessage, data } = await answerOrServerLoss(readServerTasks(projects));
  if (errCode === -1) throw new Error(translateDesktop("serverConnectionFailed"));
  if (errCode !== 0) throw new Error(errMessage);
  return data ?? [];
}

async function readServerTasks(projects: ProjectSummary[]): Promise<ApiResponse<RecentRunTask[]>> {
  const tasks: RecentRunTask[] = [];
  const answers = await Promise.all(
    projects.map(({ id }) => apiClient.listRunsPage(id, SERVER_RUNS)),
  );
  for (const [place, answer] of answers.entries()) {
    const { id, name } = projects[place]!;
    if (!isApiSuccess(answer)) {
      const errMessage = translateDesktop("failedToReadCloudRunRecords", { name });
      return { errCode: answer.errCode, errMessage: answer.errMessage || errMessage };
    }
    tasks.push(...readTasksOfProject(id, answer.data?.items));
  }
  return { errCode: 0, errMessage: "", data: collapseRecentRunTasks(tasks) };
}

function readTasksOfProject(workflowId: string, runs: unknown): RecentRunTask[] {
  return normalizeStoredRuns(runs, workflowId).map((run) => {
    const { runId, conversationId, workflowName, status, createdAt, durationMs } = run;
    return {
      source: "server",
      workflowId,
      runId,
      conversationId,
      workflowName,
      status,
      createdAt,
      durationMs,
    };
  });
}
