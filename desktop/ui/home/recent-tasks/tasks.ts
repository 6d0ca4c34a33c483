/**
 * A task stands for all runs of a schedule, for all runs of a conversation, or for a single run, and is
 * shown by the newest of them. The host groups the runs that it has stored in the same way.
 */
import { readAssistantTarget } from "@orvanta/shared/developer-assistant";
import { compareNewestFirst } from "@orvanta/shared/records";
import { createAssistantTargetContextKey } from "../../model/conversations/index.ts";
import type { ProjectSource } from "../../model/projects/index.ts";
import type { LocalRunRecord } from "../../model/runs/index.ts";

export interface RecentRunTask {
  /** The side on which its project runs. */
  source: ProjectSource;
  workflowId: string;
  runId: string;
  conversationId?: string;
  workflowName: string;
  status: string;
  createdAt: string;
  durationMs?: number;
  /** What the user wrote that the run answers: the page may no longer hold a conversation with the server. */
  question?: string;
  /** What the developer assistant worked on, as the key of its conversations; absent for every other project. */
  assistantContextKey?: string;
  /** This and the fields below only for a schedule. */
  scheduleId?: string;
  /** Empty where it has none. */
  scheduleName?: string;
  runCount?: number;
  failedCount?: number;
}

/** A run that the page follows itself. */
export interface LiveRunTask extends RecentRunTask {
  /** Whether the list may hold its run already, on whatever page. */
  isStored: boolean;
}

export interface RecentRunTaskPage {
  /** Of all pages. */
  total: number;
  items: RecentRunTask[];
}

export const RECENT_TASKS_PAGE_SIZE = 20;

export function getRecentRunTaskKey(task: RecentRunTask): string {
  const { workflowId, runId, scheduleId } = task;
  if (scheduleId) return `schedule:${workflowId}:${scheduleId}`;
  const conversationId = task.conversationId?.trim();
  return conversationId
    ? `conversation:${workflowId}:${conversationId}`
    : `run:${workflowId}:${runId}`;
}

export function readAssistantContextKey({
  external,
}: Pick<LocalRunRecord, "external">): string | undefined {
  return createAssistantTargetContextKey(readAssistantTarget(external)) || undefined;
}

/** The newest first. */
export function compareRecentRunTasks(left: RecentRunTask, right: RecentRunTask): number {
  return (
    compareNewestFirst(left.createdAt, right.createdAt) ||
    compareNewestFirst(left.runId, right.runId) ||
    compareNewestFirst(left.workflowId, right.workflowId)
  );
}

/** One entry for each task, from a list of runs. */
export function collapseRecentRunTasks(tasks: readonly RecentRunTask[]): RecentRunTask[] {
  const newest = new Map<string, RecentRunTask>();
  for (const task of tasks.toSorted(compareRecentRunTasks)) {
    const key = getRecentRunTaskKey(task);
    if (!newest.has(key)) newest.set(key, task);
  }
  return [...newest.values()];
}

/** Puts runs that the page follows itself among those that the host has stored. */
export function mergeRecentRunTasks(
  stored: readonly RecentRunTask[],
  live: readonly LiveRunTask[],
): RecentRunTask[] {
  const tasks = new Map<string, RecentRunTask>(
    stored.map((task) => [getRecentRunTaskKey(task), task]),
  );
  for (const task of live) {
    const key = getRecentRunTaskKey(task);
    const held = tasks.get(key);
    tasks.set(key, held ? mergeTask(held, task) : task);
  }
  return [...tasks.values()].sort(compareRecentRunTasks);
}

function mergeTask(held: RecentRunTask, { isStored, ...live }: LiveRunTask): RecentRunTask {
  const isSameRun = held.runId === live.runId;
  const newer = isSameRun || compareRecentRunTasks(live, held) <= 0 ? live : held;
  const { runCount = 0, failedCount = 0 } = held;
  if (!held.scheduleId) return newer;
  return {
    ...newer,
    runCount: runCount + (isSameRun || isStored ? 0 : 1),
    failedCount: failedCount + countFailed(live) - (isSameRun ? countFailed(held) : 0),
  };
}

/** 1 or 0: what a run adds to the failures of its schedule. */
export function countFailed({ status }: Pick<RecentRunTask, "status">): number {
  return ["failed", "timed_out"].includes(status) ? 1 : 0;
}
