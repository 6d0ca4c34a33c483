/** Changes the files of a registered project. */
import { isEnvironmentPath, replaceProjectFiles } from "@orvanta/shared/project-files";
import {
  readPackageMetadataFromFiles,
  type ProjectPackageMetadata,
  type RuntimeSourceFile,
} from "@orvanta/shared/project-package";
import { assertFolderIsThere } from "@orvanta/shared/project-package/folder";
import { normalizeWorkflowFilePaths } from "@orvanta/shared/project-paths";
import type { WorkflowSourceFile } from "@orvanta/shared/source-files";
import { changeProject, takeCurrentProject } from "./current-project.ts";
import { listProjectFiles, relistWrittenFiles, type ListedFile } from "./files/listing.ts";
import { readLocalProjectFileSnapshot } from "./files/snapshot.ts";
import { readPackageId } from "./files/package-json.ts";
import { writeTextFiles } from "./files/write.ts";
import { findGainedPackageId, readRegisteredProjectPackageMetadata } from "./registered-package.ts";
import { replacementsOnRecord } from "./replacements.ts";
import {
  assertLocalProjectCapability,
  updateProjectRecord,
  withPackageMetadata,
} from "./registry/index.ts";
import { inspectSources, readSources } from "./source-facts.ts";
import type {
  EditedTextFile,
  LocalProjectFilesResult,
  LocalProjectReplacement,
  LocalProjectSummary,
  PageFiles,
} from "./types.ts";

/**
 * Saves text files of a project, `package.json` and the entry among them. Whoever names the changed ones
 * need not send all: only those are written, and the others count as they lie in the folder, where another
 * program may just have changed them.
 */
export function saveLocalProjectFiles(
  projectId: string,
  files: readonly EditedTextFile[],
  changedPaths?: readonly string[],
  pageFiles?: PageFiles,
): Promise<LocalProjectFilesResult> {
  const write = async (project: LocalProjectSummary) => {
    const { folderPath, packageId } = project;
    const listed = changedPaths && (await listProjectFiles(folderPath));
    const all = [...files, ...(listed ? await readOtherFiles(listed, files) : [])];
    // A package without an id may be given one. The next look at the project finds it, and goes on under it.
    const expectedId =
      packageId === null ? undefined : ((await findGainedPackageId(project)) ?? packageId);
    // One that has lost its id goes on under it. One that still has it must not lose it here.
    const fallbackPackageId = readPackageId(folderPath) === undefined ? packageId : undefined;
    const metadata = await readPackageMetadataFromFiles(all, expectedId, inspectSources, {
      fallbackPackageId,
    }).catch((error: unknown) => assertIsInvalid(project, error));
    const changed = files.filter(({ path }) => changedPaths?.includes(path) ?? true);
    const written = await writeTextFiles(folderPath, changed);
    return {
      metadata: metadata && { ...metadata, packageId },
      listed: listed && relistWrittenFiles(listed, written),
    };
  };
  return changeProjectFiles(projectId, write, pageFiles);
}

/**
 * What lies in the folder may be no valid project already, such as after a merge with conflicts. That can only be
 * mended file by file, so it is no reason to refuse one.
 */
async function assertIsInvalid(project: LocalProjectSummary, reason: unknown): Promise<undefined> {
  const isValid = await readRegisteredProjectPackageMetadata(project).then(
    () => true,
    () => false,
  );
  if (isValid) throw reason;
}

/** What else tells of the package: its sources, and that there are pages, of which a board's may be large. */
async function readOtherFiles(
  listed: readonly ListedFile[],
  files: readonly RuntimeSourceFile[],
): Promise<RuntimeSourceFile[]> {
  const given = new Set(normalizeWorkflowFilePaths(files).map(({ path }) => path));
  const others = listed.filter(({ path }) => !given.has(path));
  const pages = others.filter(({ path }) => /\.html?$/i.test(path));
  return [...(await readSources(others)), ...pages.map(({ path }) => ({ path, content: "" }))];
}

/** Puts a whole new set of files in the place of the old one, such as a version from the server. */
export async function replaceLocalProjectFiles(
  projectId: string,
  files: readonly WorkflowSourceFile[],
): Promise<LocalProjectReplacement> {
  await takeCurrentProject(projectId); // They bring the id that the package must have.
  let ownFiles: string[] = [];
  const result = await changeProjectFiles(projectId, async ({ folderPath, packageId }) => {
    const normalized = normalizeWorkflowFilePaths(files);
    const metadata = await readPackageMetadataFromFiles(normalized, packageId, inspectSources);
    ownFiles = await replaceProjectFiles(folderPath, normalized, replacementsOnRecord);
    return { metadata };
  });
  // Everybody has an environment of their own.
  return { ...result, keptFiles: ownFiles.filter((file) => !isEnvironmentPath(file)) };
}

interface WrittenProject {
  /** What the package tells now, if it is a valid one. */
  metadata?: ProjectPackageMetadata;
  /** All its files, where they are known already. */
  listed?: ListedFile[];
}

function changeProjectFiles(
  projectId: string,
  write: (project: LocalProjectSummary) => Promise<WrittenProject>,
  pageFiles?: PageFiles,
): Promise<LocalProjectFilesResult> {
  return changeProject(projectId, async (project) => {
    assertLocalProjectCapability(project, "editSource");
    await assertFolderIsThere(project.folderPath);
    const { metadata, listed } = await write(project);
    const saved = await updateProjectRecord(project, (record) => ({
      ...(metadata ? withPackageMetadata(record, metadata) : record),
      dirty: false,
      updatedAt: new Date().toISOString(),
    }));
    const files = listed ?? (await listProjectFiles(project.folderPath));
    return { project: saved, ...(await readLocalProjectFileSnapshot(files, pageFiles)) };
  });
}
