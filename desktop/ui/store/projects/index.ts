/** The lists of projects and folders, what is open of them, and what changes which there are. */
export { showFailure } from "./answers.ts";
export { followBuiltinProject } from "./builtin-project.ts";
export { deleteProject, updateProjectInfo } from "./change-project.ts";
export { cloneProject, createWorkflow, type ProjectCloneRequest } from "./create-project.ts";
export {
  localizeServerProject,
  type LocalizedProject,
  type ProjectLocalization,
} from "./localize-project.ts";
export {
  cancelOpening,
  loadOpenProject,
  removeWorkspaceFolder,
  selectWorkflow,
  selectWorkspaceFolder,
} from "./opening.ts";
export { beginProjectAction, readOpenProjectKey } from "../record/project-action.ts";
export { importLocalFolder, loadWorkflows } from "./project-list.ts";
export { createServerApplication, type NewProjectOutcome } from "./server-application.ts";
