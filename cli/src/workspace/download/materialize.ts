/*
 * Turns a group from the server into project folders beside each other. The group is checked
 * first, then each delivered project is matched by id with the folders already in the target's
 * parent or given a free path, and only then are the missing ones written. The map of siblings is
 * read once and serves both lookups. Nothing on disk changes before writeProjects, so a refusal up
 * to there needs no clearing up.
 */
import { mkdir } from "node:fs/promises";
import path from "node:path";
import { moveStagedFiles, writeWorkflowFilesToFolder } from "@orvanta/shared/project-files";
import type { ProjectGroupRole } from "@orvanta/shared/project-groups";
import { lstatIfPresent } from "@orvanta/shared/project-package/folder";
import { createPortableLocalPathKey } from "@orvanta/shared/project-paths";
import { createCliError } from "../../cli-error.ts";
import { readRequiredPackageString } from "../package-context.ts";
import { downloadJournal } from "./journal.ts";
import {
  assertDownloadedProjectRole,
  createProjectDirectoryName,
  findSiblingProjectsById,
} from "./local-projects.ts";
import {
  checkProjectGroupDownload,
  type DownloadedProject,
  type ProjectGroupDownload,
} from "./plan.ts";

export interface MaterializedProject {
  /**
   * Absent for the root, and for a dependency that was found here without being delivered.
   */
  sourceId?: string;
  projectId: string;
  projectName: string;
  role: ProjectGroupRole;
  /** The absolute folder. */
  path: string;
  /** Whether the project was there before. It is left as it is then, whatever its version. */
  alreadyAvailable: boolean;
}

/**
 * Writes the projects of a group that are not here yet: the board into its folder, the others beside
 * it. Either all of them appear or none does.
 */
export async function materializeProjectGroupDownload(
  download: ProjectGroupDownload,
  rootTargetDir: string,
): Promise<MaterializedProject[]> {
  const { members, includedLocks } = await checkProjectGroupDownload(download);
  const rootDir = path.resolve(rootTargetDir);
  // The search covers the parent of the target, so a board that lies there under another name is
  // found and used instead of the target.
  const siblings = await findSiblingProjectsById(path.dirname(rootDir));

  const delivered = await locateProjects(members, rootDir, siblings);
  const deliveredIds = new Set(delivered.map(({ projectId }) => projectId));
  const includedIds = new Set(includedLocks.map(({ projectId }) => projectId));
  // With a lock for the tea project and only the board delivered, the tea project's id is what
  // remains to be looked for.
  const others = await findPresentProjects(includedIds.difference(deliveredIds), siblings);

  const missing = delivered.filter(({ alreadyAvailable }) => !alreadyAvailable);
  // When all are present, not even the parent folder or a record is made.
  if (missing.length > 0) await writeProjects(missing, members, path.dirname(rootDir));
  return [...delivered, ...others].sort(compareProjects);
}

/** The root comes first. */
function compareProjects(
  a: Pick<MaterializedProject, "role" | "projectId">,
  b: Pick<MaterializedProject, "role" | "projectId">,
): number {
  if (a.role !== b.role) return a.role === "root" ? -1 : 1;
  return a.projectId.localeCompare(b.projectId);
}

/** Finds each project where it lies, else a free folder for it. */
async function locateProjects(
  projects: readonly DownloadedProject[],
  rootDir: string,
  siblings: ReadonlyMap<string, string>,
): Promise<MaterializedProject[]> {
  const takenKeys = new Set<string>();
  const located: MaterializedProject[] = [];
  // The root goes first and claims its folder, so a dependency whose name leads to the same place
  // is the one refused.
  for (const project of projects.toSorted(compareProjects)) {
    const { sourceId, projectId, projectName, role } = project;
    const presentFolder = siblings.get(projectId);
    // A folder with the right id but the wrong project type stops the download; it is not
    // overwritten.
    if (presentFolder) await assertDownloadedProjectRole(presentFolder, projectId, role);
    located.push({
      ...(sourceId !== undefined && { sourceId }),
      projectId,
      projectName,
      role,
      path: presentFolder ?? (await takeFolder(project, rootDir, takenKeys)),
      alreadyAvailable: presentFolder !== undefined,
    });
  }
  return located;
}

async function takeFolder(
  { projectId, projectName, role }: DownloadedProject,
  rootDir: string,
  takenKeys: Set<string>,
): Promise<string> {
  const directoryName = createProjectDirectoryName(projectName, projectId);
  const folder = role === "root" ? rootDir : path.join(path.dirname(rootDir), directoryName);
  const values = { projectName: JSON.stringify(projectName), path: JSON.stringify(folder) };
  // Projects present by id never get here, so whatever lies at this path is something else and
  // must not be touched.
  if (await lstatIfPresent(folder)) {
    throw createCliError("projectGroupDownloadDirectoryProjectMismatch", values);
  }
  // The disk can't show a clash between two folders that are both still to be made. The key does,
  // and treats "board" and "BOARD" as one.
  const key = createPortableLocalPathKey(folder);
  if (takenKeys.has(key)) throw createCliError("projectGroupDownloadDirectoryCollision", values);
  takenKeys.add(key);
  return folder;
}

/** Projects that the server did not deliver may be here all the same. */
async function findPresentProjects(
  projectIds: ReadonlySet<string>,
  siblings: ReadonlyMap<string, string>,
): Promise<MaterializedProject[]> {
  const present: MaterializedProject[] = [];
  for (const projectId of projectIds) {
    const folder = siblings.get(projectId);
    // It is left out of the result, and so stays among the skipped dependencies that the command
    // reports.
    if (!folder) continue;
    const role = "dependency";
    const packageJson = await assertDownloadedProjectRole(folder, projectId, role);
    // The server sent no project to take the name from, so the local package.json supplies it.
    const projectName = readRequiredPackageString(packageJson, "name");
    present.push({ projectId, projectName, role, path: folder, alreadyAvailable: true });
  }
  return present;
}

async function writeProjects(
  places: readonly MaterializedProject[],
  projects: readonly DownloadedProject[],
  parentDir: string,
): Promise<void> {
  await mkdir(parentDir, { recursive: true });
  await moveStagedFiles(parentDir, downloadJournal, async (next) => {
    // Every project is written and inspected before the list of moves is returned. If one throws,
    // none has reached its place.
    for (const { projectId, role } of places) {
      const { files } = projects.find((project) => project.projectId === projectId)!;
      // Ids name the staged folders because they are unique within the group; the final name comes
      // with the move.
      const folder = path.join(next, projectId);
      await writeWorkflowFilesToFolder(folder, files);
      // The type can only be read from files on disk, so this is the first moment to check it.
      await assertDownloadedProjectRole(folder, projectId, role);
    }
    return places.map((place) => ({ from: path.join(next, place.projectId), to: place.path }));
  });
}
