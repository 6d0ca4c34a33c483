/** The runs of this machine that the page knows better than the list that it has read. */
import { shallow } from "zustand/shallow";
import { isRunOpen, type LocalRunRecord } from "../../model/runs/index.ts";
import {
  compareRecentRunTasks,
  countFailed,
  getRecentRunTaskKey,
  mergeRecentRunTasks,
  readAssistantContextKey,
  type LiveRunTask,
  type RecentRunTask,
} from "./tasks.ts";

type RunRecords = Record<string, LocalRunRecord[]>;

/**
 * Runs that go on, and those that have ended since the list was read: they stay where they are until it is
 * read again.
 */
function listLiveTasks(records: RunRecords, readAt: number): LiveRunTask[] {
  const tasks: LiveRunTask[] = [];
  for (const [workflowId, runs] of Object.entries(records)) {
    for (const run of runs) {
      const isNews = isRunOpen(run) || hasEndedSince(run, readAt);
      if (isNews) tasks.push(createTask(workflowId, run, readAt));
    }
  }
  return tasks.sort(compareRecentRunTasks);
}

/** Once its report is stored, only the record itself tells when. */
function hasEndedSince({ createdAt, durationMs }: LocalRunRecord, time: number): boolean {
  return Date.parse(createdAt) + durationMs > time;
}

function createTask(workflowId: string, run: LocalRunRecord, readAt: number): LiveRunTask {
  const { runId, conversationId, workflowName, status, createdAt, durationMs } = run;
  const schedule = [run, run.report].find((place) => place?.source === "schedule");
  const scheduleId = schedule?.scheduleId?.trim();
  return {
    source: "local",
    workflowId,
    runId,
    conversationId,
    workflowName,
    status,
    createdAt,
    durationMs: isRunOpen(run) ? undefined : durationMs,
    assistantContextKey: readAssistantContextKey(run),
    ...(scheduleId && {
      scheduleId,
      scheduleName: schedule?.scheduleName?.trim() ?? "",
      runCount: 1,
      failedCount: countFailed(run),
    }),
    isStored: run.localReportStored === true && Date.parse(createdAt) <= readAt,
  };
}

/** The same list as long as nothing changes that is shown: a run tells something many times a second. */
export function createLiveTasksSelector(readAt: number) {
  let records: RunRecords | undefined;
  let tasks: LiveRunTask[] = [];
  return ({ localRunRecords }: { localRunRecords: RunRecords }): LiveRunTask[] => {
    if (localRunRecords === records) return tasks;
    records = localRunRecords;
    const next = listLiveTasks(records, readAt);
    const isSame =
      next.length === tasks.length && next.every((task, place) => shallow(task, tasks[place]));
    if (!isSame) tasks = next;
    return tasks;
  };
}

const NO_TASKS: LiveRunTask[] = [];
export const selectNoTasks = () => NO_TASKS;

/** What a page of stored tasks shows with those that the page follows; `newCount` tells how many are new. */
export function addLiveTasks(
  stored: RecentRunTask[],
  live: LiveRunTask[],
): { tasks: RecentRunTask[]; newCount: number } {
  const storedKeys = new Set(stored.map(getRecentRunTaskKey));
  const isOnPage = (task: RecentRunTask) => storedKeys.has(getRecentRunTaskKey(task));
  // A run that is stored, but not on this page, stands on another one.
  const shown = live.filter((task) => !task.isStored || isOnPage(task));
  const tasks = mergeRecentRunTasks(stored, shown);
  return { tasks, newCount: tasks.length - stored.length };
}
