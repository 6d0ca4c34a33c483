/** Directories that the user opens, or that a terminal or the developer assistant works in. */
import { isDeepStrictEqual } from "node:util";
import { isRecord } from "@orvanta/shared/json";
import { directoryClaimsWorkflowProject } from "@orvanta/shared/project-package/folder";
import { assertSafeWorkflowId } from "@orvanta/shared/workflow-ids";
import { resolveCanonicalWorkspaceDirectory } from "./canonical-directory.ts";
import { readPackageIdentity } from "./files/package-json.ts";
import { identifyFolder } from "./identify-folder.ts";
import { readProjectOrRecord } from "./read-project.ts";
import { importLocalProjectFolder } from "./register-project.ts";
import { isBuiltinWorkflowId, isSameProject, readRegistry } from "./registry/index.ts";
import { inspectSources } from "./source-facts.ts";
import type {
  LocalWorkspaceOpenResult,
  ResolvedWorkspaceTarget,
  WorkspaceTarget,
} from "./types.ts";
import { readLocalWorkspaceFolder, registerLocalWorkspaceFolder } from "./workspace-folders.ts";

/** Imports a project, and registers any other directory as a folder. */
export async function openLocalWorkspaceDirectory(
  directory: string,
): Promise<LocalWorkspaceOpenResult> {
  const folderPath = await resolveCanonicalWorkspaceDirectory(directory);
  const registry = await readRegistry();
  const found = readPackageIdentity(folderPath);
  const { kind, project, previous } = await identifyFolder(registry, folderPath, found);
  // A previous record alone isn't enough: it must also be among the registry's projects.
  const isListed = previous !== undefined && registry.projects.has(previous.id);
  // A listed project skips this check, so it is treated as a project even if its files no longer
  // claim to be one. Only a directory that is neither listed nor claims to be a project becomes a
  // folder.
  if (!isListed && !(await directoryClaimsWorkflowProject(folderPath, inspectSources))) {
    return { kind: "folder", result: await registerLocalWorkspaceFolder(folderPath) };
  }
  // A copy is not imported. The caller gets its path and the original, and has to decide. If the
  // project's id is a built-in one, the import goes ahead all the same.
  return kind === "copy" && !isBuiltinWorkflowId(project.id)
    ? { kind, folderPath, original: project }
    : { kind: "project", result: await importLocalProjectFolder(folderPath) };
}

/** The target may come from the page as it is. */
export async function resolveLocalWorkspaceTarget(
  target: WorkspaceTarget,
): Promise<ResolvedWorkspaceTarget> {
  // Seen as unknown, the value has to pass each check below before its fields are used.
  const given: unknown = target;
  if (!isRecord(given)) throw new Error("Local workspace target must be an object.");
  if (given.kind === "project" && typeof given.projectId === "string") {
    const projectId = assertSafeWorkflowId(given.projectId, "local workspace project id");
    const project = await readProjectOrRecord(projectId);
    const { id, name, folderPath } = project;
    return { target, id, name, folderPath, project };
  }
  if (given.kind === "folder" && typeof given.folderId === "string") {
    // The id goes on unchecked, because readLocalWorkspaceFolder checks it: ".." is refused there.
    const folder = await readLocalWorkspaceFolder(given.folderId);
    const { id, name, folderPath } = folder;
    return { target, id, name, folderPath, folder };
  }
  // A known kind without its id ends here too, such as { kind: "folder" }.
  throw new Error("Local workspace target is invalid.");
}

/** Whether two targets, which may come from the page as they are, mean the same project or folder. */
export function isSameWorkspaceTarget(target: WorkspaceTarget, other: WorkspaceTarget): boolean {
  // The optional chaining bears a null target. Project ids are left to isSameProject rather than
  // compared as text.
  if (target?.kind === "project" && other?.kind === "project") {
    return isSameProject(target.projectId, other.projectId);
  }
  // Covers folders, mixed kinds and odd values by their content: two nulls are the same, a project
  // and a folder are not.
  return isDeepStrictEqual(target, other);
}
