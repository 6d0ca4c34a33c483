/** What the home page lists: the projects and folders of this machine, or the projects of the server. */
import { compareStrings } from "@orvanta/shared/i18n/page";
import { compareNewestFirst } from "@orvanta/shared/records";
import { matchesSearch } from "@orvanta/shared/text-search";
import type { LocalWorkspaceFolderSummary } from "../../../host/local-projects/types.ts";
import {
  getProjectDisplayName,
  matchesProjectSearch,
  selectProjectSummarySource,
  type ProjectSummary,
} from "../../model/projects/index.ts";
import type { HomeKind, HomeProjectsViewState, HomeSort } from "../view-state.ts";

export type HomeWorkspaceItem = {
  id: string;
  /** Stays when a project takes another id, as it does when it gets its side on the server. */
  key: string;
  /** In the user's language where the project has one. */
  name: string;
  updatedAt: string | null;
} & (
  | { kind: "project"; project: ProjectSummary }
  | { kind: "folder"; folder: LocalWorkspaceFolderSummary }
);

/** Of two that compare equal the earlier one stays in front: a project before a folder, then the later edit. */
export function listLocalItems(
  workflows: readonly ProjectSummary[],
  folders: readonly LocalWorkspaceFolderSummary[],
  locale: string,
): HomeWorkspaceItem[] {
  const projects = workflows.filter(({ local }) => local && local.homeVisible !== false);
  // Where one project has taken the folder of another, it is the key of the one that was edited last.
  const owners = new Map(projects.toReversed().map(({ id, local }) => [local!.folderPath, id]));
  return [
    ...projects.map((project) => {
      const { folderPath } = project.local!;
      const key = owners.get(folderPath) === project.id ? folderPath : project.id;
      return { ...createProjectItem(project, locale), key };
    }),
    ...folders.map((folder) => {
      const { id, name, updatedAt } = folder;
      return { kind: "folder", id, key: id, name, updatedAt, folder } as const;
    }),
  ];
}

export function listCloudItems(
  workflows: readonly ProjectSummary[],
  locale: string,
): HomeWorkspaceItem[] {
  return workflows
    .flatMap((project) => createCloudProjectSummary(project) ?? [])
    .map((row) => createProjectItem(row, locale))
    .sort(compareByEdit);
}

function createProjectItem(project: ProjectSummary, locale: string): HomeWorkspaceItem {
  const { id, updatedAt } = project;
  const name = getProjectDisplayName(project, locale);
  return { kind: "project", id, key: id, name, updatedAt, project };
}

/** The project as the server has it, whatever this machine knows of it. */
function createCloudProjectSummary(project: ProjectSummary): ProjectSummary | undefined {
  const row = selectProjectSummarySource(project, "server");
  return row && { ...row, updatedAt: row.server?.updatedAt ?? row.server?.createdAt ?? null };
}

export function sortHomeWorkspaceItems(
  items: readonly HomeWorkspaceItem[],
  sort: HomeSort,
): HomeWorkspaceItem[] {
  return items.toSorted(
    (left, right) =>
      (sort === "recent" && compareByEdit(left, right)) || compareStrings(left.name, right.name),
  );
}

/** The latest edit first. Without a time, an entry is older than all others. */
function compareByEdit(left: HomeWorkspaceItem, right: HomeWorkspaceItem): number {
  return compareNewestFirst(left.updatedAt ?? "", right.updatedAt ?? "");
}

export function filterHomeWorkspaceItems(
  items: HomeWorkspaceItem[],
  { search, kind }: Pick<HomeProjectsViewState, "search" | "kind">,
): HomeWorkspaceItem[] {
  if (search.trim() === "" && kind === "all") return items;
  return items.filter((item) => isOfKind(item, kind) && isFound(item, search));
}

function isOfKind(item: HomeWorkspaceItem, kind: HomeKind): boolean {
  return kind === "all" || kind === (item.kind === "folder" ? "folder" : item.project.projectType);
}

/** A folder is found by its path as well, a project by its id and by the name of its folder. */
function isFound(item: HomeWorkspaceItem, search: string): boolean {
  if (item.kind === "folder") {
    return matchesSearch([item.folder.name, item.folder.folderPath], search);
  }
  const { project } = item;
  const [folderName = ""] = /[^\\/]*$/.exec(project.local?.folderPath ?? "") ?? [];
  return matchesProjectSearch(project, search) || matchesSearch([folderName], search);
}
