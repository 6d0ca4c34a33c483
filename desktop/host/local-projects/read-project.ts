/** Reads one registered project. */
import { describeError } from "@orvanta/shared/errors";
import { readOrvantaI18nDescriptor } from "@orvanta/shared/i18n";
import { assertFolderIsThere } from "@orvanta/shared/project-package/folder";
import { createWorkflowUploadPlan } from "@orvanta/shared/project-upload";
import { findCurrentProject } from "./current-project.ts";
import { listProjectFiles } from "./files/listing.ts";
import { readLocalProjectFileSnapshot } from "./files/snapshot.ts";
import { assertFolderHolds } from "./identify-folder.ts";
import { readRegisteredProjectPackageMetadata } from "./registered-package.ts";
import {
  assertLocalProjectCapability,
  readRegistry,
  resolveLocalProject,
  storeRefreshedProjects,
  withPackageMetadata,
} from "./registry/index.ts";
import type {
  LocalProjectFilesResult,
  LocalProjectProblem,
  LocalProjectSummary,
  LocalProjectUploadSummary,
  PageFiles,
} from "./types.ts";

/** The project as its files describe it now. */
export async function readLocalProjectSummary(projectId: string): Promise<LocalProjectSummary> {
  const registered = await findCurrentProject(projectId);
  return withPackageMetadata(registered, await readRegisteredProjectPackageMetadata(registered));
}

/** The project with its files. Its record in the registry is brought up to date on the way. */
export async function readLocalProjectFiles(
  projectId: string,
  pageFiles?: PageFiles,
): Promise<LocalProjectFilesResult> {
  const registered = await findCurrentProject(projectId);
  const files = await listProjectFiles(registered.folderPath);
  const metadata = await readRegisteredProjectPackageMetadata(registered, files);
  const project = withPackageMetadata(registered, metadata);
  await storeRefreshedProjects([{ registered, current: project }]);
  return { project, ...(await readLocalProjectFileSnapshot(files, pageFiles)) };
}

/** For whoever shows the project: its files can be mended also while they make no valid one. */
export async function readShownProjectFiles(
  projectId: string,
  pageFiles?: PageFiles,
): Promise<LocalProjectFilesResult> {
  try {
    return await readLocalProjectFiles(projectId, pageFiles);
  } catch (error) {
    const project = await findProjectOnRecord(projectId);
    const files = await listProjectFiles(project.folderPath);
    const snapshot = await readLocalProjectFileSnapshot(files, pageFiles);
    return { project: { ...project, problem: describeProblem(error) }, ...snapshot };
  }
}

/** For whoever works in the folder of a project, be that a valid one at the moment or not. */
export function readProjectOrRecord(projectId: string): Promise<LocalProjectSummary> {
  return readLocalProjectSummary(projectId).catch(() => findProjectOnRecord(projectId));
}

async function findProjectOnRecord(projectId: string): Promise<LocalProjectSummary> {
  const project = await findCurrentProject(projectId);
  await assertFolderIsThere(project.folderPath);
  await assertFolderHolds(project, { mayBeCopy: true });
  return project;
}

export function describeProblem(error: unknown): LocalProjectProblem {
  return { message: describeError(error), orvantaI18n: readOrvantaI18nDescriptor(error) };
}

/** What an upload would send, for the question whether to publish without ignore rules. */
export async function inspectLocalProjectUpload(
  projectId: string,
): Promise<LocalProjectUploadSummary> {
  const project = resolveLocalProject(projectId, await readRegistry());
  assertLocalProjectCapability(project, "publish");
  const plan = await createWorkflowUploadPlan(project.folderPath);
  return {
    workflowIgnoreConfigured: plan.workflowIgnoreConfigured,
    fileCount: plan.files.length,
    totalBytes: plan.totalBytes,
  };
}
