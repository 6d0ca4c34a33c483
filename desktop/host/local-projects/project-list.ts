/** Lists the registered projects, and keeps their records in step with their folders. */
import path from "node:path";
import { assertFolderIsThere } from "@orvanta/shared/project-package/folder";
import { adoptPackageIdIfPossible } from "./current-project.ts";
import { listProjectFiles, type ListedFile } from "./files/listing.ts";
import { describeProblem } from "./read-project.ts";
import { readRegisteredProjectPackageMetadata } from "./registered-package.ts";
import {
  compareLocalProjectsByUpdatedAt,
  readRegistry,
  storeRefreshedProjects,
  withPackageMetadata,
  type RefreshedProject,
} from "./registry/index.ts";
import { state } from "./state.ts";
import type { LocalProjectSummary } from "./types.ts";

/** Enough to keep busy while one waits for the disk; the files of all at once would fill the memory. */
const PROJECTS_AT_ONCE = 8;

/**
 * All projects. One of the user's whose folder is gone, or holds no valid package now, says so; for those of the
 * catalog, the catalog does.
 */
export async function listLocalProjects(): Promise<LocalProjectSummary[]> {
  const registered = [...(await readRegistry()).projects.values()].filter(
    (project) => !isLegacyWorkspaceWorkflowProjectPath(project.folderPath),
  );
  const refreshed: RefreshedProject[] = [];
  const remaining = registered.values();
  const refreshRemaining = async () => {
    for (const project of remaining) refreshed.push(await refreshProject(project));
  };
  await Promise.all(Array.from({ length: PROJECTS_AT_ONCE }, refreshRemaining));
  await storeRefreshedProjects(refreshed);
  return refreshed
    .map(({ current }) => current)
    .filter(({ origin, problem }) => origin === "user" || !problem)
    .sort(compareLocalProjectsByUpdatedAt);
}

/** What projects were called that are not on record any more, by their ids: their runs still are. */
export async function readFormerProjectNames(): Promise<Map<string, string>> {
  const names = new Map<string, string>();
  for (const { workflowId, name } of state.builtinProjects.values()) {
    if (workflowId && name) names.set(workflowId, name);
  }
  const { projects, removedProjects } = await readRegistry();
  for (const { id, name } of removedProjects) names.set(id, name);
  for (const id of projects.keys()) names.delete(id);
  return names;
}

/** Every project as it is on record; no folder is looked at. */
export async function listRegisteredLocalProjects(): Promise<LocalProjectSummary[]> {
  return [...(await readRegistry()).projects.values()].sort(compareLocalProjectsByUpdatedAt);
}

/** What can't be read now is told as it is on record. */
async function refreshProject(project: LocalProjectSummary): Promise<RefreshedProject> {
  try {
    const registered = await adoptPackageIdIfPossible(project);
    await assertFolderIsThere(registered.folderPath);
    const files = await listProjectFiles(registered.folderPath);
    const metadata = await readRegisteredProjectPackageMetadata(registered, files);
    const updatedAt = readLatestEditableFileUpdatedAt(files, registered.updatedAt);
    return { registered, current: { ...withPackageMetadata(registered, metadata), updatedAt } };
  } catch (error) {
    if (isUnreadable(error)) return { registered: project, current: project };
    return { registered: project, current: { ...project, problem: describeProblem(error) } };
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
