/**
 * Which directories the developer assistant may reach from a project: the project's own, and those that are
 * linked to it, directly or through other projects. A folder leads no further.
 */
import type {
  DeveloperAssistantAccessibleRoot,
  DeveloperAssistantLinks,
  DeveloperAssistantLinkWarning,
} from "@orvanta/shared/developer-assistant";
import {
  assertFolderHolds,
  createWorkspacePathComparisonKey,
  findCurrentProject,
  listRegisteredLocalProjects,
  listRegisteredLocalWorkspaceFolders,
  readKanbanBoard,
  type LocalProjectSummary,
  type LocalWorkspaceFolderSummary,
} from "../local-projects/index.ts";
import { resolveCanonicalRoot } from "./canonical-root.ts";

/** That one project names another, or a folder. */
interface Link extends Pick<DeveloperAssistantLinkWarning, "relation" | "source"> {
  /**
   * Of the project or folder that is named. Nothing says that it is still registered.
   */
  id: string;
  /** Of what it leads to. */
  depth: number;
}

/**
 * The state of one call. The steps append to it, so the order in which they run is the order of
 * the answer.
 */
interface Walk {
  /** By a key of their paths: two projects may share a directory, and the first counts. */
  roots: Map<string, DeveloperAssistantAccessibleRoot>;
  /**
   * A link that can't be followed adds one here, and the walk goes on.
   */
  warnings: DeveloperAssistantLinkWarning[];
  /** In the order in which they were found, so that the nearest projects come first. */
  projectLinks: Link[];
  /**
   * Walked when projectLinks is used up, since each project that is entered may still add to it.
   */
  folderLinks: Link[];
}

/** Looks at everything afresh: links, packages and directories may have changed. */
export async function getDeveloperAssistantLinks(
  projectId: string,
): Promise<DeveloperAssistantLinks> {
  // An unknown id ends the call here with an error.
  const primary = await findCurrentProject(projectId);
  const projects = indexById(await listRegisteredLocalProjects());
  const folders = indexById(await listRegisteredLocalWorkspaceFolders());
  if (!isEditableUserProject(primary)) {
    throw new Error("Developer assistant links require an editable user project.");
  }

  const walk: Walk = { roots: new Map(), warnings: [], projectLinks: [], folderLinks: [] };
  // What fails here or in the next step rejects the whole call, as without the primary directory
  // there is nothing to start from.
  await assertFolderHolds(primary, { mayBeCopy: true });
  const rootPath = await resolveCanonicalRoot(primary.folderPath, "project");
  // Depth 0 makes it the primary root, and its links get depth 1. Its declared ids are kept for
  // the answer; those of linked projects are not.
  const directAutomaticProjectIds = await enterProject(walk, primary, rootPath, 0);
  // Holds the primary from the start: if A links to B and B to A, the link back is skipped.
  const seen = new Set([primary.id]);
  // The list grows while it is walked.
  for (const link of walk.projectLinks) {
    // The first link to a project counts. The list grows in the order of distance, so that is one
    // with the smallest depth. Later links to the same project give no second warning either.
    if (seen.has(link.id)) continue;
    seen.add(link.id);
    await followToProject(walk, link, projects.get(link.id));
  }
  const seenFolders = new Set<string>();
  // Folders add no links, so this list stays as it is. It is in the order of distance too, and the
  // first link gives the folder its depth.
  for (const link of walk.folderLinks) {
    if (seenFolders.has(link.id)) continue;
    seenFolders.add(link.id);
    await followToFolder(walk, link, folders.get(link.id));
  }
  // The manual ids are those stored with the project, so they may name targets that have a warning
  // and no root.
  return {
    projectId: primary.id,
    directManualProjectIds: [...primary.assistantLinkedProjectIds],
    directManualFolderIds: [...primary.assistantLinkedFolderIds],
    directAutomaticProjectIds,
    accessibleRoots: [...walk.roots.values()],
    warnings: walk.warnings,
  };
}

/**
 * Of two entries with the same id the later one stays.
 */
function indexById<Entry extends { id: string }>(entries: readonly Entry[]): Map<string, Entry> {
  return new Map(entries.map((entry) => [entry.id, entry]));
}

/**
 * Both are needed: a built-in project is refused by its origin even if its source can be edited.
 */
function isEditableUserProject({ origin, capabilities }: LocalProjectSummary): boolean {
  return origin === "user" && capabilities.editSource;
}

/**
 * Ends either in one warning or in enterProject. The checks go from the registration to the disk,
 * and the first that fails gives the warning.
 */
