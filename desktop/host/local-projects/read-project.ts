/** Reads one registered project. */
import { createWorkflowUploadPlan } from "@orvanta/shared/project-upload";
import { findCurrentProject } from "./current-project.ts";
import { listProjectFiles } from "./files/listing.ts";
import { readLocalProjectFileSnapshot } from "./files/snapshot.ts";
import { readRegisteredProjectPackageMetadata } from "./package-metadata.ts";
import {
  assertLocalProjectCapability,
  readRegistry,
  resolveLocalProject,
  storeRefreshedProjects,
  withPackageMetadata,
} from "./registry/index.ts";
import type {
  LocalProjectFilesResult,
  LocalProjectSummary,
  LocalProjectUploadSummary,
} from "./types.ts";

/** The project as its files describe it now. */
export async function readLocalProjectSummary(projectId: string): Promise<LocalProjectSummary> {
  const registered = await findCurrentProject(projectId);
  return withPackageMetadata(registered, await readRegisteredProjectPackageMetadata(registered));
}

/** The project with its files. Its record in the registry is brought up to date on the way. */
export async function readLocalProjectFiles(projectId: string): Promise<LocalProjectFilesResult> {
  const registered = await findCurrentProject(projectId);
  const files = await listProjectFiles(registered.folderPath);
  const metadata = await readRegisteredProjectPackageMetadata(registered, files);
  const project = withPackageMetadata(registered, metadata);
  await storeRefreshedProjects([{ registered, current: project }]);
  return { project, ...(await readLocalProjectFileSnapshot(files)) };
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
