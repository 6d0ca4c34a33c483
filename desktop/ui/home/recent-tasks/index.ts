/** The newest runs, as the tasks that they belong to. */
export { findTaskTarget } from "./assistant-task.ts";
export { RecentRunTasks } from "./recent-run-tasks.tsx";
export type { RecentRunTask } from "./tasks.ts";