async function followToProject(
  walk: Walk,
  link: Link,
  project: LocalProjectSummary | undefined,
): Promise<void> {
  const { id, relation, source, depth } = link;
  const warn = (code: DeveloperAssistantLinkWarning["code"], message: string) => {
    const target = { kind: "project", projectId: id } as const;
    walk.warnings.push({ code, relation, source, target, message });
  };
  if (!project) {
    warn("project_not_imported", `Linked project "${id}" is not imported.`);
    return;
  }
  const { name, folderPath, isDisplaced } = project;
  if (!isEditableUserProject(project)) {
    warn("project_not_editable", `Linked project "${name}" is not an editable user project.`);
    return;
  }
  let rootPath: string;
  try {
    // Thrown to be caught just below, so that a displaced project gets the same code and the same
    // sentence as one whose folder is missing.
    if (isDisplaced) throw new Error("another project lies in its folder now.");
    rootPath = await resolveCanonicalRoot(folderPath, "project");
  } catch (error) {
    const reason = (error as Error).message;
    warn("path_unavailable", `Linked project "${name}" path is unavailable: ${reason}`);
    return;
  }
  await enterProject(walk, project, rootPath, depth);
}

/** Adds the project with all that it names. Answers the projects whose data it reads. */
async function enterProject(
  walk: Walk,
  project: LocalProjectSummary,
  rootPath: string,
  depth: number,
): Promise<string[]> {
  const { name, assistantLinkedProjectIds, assistantLinkedFolderIds } = project;
  const source = { kind: "project", projectId: project.id } as const;
  // Adds nothing when another project has brought this directory already. The links below are
  // queued all the same.
  addRoot(walk, {
    target: source,
    name,
    rootPath,
    depth,
    role: depth === 0 ? "primary" : "linked",
  });

  // Stays empty when the declaration can't be read, so that the manual links are still followed.
  let declaredIds: string[] = [];
  try {
    declaredIds = await readDeclaredProjectIds(project);
  } catch (error) {
    const reason = (error as Error).message;
    // Has no target, because a declaration that can't be read names no project.
    walk.warnings.push({
      code: "manifest_invalid",
      relation: "kanban-data-source",
      source,
      message: `Project "${name}" has an invalid Kanban dependency declaration: ${reason}`,
    });
  }
  // Links of a project at depth 1 get depth 2.
  const createLinks = (relation: Link["relation"], ids: readonly string[]): Link[] =>
    ids.map((id) => ({ id, depth: depth + 1, relation, source }));
  // Declared links go first: a project that is both a data source and linked by hand is followed
  // as a data source, and a warning about it says so.
  walk.projectLinks.push(
    ...createLinks("kanban-data-source", declaredIds),
    ...createLinks("manual", assistantLinkedProjectIds),
  );
  walk.folderLinks.push(...createLinks("manual", assistantLinkedFolderIds));
  return declaredIds;
}

/** The projects whose data a board reads. */
async function readDeclaredProjectIds({
  projectType,
  folderPath,
}: LocalProjectSummary): Promise<string[]> {
  // For other types the folder isn't read at all, so they can't have an invalid declaration.
  if (projectType !== "kanban") return [];
  const { dataSources } = await readKanbanBoard(folderPath);
  // Several sources may read one project. The set keeps the first mention: a, b, a gives a, b.
  return [...new Set(dataSources.map(({ projectId }) => projectId))];
}

/**
 * Both failures end in a warning, so one folder that is away doesn't keep the others out.
 */
async function followToFolder(
  walk: Walk,
  { id, relation, source, depth }: Link,
  folder: LocalWorkspaceFolderSummary | undefined,
): Promise<void> {
  const target = { kind: "folder", folderId: id } as const;
  // The list may still hold a folder whose registration was removed; removedAt tells it from the
  // others.
  if (!folder || folder.removedAt !== undefined) {
    const message = `Linked folder "${id}" is not registered.`;
    walk.warnings.push({ code: "folder_not_registered", relation, source, target, message });
    return;
  }
  const { name, folderPath } = folder;
  try {
    const rootPath = await resolveCanonicalRoot(folderPath, "folder");
    addRoot(walk, { target, name, rootPath, depth, role: "linked" });
  } catch (error) {
    const message = `Linked folder "${name}" path is unavailable: ${(error as Error).message}`;
    walk.warnings.push({ code: "path_unavailable", relation, source, target, message });
  }
}

function addRoot({ roots }: Walk, root: DeveloperAssistantAccessibleRoot): void {
  // Compares keys and not paths, since on Windows paths that differ in case alone mean one
  // directory.
  const key = createWorkspacePathComparisonKey(root.rootPath);
  // The first root keeps its place, name and depth. As the primary is entered first, no linked
  // project in the same directory can take its role.
  if (!roots.has(key)) roots.set(key, root);
}
