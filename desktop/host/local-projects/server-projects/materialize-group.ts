/*
 * Turns a checked group into local projects. The ids are settled first, since both the folders and
 * the board's links depend on them; then projects already present are read, and the others are
 * given folders and added in one call. The choice of folders and the adding share one turn for the
 * parent folder. At the end the results are put together in the order of the group's members.
 */
import { randomUUID } from "node:crypto";
import { writeWorkflowFilesToFolder } from "@orvanta/shared/project-files";
import { createPortableLocalPathKey } from "@orvanta/shared/project-paths";
import { updateFilesPackageMetadata } from "../files/package-json.ts";
import { addNewProjects, type NewProject } from "../new-projects.ts";
import { readLocalProjectFiles } from "../read-project.ts";
import { inTurn } from "../turns.ts";
import type {
  LocalProjectFilesResult,
  ProjectGroupMaterializationResult,
  ServerProjectGroup,
  ServerProjectGroupMember,
} from "../types.ts";
import { checkProjectGroup, type CheckedProjectGroup } from "./group-checks.ts";
import { createProjectGroupLocalizedError } from "./group-errors.ts";
import { rewriteKanbanProjectGroupDependencies } from "./group-root.ts";
import { resolveLocalProjectParentDir, resolveUniqueProjectFolder } from "./places.ts";

/**
 * Brings a board onto this machine together with the workflow projects whose data it reads. Of a
 * downloaded group, projects that are here already stay as they are.
 */
export async function materializeServerProjectGroup(
  input: ServerProjectGroup,
): Promise<ProjectGroupMaterializationResult> {
  const group = await checkProjectGroup(input);
  const { members, existing, missingDependencySourceIds } = group;
  // A download maps each id to itself; a copy maps each to a new UUID. The map has to be complete
  // before any project is built, because the copied board needs the new ids of its sources.
  const localIds = new Map(
    members.map(({ projectId }) => [projectId, group.isDownload ? projectId : randomUUID()]),
  );
  const results = new Map<string, LocalProjectFilesResult>();
  // Reading these before anything is written means that an unreadable present project fails the
  // call while there is still nothing to undo.
  for (const { projectId } of members) {
    const project = existing.get(projectId);
    if (project) results.set(projectId, await readLocalProjectFiles(project.id));
  }

  const parent = await resolveLocalProjectParentDir(input.preferredParentDir);
  const arriving = members.filter(({ projectId }) => !existing.has(projectId));
  // In turn, because others that arrive may want the same places.
  await inTurn(parent, async () => {
    // Folders are chosen inside the turn: a name found free before it could be taken by another
    // arrival by the time the files are written.
    const projects = arriving.map((member) => createLocalProject(member, group, localIds, parent));
    assertSeparateFolders(projects);
    if (projects.length > 0) await addNewProjects(parent, projects);
  });
  for (const { projectId } of arriving) {
    results.set(projectId, await readLocalProjectFiles(localIds.get(projectId)!));
  }

  return {
    root: results.get(input.rootProjectId)!,
    complete: missingDependencySourceIds.length === 0,
    missingDependencySourceIds,
    projects: members.map(({ projectId, sourceId, role }) => ({
      sourceProjectId: projectId,
      ...(sourceId !== undefined && { sourceId }),
      role,
      alreadyAvailable: existing.has(projectId),
      result: results.get(projectId)!,
    })),
  };
}

/**
 * The board takes the display name and target folder that were asked for; a dependency keeps its
 * server name and lives in a folder named by its local id.
 */
function createLocalProject(
  { projectId, projectName, role, files }: ServerProjectGroupMember,
  { isDownload, directoryName, displayName, serverUrl }: CheckedProjectGroup,
  localIds: ReadonlyMap<string, string>,
  parent: string,
): NewProject {
  const id = localIds.get(projectId)!;
  const isRoot = role === "root";
  const isCopy = isRoot && !isDownload;
  const name = isRoot ? displayName : projectName;
  const ownFiles = updateFilesPackageMetadata(files, id, name, { isCopy });
  // Starts from the files that already carry the new id and name, so both changes end up in the
  // same "package.json".
  const localFiles = isCopy ? rewriteKanbanProjectGroupDependencies(ownFiles, localIds) : ownFiles;
  return {
    id,
    packageId: id,
    folder: resolveUniqueProjectFolder(parent, isRoot ? directoryName : id),
    // Nothing is written yet; `addNewProjects` receives this function together with the chosen
    // folder.
    write: (folder) => writeWorkflowFilesToFolder(folder, localFiles),
    serverBinding: isDownload ? { projectId, serverUrl } : undefined,
  };
}

/**
 * Each folder was chosen before any of the group was written, so two members can pick the same
 * free one, as when the target directory name equals the dependency's id. Comparing portable keys,
 * not raw paths, decides what counts as the same.
 */
function assertSeparateFolders(projects: readonly NewProject[]): void {
  const seen = new Set<string>();
  for (const { folder } of projects) {
    const key = createPortableLocalPathKey(folder);
    if (seen.has(key)) {
      throw createProjectGroupLocalizedError(
        "projectGroupSameLocalDirectory",
        `Project-group projects resolve to the same local directory ${JSON.stringify(folder)}.`,
        { directoryPath: folder },
      );
    }
    seen.add(key);
  }
}
