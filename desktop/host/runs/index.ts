/** Runs the workflows of local projects, and keeps what becomes of them. */
export { removeDeletedMemory } from "./deleted-memory.ts";
export { createRunHandlers } from "./handlers.ts";
export { restoreLeftRuns } from "./left-runs.ts";
export type { LiveLocalRun } from "./live-run.ts";
export { LiveRuns, type HandedOverRuns } from "./live-runs.ts";
export { runLocalProject } from "./run-requests.ts";
export type * from "./types.ts";
