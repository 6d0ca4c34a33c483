/*
 * Checks a project given as a list of files and returns its metadata. The type in `package.json`
 * picks the way: a board needs its entry page and has its manifest parsed if there is one, while
 * any other project needs `index.ts` and has its runtime sources inspected. Both ways end in
 * `validatePackageJson`, but only the second hands it source facts.
 */
import {
  createKanbanArtifactEntryPath,
  KANBAN_MANIFEST_FILE,
  parseKanbanManifestText,
  readKanbanArtifactConfig,
  readPackageProjectType,
} from "@orvanta/shared/kanban-project";
import { isWorkflowRuntimeSourcePath, normalizeSlash } from "@orvanta/shared/project-paths";
import {
  parsePackageJson,
  validatePackageJson,
  type ExpectedPackageId,
  type PackageJsonOptions,
  type ProjectPackageMetadata,
} from "./package-json.ts";
import {
  readRuntimeSourceFacts,
  type InspectProjectTypeSources,
  type RuntimeSourceFile,
} from "./runtime-sources.ts";

/** Reads a project that is not on disk yet: what the page saves, or the server sends. */
export async function readPackageMetadataFromFiles(
  files: readonly RuntimeSourceFile[],
  expectedPackageId: ExpectedPackageId,
  inspect: InspectProjectTypeSources,
  options: Pick<PackageJsonOptions, "fallbackPackageId"> = {},
): Promise<ProjectPackageMetadata> {
  // Expects a path with normalized slashes; where two files share one, the first counts.
  const find = (path: string) => files.find((file) => normalizeSlash(file.path) === path);

  const packageFile = find("package.json");
  if (!packageFile) throw new Error("Workflow package must contain package.json.");
  const packageJson = parsePackageJson(packageFile.content);

  if (readPackageProjectType(packageJson) === "kanban") {
    const entryPath = createKanbanArtifactEntryPath(readKanbanArtifactConfig(packageJson));
    if (!find(entryPath)) throw new Error(`Kanban package must contain ${entryPath}.`);
    const manifest = find(KANBAN_MANIFEST_FILE);
    // The result is not used: the call is there for the error that it may throw.
    if (manifest) parseKanbanManifestText(manifest.content);
    return validatePackageJson(packageJson, expectedPackageId, options);
  }

  // Comes before the inspection, so that a project without its entry file is refused without that
  // work.
  if (!find("index.ts")) throw new Error("Workflow package must contain index.ts.");
  const sources = files.filter((file) => isWorkflowRuntimeSourcePath(file.path));
  return validatePackageJson(packageJson, expectedPackageId, {
    ...options,
    sourceFacts: await readRuntimeSourceFacts(sources, inspect),
  });
}
