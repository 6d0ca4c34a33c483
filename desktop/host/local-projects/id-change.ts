/**
 * Gives a project another id, together with everything that is kept under the one it had.
 *
 * The registry says from the first write on that the project has the new id, and that the rest has to
 * follow. Each of the steps that follow can be repeated, so a killed process loses nothing: the next
 * one goes through them again.
 */
import { existsSync } from "node:fs";
import path from "node:path";
import { updatePackageJson } from "@orvanta/shared/project-files";
import { readPackageId } from "./files/package-json.ts";
import { inProjectTurn } from "./project-turn.ts";
import { readRegisteredProjectPackageMetadata } from "./registered-package.ts";
import {
  followProjectId,
  getValuesFolder,
  locateProjectData,
  readRegistry,
  resolveLocalProject,
  rewriteDeveloperAssistantLinkedProjectId,
  updateProjectRecord,
  updateRegistry,
  withPackageMetadata,
  type LocalProjectRegistry,
  type ProjectIdChange,
} from "./registry/index.ts";
import { getStoredProjects, getUserDataDirectory, type MoveStoredProject } from "./state.ts";
import type { LocalProjectSummary } from "./types.ts";

/**
 * Fails with the project as it was, except when its runs' values can't follow: then calling it again
 * finishes the change. `edit` changes the record together with its id.
 */
export async function changeProjectId(
  projectId: string,
  nextId: string,
  edit: (record: LocalProjectSummary) => LocalProjectSummary = (record) => record,
): Promise<void> {
  await inProjectTurn(projectId, async ({ id }) => {
    const { idChanges } = await readRegistry();
    const unfinished = idChanges.find((change) => change.projectId === id);
    if (unfinished) await finishProjectIdChange(unfinished);

    const current = resolveLocalProject(id, await readRegistry());
    if (current.id === nextId) {
      await updateProjectRecord(current, edit);
      return;
    }
    const storedProjects = getStoredProjects();
    const change = await storedProjects.holdWrites(async (moveStored) => {
      storedProjects.assertIdle(current.id);
      const packageId = readPackageId(current.folderPath);
      const begun = await beginChange(current, nextId, edit);
      try {
        await moveToNewId(begun, current.folderPath, moveStored);
      } catch (error) {
        await undoChange(begun, current, packageId).catch(() => {}); // Then the next call finishes it.
        throw error;
      }
      return begun;
    });
    await moveValues(change, current);
    await endChange(change);
  });
}

/** Goes on with a change that an earlier call, or an earlier process, did not bring to its end. */
export async function finishProjectIdChange(change: ProjectIdChange): Promise<void> {
  followProjectId(change.previousId, change.projectId);
  const project = (await readRegistry()).projects.get(change.projectId);
  if (project) {
    await getStoredProjects().holdWrites((moveStored) =>
      moveToNewId(change, project.folderPath, moveStored),
    );
    await moveValues(change, project);
  }
  await endChange(change);
}

export function assertProjectIdIsFree(projectId: string, { projects }: LocalProjectRegistry): void {
  if (projects.has(projectId)) throw new Error(`Local project "${projectId}" already exists.`);
}

async function beginChange(
  project: LocalProjectSummary,
  nextId: string,
  edit: (record: LocalProjectSummary) => LocalProjectSummary,
): Promise<ProjectIdChange> {
  // A package that can't be read is refused before anything changes.
  const metadata = await readRegisteredProjectPackageMetadata(project);
  const change: ProjectIdChange = {
    previousId: project.id,
    projectId: nextId,
    // The runtime calls a project without a package id by its folder.
    previousName: project.packageId ?? path.basename(project.folderPath),
  };
  await updateRegistry((registry) => {
    assertProjectIdIsFree(nextId, registry);
    const record = withPackageMetadata(resolveLocalProject(project.id, registry), metadata);
    // Another branch may give an earlier id back.
    const formerIds = [...(record.formerIds ?? []).filter((id) => id !== nextId), project.id];
    const updatedAt = new Date().toISOString();
    replaceRecord(registry, project.id, { ...edit(record), id: nextId, formerIds, updatedAt });
    registry.idChanges.push(change);
  });
  followProjectId(project.id, nextId);
  return change;
}

async function moveToNewId(
  { previousId, previousName, projectId }: ProjectIdChange,
  folder: string,
  moveStored: MoveStoredProject,
): Promise<void> {
  const { changePackageId } = await import("orvanta/stores");
  await changePackageId({ folder, workflowName: previousName, packageId: projectId });
  await moveStored(previousId, projectId);
}

async function undoChange(
  change: ProjectIdChange,
  project: LocalProjectSummary,
  previousPackageId: string | undefined,
): Promise<void> {
  const { id, packageId, formerIds, serverBinding, pendingServerBinding, updatedAt } = project;
  // It may be the file that can't be written.
  if (readPackageId(project.folderPath) !== previousPackageId) {
    await updatePackageJson(project.folderPath, (packageJson) => ({
      ...packageJson,
      id: previousPackageId ?? "",
    }));
  }
  await updateRegistry((registry) => {
    const record = registry.projects.get(change.projectId);
    const previous = { id, packageId, formerIds, serverBinding, pendingServerBinding, updatedAt };
    if (record) replaceRecord(registry, change.projectId, { ...record, ...previous });
    removeChange(registry, change);
  });
  followProjectId(change.projectId, id);
}

/** The values that runs keep lie in a place of the project's own, but under the name of the run. */
async function moveValues(
  { previousName, projectId }: ProjectIdChange,
  project: LocalProjectSummary,
): Promise<void> {
  const { kvStoreDir } = locateProjectData(getUserDataDirectory(), project);
  if (!existsSync(kvStoreDir)) return;
  const { renameLocalKVWorkflow } = await import("orvanta/stores");
  // Without a package id, the name came from the folder that the project had at first.
  const workflowName = project.packageId ?? path.basename(getValuesFolder(project));
  for (const name of new Set([previousName, workflowName])) {
    await renameLocalKVWorkflow({
      rootDir: kvStoreDir,
      workflowName: name,
      nextWorkflowName: projectId,
    });
  }
}

async function endChange(change: ProjectIdChange): Promise<void> {
  await updateRegistry((registry) => {
    const project = registry.projects.get(change.projectId);
    if (project) registry.projects.set(project.id, { ...project, packageId: project.id });
    removeChange(registry, change);
  });
}

function replaceRecord(
  registry: LocalProjectRegistry,
  previousId: string,
  project: LocalProjectSummary,
): void {
  registry.projects.delete(previousId);
  registry.projects.set(project.id, project);
  rewriteDeveloperAssistantLinkedProjectId(registry, previousId, project.id);
}

function removeChange(registry: LocalProjectRegistry, { projectId }: ProjectIdChange): void {
  registry.idChanges = registry.idChanges.filter((change) => change.projectId !== projectId);
}
