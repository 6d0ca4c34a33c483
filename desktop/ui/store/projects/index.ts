/** The lists of projects and folders, and the one that is open. */
export {
  deleteProject,
  importLocalFolder,
  loadStructure,
  loadWorkflows,
  readSelectedProject,
  resolveParams,
  selectWorkflow,
} from "./projects.ts";
