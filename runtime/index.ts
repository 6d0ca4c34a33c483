import { runExecutorCli } from "./runner/command-line/index.ts";

export { readKanbanArtifactConfig } from "@orvanta/shared/kanban-project";
export {
  createWorkflowProjectDependencyLocks,
  isProjectGroupHostDataPath,
  parseWorkflowProjectDependencyLocks,
} from "@orvanta/shared/project-dependency-locks";
export * from "@orvanta/shared/project-types";
export * from "./base/environment/index.ts";
export * from "./base/errors/index.ts";
export * from "./core/index.ts";
export * from "./inspection/index.ts";
export * from "./runner/index.ts";
export * from "./runner/command-line/index.ts";
export * from "./runner/structure/index.ts";
export * from "./stores/index.ts";
export * from "./stores/models/index.ts";
export * from "./stores/persistent-values/index.ts";
export * from "./stores/token-usage/index.ts";

// `node <this file> <workflow>` runs a workflow of the workspace.
if (import.meta.main) void runExecutorCli();
