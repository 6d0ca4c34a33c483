/** Changes the files of a registered project. */
import { replaceProjectFiles } from "@orvanta/shared/project-files";
import {
  readPackageMetadataFromFiles,
  type ProjectPackageMetadata,
} from "@orvanta/shared/project-package";
import { normalizeWorkflowFilePaths } from "@orvanta/shared/project-paths";
import type { WorkflowSourceFile } from "@orvanta/shared/source-files";
import { changeProject } from "./current-project.ts";
import { listProjectFiles } from "./files/listing.ts";
import { readLocalProjectFileSnapshot } from "./files/snapshot.ts";
import { writeTextFiles } from "./files/write.ts";
import { replacementsOnRecord } from "./replacements.ts";
import {
  assertLocalProjectCapability,
  updateProjectRecord,
  withPackageMetadata,
} from "./registry/index.ts";
import { inspectSources } from "./source-facts.ts";
import type { LocalProjectFilesResult, LocalProjectSummary } from "./types.ts";

/**
 * Saves the text files that the page has open, `package.json` and the entry among them. Where the changed
 * ones are named, only they are written: another program may just have changed the others.
 */
export function saveLocalProjectFiles(
  projectId: string,
  files: readonly { path: string; content: string }[],
  changedPaths?: readonly string[],
): Promise<LocalProjectFilesResult> {
  return changeProjectFiles(projectId, async ({ folderPath, packageId }) => {
    const metadata = await readPackageMetadataFromFiles(files, packageId, inspectSources);
    const changed = files.filter(({ path }) => changedPaths?.includes(path) ?? true);
    await writeTextFiles(folderPath, changed);
    return metadata;
  });
}

/** Puts a whole new set of files in the place of the old one, such as a version from the server. */
export function replaceLocalProjectFiles(
  projectId: string,
  files: readonly WorkflowSourceFile[],
): Promise<LocalProjectFilesResult> {
  return changeProjectFiles(projectId, async ({ folderPath, packageId }) => {
    const normalized = normalizeWorkflowFilePaths(files);
    const metadata = await readPackageMetadataFromFiles(normalized, packageId, inspectSources);
    await replaceProjectFiles(folderPath, normalized, replacementsOnRecord);
    return metadata;
  });
}

/** `write` answers what the written package tells. */
function changeProjectFiles(
  projectId: string,
  write: (project: LocalProjectSummary) => Promise<ProjectPackageMetadata>,
): Promise<LocalProjectFilesResult> {
  return changeProject(projectId, async (project) => {
    assertLocalProjectCapability(project, "editSource");
    const metadata = await write(project);
    const saved = await updateProjectRecord(project, (record) => ({
      ...withPackageMetadata(record, metadata),
      dirty: false,
      updatedAt: new Date().toISOString(),
    }));
    const files = await listProjectFiles(project.folderPath);
    return { project: saved, ...(await readLocalProjectFileSnapshot(files)) };
  });
}
