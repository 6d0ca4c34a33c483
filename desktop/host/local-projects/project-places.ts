/** What becomes of projects and of their stored values when a folder gets another project. */
import { existsSync } from "node:fs";
import path from "node:path";
import { listKnownProjects, type KnownProject } from "./identify-folder.ts";
import {
  getValuesFolder,
  readRemovedProject,
  resolveLocalProjectDataPaths,
  type LocalProjectRegistry,
} from "./registry/index.ts";
import { getUserDataDirectory } from "./state.ts";

/** A project keeps what it has stored wherever it goes, and a new one finds nothing that another has left. */
export function chooseValuesFolder(
  registry: LocalProjectRegistry,
  folder: string,
  id: string,
  isNew: boolean,
): string {
  const known = listKnownProjects(registry);
  const project = known.find((other) => other.id === id);
  if (project) return getValuesFolder(project);
  const isTaken =
    known.some((other) => getValuesFolder(other) === folder) || (isNew && hasStoredValues(folder));
  return isTaken ? path.join(path.dirname(folder), id, path.basename(folder)) : folder;
}

function hasStoredValues(folder: string): boolean {
  const paths = resolveLocalProjectDataPaths(getUserDataDirectory(), folder);
  return existsSync(paths.kvStoreDir) || existsSync(paths.persistentValueStoreDir);
}

/**
 * Another project lies in the folder now. The one before may have moved, and goes on when its folder is opened. It
 * leaves the list when a new one was made in its place: then it had been deleted.
 */
export function displaceProject(
  registry: LocalProjectRegistry,
  { id }: KnownProject,
  hasBeenDeleted: boolean,
): void {
  const { projects, removedProjects } = registry;
  const listed = projects.get(id);
  if (listed && !hasBeenDeleted) {
    projects.set(id, { ...listed, isDisplaced: true });
    return;
  }
  projects.delete(id);
  const removed = listed ?? removedProjects.find((project) => project.id === id);
  registry.removedProjects = [
    ...removedProjects.filter((project) => project.id !== id),
    { ...readRemovedProject(removed)!, isDisplaced: true },
  ];
}
