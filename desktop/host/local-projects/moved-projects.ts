/** Recognises a project whose folder was moved, renamed or copied, and lets its data come along. */
import { existsSync, mkdirSync } from "node:fs";
import path from "node:path";
import type { ProjectPackageMetadata } from "@orvanta/shared/project-package";
import { renamePath } from "@orvanta/shared/rename";
import { findByFolder, resolveCanonicalWorkspaceDirectory } from "./canonical-directory.ts";
import { readPackageId } from "./files/package-json.ts";
import {
  isBuiltinWorkflowId,
  readRegistry,
  resolveLocalProjectDataPaths,
  type LocalProjectRegistry,
  type RemovedProject,
} from "./registry/index.ts";
import { getStoredProjects, getUserDataDirectory } from "./state.ts";
import type { LocalProjectSummary } from "./types.ts";

type KnownProject = Pick<LocalProjectSummary, "dataNamespace"> & RemovedProject;

/** The project that a folder holds, as it is or was on record: there, or where the folder was before. */
export async function findKnownProject(
  { projects, removedProjects }: LocalProjectRegistry,
  folder: string,
  { packageId, name }: Pick<ProjectPackageMetadata, "packageId" | "name">,
): Promise<KnownProject | undefined> {
  // Another project may have been in the folder before.
  const registered =
    (packageId === null ? undefined : projects.get(packageId)) ??
    (await findByFolder(projects.values(), folder));
  if (registered) return registered;
  if (packageId !== null) {
    const removed = removedProjects.find(({ id }) => id === packageId);
    // As long as its folder is there, the data belongs to that one.
    return removed && !existsSync(removed.folderPath) ? removed : undefined;
  }
  const removed = await findByFolder(removedProjects, folder);
  if (removed) return removed;
  // Without an id, its name tells. Where two have it, nobody knows which of them this is.
  const lost = [...projects.values(), ...removedProjects].filter(
    (project) =>
      project.packageId === null && project.name === name && !existsSync(project.folderPath),
  );
  return lost.length === 1 ? lost[0] : undefined;
}

/** The project of which a folder holds a copy, whatever it held before, unless that one is gone. */
export async function findOriginal(directory: string): Promise<LocalProjectSummary | undefined> {
  const folder = await resolveCanonicalWorkspaceDirectory(directory);
  const packageId = readPackageId(folder);
  const { projects } = await readRegistry();
  const original = packageId === undefined ? undefined : projects.get(packageId);
  if (!original || !existsSync(original.folderPath)) return undefined;
  return (await findByFolder([original], folder)) ? undefined : original;
}

/** Whether a folder that is not on record as one of the catalog's holds a project of it. */
export function isCopyOfBuiltinProject(folder: string): boolean {
  const packageId = readPackageId(folder);
  return packageId !== undefined && isBuiltinWorkflowId(packageId);
}

/**
 * What the runs of a project have stored lies under the path of its folder. Whoever is interrupted calls it
 * again: what has moved already stays.
 */
export async function moveProjectData(project: KnownProject, folder: string): Promise<void> {
  const { id, packageId, folderPath, dataNamespace } = project;
  if (folderPath === folder || dataNamespace !== undefined) return;
  // A run that goes on would store in the old place.
  getStoredProjects().assertIdle(id);
  const userData = getUserDataDirectory();
  const previous = resolveLocalProjectDataPaths(userData, folderPath);
  const next = resolveLocalProjectDataPaths(userData, folder);
  const stores = [
    [previous.kvStoreDir, next.kvStoreDir],
    [previous.persistentValueStoreDir, next.persistentValueStoreDir],
  ] as const;
  if (!stores.flat().some((store) => existsSync(store))) return;

  const names = [[previous.persistentValueWorkflowName, next.persistentValueWorkflowName]];
  // Runs call a project without an id by its folder.
  if (packageId === null) names.push([path.basename(folderPath), path.basename(folder)]);
  const { renameLocalKVWorkflow } = await import("orvanta/stores");
  for (const [from, rootDir] of stores) {
    await moveStore(from, rootDir);
    if (!existsSync(rootDir)) continue;
    for (const [workflowName, nextWorkflowName] of names) {
      await renameLocalKVWorkflow({
        rootDir,
        workflowName: workflowName!,
        nextWorkflowName: nextWorkflowName!,
      });
    }
  }
}

/** What another project has left in the place is kept beside it. */
async function moveStore(from: string, to: string): Promise<void> {
  if (!existsSync(from)) return;
  if (existsSync(to)) await renamePath(to, `${to}.${Date.now()}`);
  mkdirSync(path.dirname(to), { recursive: true });
  await renamePath(from, to);
}
