/*
 * Turns a task list into rows with a status and a title that tells the progress. The status of
 * each task is first translated in the light of the whole activity, and the title is then counted
 * from these translated rows, not from the raw ones. Rows and title therefore agree on what is
 * done, running or failed.
 */
import { isRecord } from "@orvanta/shared/json";
import { ListChecks } from "lucide-react";
import {
  listSection,
  openCodeText,
  presentation,
  readArray,
  readString,
  type ActivityStatus,
  type OpenCodeListEntry,
  type OpenCodeOutputPresentation,
} from "../presentation/index.ts";

type TaskStatus = NonNullable<OpenCodeListEntry["status"]>;

export function createTodoPresentation(
  { todos, active }: Record<string, unknown>,
  status: ActivityStatus,
): OpenCodeOutputPresentation {
  // A list marked active: false is not being worked on even while its status is running: its task
  // in progress is shown as pending, and the title names no task.
  const isActive = active !== false && status === "running";
  const tasks = readArray(todos).flatMap((todo): OpenCodeListEntry[] => {
    const label = isRecord(todo) ? readString(todo["content"]) : undefined;
    if (!isRecord(todo) || !label) return [];
    const taskStatus = readTodoStatus(todo["status"], isActive, status);
    return [{ label, status: taskStatus, meta: readString(todo["priority"]) }];
  });
  const sections = tasks.length > 0 ? [listSection(openCodeText("labels.tasks"), tasks)] : [];
  const title = createTitle(tasks, status);
  const emptyText = openCodeText("noTasks");
  return presentation(ListChecks, "todo", status, title, sections, true, emptyText);
}

/**
 * Tasks that have ended keep their own outcome. Open ones fail together with the list, and an
 * unknown or missing status stays pending even then.
 */
function readTodoStatus(value: unknown, isActive: boolean, status: ActivityStatus): TaskStatus {
  if (value === "completed") return "success";
  if (value === "cancelled") return "cleared";
  if (value === "failed") return "failed";
  const isOpen = value === "pending" || value === "in_progress";
  if (isOpen && status === "failed") return "failed";
  return value === "in_progress" && isActive ? "running" : "pending";
}

function createTitle(tasks: OpenCodeListEntry[], status: ActivityStatus): string {
  const count = tasks.length;
  // A cancelled task counts towards the total but not as completed, so one completed and one
  // cancelled task make 1 of 2.
  const completed = tasks.filter((task) => task.status === "success").length;
  const progress = { completed, count };
  if (status === "failed") {
    return count === 0
      ? openCodeText("taskListFailed")
      : openCodeText("taskListFailedProgress", progress);
  }
  if (status === "running") {
    // Names the first running task; readTodoStatus yields one just for an active list.
    const task = tasks.find((other) => other.status === "running")?.label;
    return task
      ? openCodeText("workingOnTask", { task, ...progress })
      : openCodeText("workingThroughTasks", progress);
  }
  // Has to come before the comparison below, where an empty list would pass as completed with 0
  // equal to 0.
  if (count === 0) return openCodeText("taskListUpdated");
  return completed === count
    ? openCodeText("completedTasks", { count })
    : openCodeText("taskListUpdatedProgress", progress);
}
