/**
 * Brings projects onto this machine together, or not at all.
 *
 * They are written into a hidden folder beside their places. Then one write of the registry makes all
 * of them known, and says which folders have yet to be moved. So a killed process leaves either nothing
 * but that hidden folder, or moves that the next process makes.
 */
import { existsSync } from "node:fs";
import { mkdir, rm } from "node:fs/promises";
import path from "node:path";
import { createStagingPath, moveAllOrNone } from "@orvanta/shared/project-files";
import type { ProjectPackageMetadata } from "@orvanta/shared/project-package";
import { readLocalPackageMetadata } from "./package-metadata.ts";
import { addProjectRecord } from "./register-project.ts";
import {
  updateRegistry,
  type LocalProjectRegistry,
  type ProjectArrival,
  type RemovedProject,
} from "./registry/index.ts";
import type { LocalProjectServerBinding, LocalProjectSummary } from "./types.ts";

export interface NewProject {
  /** Under which it is registered. */
  id: string;
  /** Of its package: the same, or null for a project that no server knows. */
  packageId: string | null;
  /** The folder that it will have. */
  folder: string;
  /** Fills a folder, which is empty, with its files. */
  write(folder: string): Promise<void>;
  serverBinding?: LocalProjectServerBinding;
}

/** `parent` exists, and holds the folders of all of them. */
export async function addNewProjects(
  parent: string,
  projects: readonly NewProject[],
): Promise<void> {
  const staging = createStagingPath(parent);
  await updateRegistry(({ arrivals }) => void arrivals.push({ staging, moves: [] }));
  try {
    await writeProjects(staging, projects);
    const { arrival, replaced } = await registerProjects(staging, projects);
    await moveIntoPlace(arrival, replaced);
  } finally {
    await endArrival(staging);
  }
}

/** Goes on with what an earlier process did not bring to its end. */
export async function finishProjectArrival({ staging, moves }: ProjectArrival): Promise<void> {
  if (!existsSync(path.dirname(staging))) return; // The disk may be back at another start.
  try {
    await moveIntoPlace({ staging, moves: moves.filter(({ from }) => existsSync(from)) });
  } finally {
    await endArrival(staging);
  }
}

async function writeProjects(staging: string, projects: readonly NewProject[]): Promise<void> {
  await mkdir(staging);
  for (const { id, write } of projects) {
    await mkdir(path.join(staging, id));
    await write(path.join(staging, id));
  }
}

/** The records that had to make room. */
interface ReplacedRecords {
  projects: LocalProjectSummary[];
  removedProjects: RemovedProject[];
}

async function registerProjects(staging: string, projects: readonly NewProject[]) {
  const written: (NewProject & { from: string; metadata: ProjectPackageMetadata })[] = [];
  for (const project of projects) {
    const from = path.join(staging, project.id);
    const metadata = await readLocalPackageMetadata(from, project.packageId);
    written.push({ ...project, from, metadata });
  }
  return updateRegistry(async (registry) => {
    const before = { ...registry, projects: [...registry.projects.values()] };
    for (const { id, folder, metadata, serverBinding } of written) {
      assertProjectIsAbsent(id, registry);
      await addProjectRecord(registry, folder, metadata, { localProjectId: id, serverBinding });
    }
    const moves = written.map(({ id, from, folder }) => ({ projectId: id, from, to: folder }));
    const arrival = { staging, moves };
    replaceArrival(registry, staging, [arrival]);
    const replaced: ReplacedRecords = {
      projects: before.projects.filter((project) => registry.projects.get(project.id) !== project),
      removedProjects: before.removedProjects.filter(
        (project) => !registry.removedProjects.includes(project),
      ),
    };
    return { arrival, replaced };
  });
}

/** A registered project whose folder is gone may come anew. */
export function assertProjectIsAbsent(id: string, { projects }: LocalProjectRegistry): void {
  const project = projects.get(id);
  if (!project || !isProjectPresent(project)) return;
  throw new Error(`Local project "${id}" already exists.`);
}

export function isProjectPresent({ folderPath, isDisplaced }: LocalProjectSummary): boolean {
  return !isDisplaced && existsSync(path.join(folderPath, "package.json"));
}

async function moveIntoPlace(
  { staging, moves }: ProjectArrival,
  replaced: ReplacedRecords = { projects: [], removedProjects: [] },
): Promise<void> {
  try {
    moveAllOrNone(moves);
  } catch (error) {
    await updateRegistry((registry) => {
      for (const { projectId } of moves) registry.projects.delete(projectId);
      for (const project of replaced.projects) registry.projects.set(project.id, project);
      const ids = [...replaced.projects, ...replaced.removedProjects].map(({ id }) => id);
      const others = registry.removedProjects.filter(({ id }) => !ids.includes(id));
      registry.removedProjects = [...others, ...replaced.removedProjects];
      replaceArrival(registry, staging, [{ staging, moves: [] }]);
    });
    throw error;
  }
}

async function endArrival(staging: string): Promise<void> {
  try {
    await rm(staging, { recursive: true, force: true, maxRetries: 3 });
    await updateRegistry((registry) => replaceArrival(registry, staging, []));
  } catch {
    // The next start tries it again.
  }
}

function replaceArrival(
  registry: LocalProjectRegistry,
  staging: string,
  arrivals: ProjectArrival[],
): void {
  const others = registry.arrivals.filter((arrival) => arrival.staging !== staging);
  registry.arrivals = [...others, ...arrivals];
}
