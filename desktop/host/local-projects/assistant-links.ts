/** Which other projects and folders the developer assistant may reach from a project. */
import { assertSafeWorkflowId } from "@orvanta/shared/workflow-ids";
import { changeProject } from "./current-project.ts";
import { readRegisteredProjectPackageMetadata } from "./registered-package.ts";
import {
  assertLocalProjectCapability,
  isSameProject,
  normalizeAssistantLinkedProjectIds,
  readRegistry,
  updateProjectRecord,
} from "./registry/index.ts";
import type { LocalProjectSummary } from "./types.ts";
import { readLocalWorkspaceFolder } from "./workspace-folders.ts";

/** Replaces both lists. Links that stand already are not looked at again: their targets may be away. */
export async function updateDeveloperAssistantLinks(
  projectId: string,
  linkedProjectIds: readonly string[],
  linkedFolderIds: readonly string[] = [],
): Promise<LocalProjectSummary> {
  // The declared types don't hold at run time. Without this check a value that is no array would
  // fail in readIds with an error that says less.
  assertIsList(linkedProjectIds, "project");
  assertIsList(linkedFolderIds, "folder");
  // Both lists are checked before changeProject begins, so a malformed id leaves the project as it
  // was.
  const links = {
    assistantLinkedProjectIds: readIds(linkedProjectIds, "project"),
    assistantLinkedFolderIds: readIds(linkedFolderIds, "folder"),
  };
  if (links.assistantLinkedProjectIds.some((id) => isSameProject(id, projectId))) {
    throw new Error("A project cannot manually link itself to the developer assistant workspace.");
  }
  return changeProject(projectId, async (project) => {
    assertLocalProjectCapability(project, "editSource");

    for (const id of links.assistantLinkedProjectIds) {
      // With a and b stored and b and c given, just c is looked up: b stays even if its folder is
      // away, and a is dropped.
      if (project.assistantLinkedProjectIds.includes(id)) continue;
      if (await isEditableProject(id)) continue;
      throw new Error(`Linked project "${id}" is not an imported editable user project.`);
    }
    for (const id of links.assistantLinkedFolderIds) {
      if (project.assistantLinkedFolderIds.includes(id)) continue;
      // Replaces the error of the lookup by one that names the link.
      await readLocalWorkspaceFolder(id).catch(() => {
        throw new Error(`Linked folder "${id}" is not a registered local workspace folder.`);
      });
    }
    // Both lists are overwritten, so a call without linkedFolderIds removes all folder links.
    return updateProjectRecord(project, (record) => ({
      ...record,
      ...links,
      updatedAt: new Date().toISOString(),
    }));
  });
}

function assertIsList(ids: unknown, kind: "project" | "folder"): void {
  if (Array.isArray(ids)) return;
  throw new Error(`Developer assistant linked ${kind} ids must be an array.`);
}

/**
 * The normalizer serves folder ids as well, in spite of its name.
 */
function readIds(ids: readonly string[], kind: "project" | "folder"): string[] {
  const label = `developer assistant linked ${kind} id`;
  return normalizeAssistantLinkedProjectIds(ids.map((id) => assertSafeWorkflowId(id, label)));
}

/**
 * True for a project that is registered, has a source that can be edited, and has a package that
 * can be read. Any error in reading counts as no.
 */
async function isEditableProject(id: string): Promise<boolean> {
  const project = (await readRegistry()).projects.get(id);
  if (!project?.capabilities.editSource) return false;
  return readRegisteredProjectPackageMetadata(project).then(
    () => true,
    () => false,
  );
}
