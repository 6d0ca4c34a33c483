/** Projects as folders on disk. Nothing here writes but `linkOwnPackages`. */
import { readFile } from "node:fs/promises";
import path from "node:path";
import { OrvantaLocalizedError } from "@orvanta/shared/i18n";
import { isRecord, tryParseJson } from "@orvanta/shared/json";
import {
  createKanbanArtifactEntryPath,
  KANBAN_MANIFEST_FILE,
  parseKanbanManifestText,
  readKanbanArtifactConfig,
  readPackageProjectType,
} from "@orvanta/shared/kanban-project";
import {
  containsWorkflowExecutorDeclaration,
  listRequiredPackageDependencyNames,
  packageNamePathParts,
  parsePackageJson,
  validatePackageJson,
  type ExpectedPackageId,
  type InspectProjectTypeSources,
  type PackageJsonOptions,
  type ProjectPackageMetadata,
  type RuntimeSourceFacts,
} from "../index.ts";
import { assertPathHasNoSymbolicLinks, lstatIfPresent } from "./links.ts";
import { readRuntimeSourceFiles } from "./sources.ts";

export {
  assertExistingPathHasNoSymbolicLinks,
  assertPathHasNoSymbolicLinks,
  isInsideFolder,
  lstatIfPresent,
} from "./links.ts";
export { linkOwnPackages } from "./own-packages.ts";
export { readRuntimeSourceFiles } from "./sources.ts";

export interface PackageFolderOptions extends Omit<PackageJsonOptions, "sourceFacts"> {
  /** Asked for projects with an executor only. The facts hold until one of the sources changes. */
  readSourceFacts(folder: string): Promise<RuntimeSourceFacts>;
}

export async function readPackageMetadata(
  folder: string,
  expectedPackageId: ExpectedPackageId,
  { readSourceFacts, ...options }: PackageFolderOptions,
): Promise<ProjectPackageMetadata> {
  if (!(await lstatIfPresent(path.join(folder, "package.json")))) {
    await assertFolderIsThere(folder);
    throw new Error("Workflow package must contain package.json.");
  }
  const packageJson = await readPackageJson(folder);

  const projectType = options.trustedProjectType ?? readPackageProjectType(packageJson);
  if (projectType === "kanban") {
    await assertKanbanProjectFiles(folder, packageJson);
    return validatePackageJson(packageJson, expectedPackageId, options);
  }
  if (!(await lstatIfPresent(path.join(folder, "index.ts")))) {
    throw new Error("Workflow package must contain index.ts.");
  }
  const sourceFacts = await readSourceFacts(folder);
  return validatePackageJson(packageJson, expectedPackageId, { ...options, sourceFacts });
}

/** The folder of a project, or one that was opened for its files alone. */
export async function assertFolderIsThere(folder: string): Promise<void> {
  if (!(await lstatIfPresent(folder))) {
    throw new OrvantaLocalizedError(
      `The folder ${folder} is missing. Put it back, or open it where it is now.`,
      { namespace: "desktop", key: "localFolderMissing", values: { folder } },
    );
  }
}

/** A board needs its entry page, and a `kanban.json` that can be read where it has one. */
export async function assertKanbanProjectFiles(
  folder: string,
  packageJson: unknown,
): Promise<void> {
  const entryPath = createKanbanArtifactEntryPath(readKanbanArtifactConfig(packageJson));
  const entry = await lstatIfPresent(path.join(folder, entryPath));
  if (!entry?.isFile()) {
    throw new Error(`Kanban package must contain a regular ${entryPath} file.`);
  }
  await assertPathHasNoSymbolicLinks(folder, entryPath);

  const manifestFile = path.join(folder, KANBAN_MANIFEST_FILE);
  const manifest = await lstatIfPresent(manifestFile);
  if (!manifest) return;
  if (!manifest.isFile()) throw new Error("kanban.json must be a regular file.");
  parseKanbanManifestText(await readFile(manifestFile, "utf8"));
}

export async function readRequiredPackageDependencyNames(folder: string): Promise<string[]> {
  return listRequiredPackageDependencyNames(await readPackageJson(folder));
}

/** Whether a project finds a package: in its own folder or, as in a workspace of npm, in one above. */
export async function isPackageAvailableFromProject(
  folder: string,
  packageName: string,
): Promise<boolean> {
  const parts = packageNamePathParts(packageName);
  if (!parts) return false;
  const file = path.join(folder, "node_modules", ...parts, "package.json");
  // What the user may not read is there for no run either.
  if (await lstatIfPresent(file).catch(() => undefined)) return true;
  const above = path.dirname(folder);
  return above !== folder && isPackageAvailableFromProject(above, packageName);
}

/** Whether a folder that a user opens says that it is a project, be it a valid one or not. */
export async function directoryClaimsWorkflowProject(
  folder: string,
  inspect: InspectProjectTypeSources,
): Promise<boolean> {
  const packageText = await readTextIfReadable(path.join(folder, "package.json"));
  const packageJson = tryParseJson(packageText);
  const hasSection = isRecord(packageJson)
    ? Object.hasOwn(packageJson, "orvanta")
    : /["']orvanta["']\s*:/.test(packageText);
  if (hasSection) return true;

  const index = {
    path: "index.ts",
    content: await readTextIfReadable(path.join(folder, "index.ts")),
  };
  if (await containsWorkflowExecutorDeclaration(index, inspect)) return true;

  // Older projects have no section of their own, but an id, and their executor may stand in any source.
  if (!isRecord(packageJson) || !Object.hasOwn(packageJson, "id")) return false;
  for (const source of await readRuntimeSourceFiles(folder)) {
    if (await containsWorkflowExecutorDeclaration(source, inspect)) return true;
  }
  return false;
}

async function readPackageJson(folder: string): Promise<unknown> {
  return parsePackageJson(await readFile(path.join(folder, "package.json"), "utf8"));
}

async function readTextIfReadable(file: string): Promise<string> {
  return readFile(file, "utf8").catch(() => ""); // What cannot be read claims nothing.
}
