/** The lists of projects and folders, what is open of them, and what changes which there are. */
export { createRefusal, showFailure } from "./answers.ts";
export { followBuiltinProject } from "./builtin-project.ts";
export { deleteProject, updateProjectInfo } from "./change-project.ts";
export { applyLocalProjectFilesChanged } from "./changed-files.ts";
export { cloneProject, createWorkflow, type ProjectCloneRequest } from "./create-project.ts";
export { importLocalFolder } from "./import-folder.ts";
export { loadOpenProject } from "./load-open-project.ts";
export { loadWorkflows } from "./load-workflows.ts";
export {
  localizeServerProject,
  type LocalizedProject,
  type ProjectLocalization,
} from "./localize-project.ts";
export { moveProject } from "./move-project.ts";
export {
  cancelOpening,
  removeWorkspaceFolder,
  selectWorkflow,
  selectWorkspaceFolder,
} from "./opening.ts";
export { readOpenProjectKey } from "../record/open-project.ts";
export { beginProjectAction, isSaveHeldUp } from "../record/project-action.ts";
export {
  beginServerWait,
  createServerWait,
  leaveServerWait,
  waitFor,
} from "../record/server-wait.ts";
export { refreshLocalProjects, refreshServerProjects } from "./project-lists.ts";
export { pullServerVersionToLocal } from "./pulling.ts";
export { refreshCurrentFiles } from "./refreshing.ts";
export { requestServerProject } from "./request-project.ts";
export { readServerBinding } from "./server-binding.ts";
export { readServerSide } from "./server-side.ts";
export {
  createServerApplication,
  createServerSummary,
  type NewProjectOutcome,
} from "./server-application.ts";
export { connectWorkspaceForAction, selectWorkspace, setActiveWorkspaceId } from "./workspaces.ts";
