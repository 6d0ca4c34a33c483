/** How projects on this machine and those on an Orvanta Server become each other. */
export {
  completeLocalProjectServerBinding,
  rebindLocalProjectId,
  stageLocalProjectServerBinding,
} from "./binding.ts";
export { createProjectGroupLocalizedError } from "./group-errors.ts";
export { rewriteKanbanProjectGroupDependencies } from "./group-root.ts";
export { SERVER_PROJECT_HANDLERS } from "./handlers.ts";
export { materializeServerProjectGroup } from "./materialize-group.ts";
export { materializeServerProject } from "./materialize-project.ts";
