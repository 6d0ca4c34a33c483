/** The newest runs, as the tasks that they belong to. */
export { RecentRunTasks } from "./recent-run-tasks.tsx";
export type { RecentRunTask } from "./tasks.ts";
