/** What the system reads from a project's `package.json` and sources. Folders are read through `project-package/folder`. */
export { listRequiredPackageDependencyNames, packageNamePathParts } from "./dependencies.ts";
export { readPackageMetadataFromFiles } from "./files.ts";
export {
  assertPackageJsonRecord,
  parsePackageJson,
  validatePackageJson,
  type ExpectedPackageId,
  type PackageJsonOptions,
  type ProjectPackageMetadata,
} from "./package-json.ts";
export {
  containsWorkflowExecutorDeclaration,
  readRuntimeSourceFacts,
  type InspectProjectTypeSources,
  type RuntimeSourceFacts,
  type RuntimeSourceFile,
} from "./runtime-sources.ts";
