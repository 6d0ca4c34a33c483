/** The registry of projects and folders on this machine: its file, its records, and where it lies. */
export {
  configureBuiltinProjectRegistrationTypes,
  isBuiltinWorkflowId,
  setBuiltinProjectMarks,
} from "../builtin-marks.ts";
export { followProjectId, getCurrentProjectId, isSameProject, nameProject } from "./current-ids.ts";
export {
  DATA_FOLDERS,
  getValuesFolder,
  locateProjectData,
  resolveLocalProjectDataPaths,
} from "./data-paths.ts";
export { createDevelopmentRegistryNamespace, takeOverDevelopmentRegistry } from "./development.ts";
export { configureLocalProjectRegistryNamespace, registryPath } from "./location.ts";
export {
  assertLocalProjectCapability,
  compareLocalProjectsByUpdatedAt,
  createLocalProjectCapabilities,
  normalizeAssistantLinkedProjectIds,
  withPackageMetadata,
} from "./project-record.ts";
export {
  rewriteDeveloperAssistantLinkedProjectId,
  storeRefreshedProjects,
  updateProjectRecord,
  type RefreshedProject,
} from "./project-updates.ts";
export {
  changeRegistryFile,
  readRegistry,
  readRegistryText,
  resolveLocalProject,
  updateRegistry,
  type LocalProjectRegistry,
} from "./registry-file.ts";
export {
  readRemovedProject,
  readRemovedProjects,
  type RemovedProject,
} from "./removed-projects.ts";
export { normalizeServerBindingUrl } from "./server-binding.ts";
export type { ProjectArrival, ProjectIdChange } from "./unfinished-changes.ts";
