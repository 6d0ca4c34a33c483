/** Lists the registered projects, and keeps their records in step with their folders. */
import path from "node:path";
import { adoptPackageIdIfPossible } from "./current-project.ts";
import { listProjectFiles, type ListedFile } from "./files/listing.ts";
import { readRegisteredProjectPackageMetadata } from "./package-metadata.ts";
import {
  compareLocalProjectsByUpdatedAt,
  readRegistry,
  storeRefreshedProjects,
  withPackageMetadata,
  type RefreshedProject,
} from "./registry/index.ts";
import type { LocalProjectSummary } from "./types.ts";

/** Enough to keep busy while one waits for the disk; the files of all at once would fill the memory. */
const PROJECTS_AT_ONCE = 8;

/**
 * The projects whose folders hold a valid package. The others stay registered, so that a project
 * comes back with its folder.
 */
export async function listLocalProjects(): Promise<LocalProjectSummary[]> {
  const registered = [...(await readRegistry()).projects.values()].filter(
    (project) => !isLegacyWorkspaceWorkflowProjectPath(project.folderPath),
  );
  const refreshed: RefreshedProject[] = [];
  const remaining = registered.values();
  const refreshRemaining = async () => {
    for (const project of remaining) refreshed.push(...(await refreshProject(project)));
  };
  await Promise.all(Array.from({ length: PROJECTS_AT_ONCE }, refreshRemaining));
  await storeRefreshedProjects(refreshed);
  return refreshed.map(({ current }) => current).sort(compareLocalProjectsByUpdatedAt);
}

/** Every project as it is on record; no folder is looked at. */
export async function listRegisteredLocalProjects(): Promise<LocalProjectSummary[]> {
  return [...(await readRegistry()).projects.values()].sort(compareLocalProjectsByUpdatedAt);
}

/** Nothing for a folder that holds no valid project now. One that can't be read now is told as it is on record. */
async function refreshProject(project: LocalProjectSummary): Promise<RefreshedProject[]> {
  try {
    const registered = await adoptPackageIdIfPossible(project);
    const files = await listProjectFiles(registered.folderPath);
    const metadata = await readRegisteredProjectPackageMetadata(registered, files);
    const updatedAt = readLatestEditableFileUpdatedAt(files, registered.updatedAt);
    return [{ registered, current: { ...withPackageMetadata(registered, metadata), updatedAt } }];
  } catch (error) {
    if (isUnreadable(error)) return [{ registered: project, current: project }];
    console.warn(`[local-projects] skipped registered project "${project.id}":`, error);
    return [];
  }
}

/** Whether the system has refused to read what is there, for example for want of file handles. */
function isUnreadable(error: unknown): boolean {
  const { errno, code } = error as NodeJS.ErrnoException;
  return errno !== undefined && !["ENOENT", "ENOTDIR"].includes(code!);
}

/** The latest edit of a text file, or the given time where that is later. Only later files are read. */
function readLatestEditableFileUpdatedAt(files: readonly ListedFile[], updatedAt: string): string {
  const known = Date.parse(updatedAt);
  const latest = files
    .filter((file) => Math.trunc(file.modifiedAt) > known) // The text holds whole milliseconds.
    .sort((a, b) => b.modifiedAt - a.modifiedAt)
    .find((file) => file.content?.preview === "text");
  return new Date((latest?.modifiedAt ?? known) || Date.now()).toISOString();
}

/** Projects of the older repository layout are never listed. */
function isLegacyWorkspaceWorkflowProjectPath(folderPath: string): boolean {
  const segments = path.normalize(folderPath).split(path.sep);
  return segments.length >= 3 && segments.at(-2) === "workflow" && segments.at(-3) === "workspace";
}
