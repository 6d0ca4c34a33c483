/** What the dialog lists: the links there are, and what else could be linked. */
import type {
  DeveloperAssistantLinks,
  DeveloperAssistantLinkWarning,
  WorkspaceTarget,
} from "@orvanta/shared/developer-assistant";
import { compareStrings } from "@orvanta/shared/i18n/page";
import { matchesSearch } from "@orvanta/shared/text-search";
import type {
  LocalProjectSummary,
  LocalWorkspaceFolderSummary,
} from "../../../host/local-projects/types.ts";

/** The ids that are ticked. */
export interface LinkSelection {
  projectIds: ReadonlySet<string>;
  folderIds: ReadonlySet<string>;
}

export interface LinkTarget {
  kind: "project" | "folder";
  id: string;
  name: string;
  /** It is ticked, but can't be reached. */
  isUnavailable?: boolean;
}

interface KnownTargets {
  project: Pick<LocalProjectSummary, "id">;
  projects: readonly Pick<LocalProjectSummary, "id" | "name" | "origin" | "capabilities">[];
  folders: readonly Pick<LocalWorkspaceFolderSummary, "id" | "name" | "available">[];
  /** The host knows better than the lists above what is gone. */
  warnings: readonly Pick<DeveloperAssistantLinkWarning, "target">[];
}

/** By a part of the name or the id; an empty search finds everything. */
export function isFound({ id, name }: Pick<LinkTarget, "id" | "name">, search: string) {
  return matchesSearch([id, name], search);
}

/** What can be ticked, and below it what is ticked and can't be reached any more. */
export function listManualTargets(known: KnownTargets, selection: LinkSelection): LinkTarget[] {
  const lostIds = new Set(known.warnings.map(({ target }) => target && readTargetId(target)));
  const projects = known.projects.filter(
    ({ id, origin, capabilities }) =>
      id !== known.project.id && origin === "user" && capabilities.editSource && !lostIds.has(id),
  );
  const folders = known.folders.filter(({ id, available }) => available && !lostIds.has(id));
  return [
    ...listCandidates("project", projects),
    ...listCandidates("folder", folders),
    ...listUnavailable("project", selection.projectIds, projects, known.projects),
    ...listUnavailable("folder", selection.folderIds, folders, known.folders),
  ];
}

type Named = Pick<LinkTarget, "id" | "name">;

function listCandidates(kind: LinkTarget["kind"], candidates: readonly Named[]): LinkTarget[] {
  return candidates
    .map(({ id, name }) => ({ kind, id, name }))
    .sort((left, right) => compareStrings(left.name, right.name));
}

function listUnavailable(
  kind: LinkTarget["kind"],
  selectedIds: ReadonlySet<string>,
  candidates: readonly Named[],
  known: readonly Named[],
): LinkTarget[] {
  return [...selectedIds]
    .filter((id) => !candidates.some((candidate) => candidate.id === id))
    .sort()
    .map((id) => ({ kind, id, name: findName(id, known), isUnavailable: true }));
}

export function readTargetId(target: WorkspaceTarget): string {
  return target.kind === "project" ? target.projectId : target.folderId;
}

/** The id, for what isn't listed. */
export function findName(id: string, known: readonly Named[]): string {
  return known.find((target) => target.id === id)?.name ?? id;
}

/** A project that is linked in both ways counts once. What is only ticked doesn't count yet. */
export function countDirectLinks(
  links:
    | Pick<
        DeveloperAssistantLinks,
        "directManualProjectIds" | "directManualFolderIds" | "directAutomaticProjectIds"
      >
    | undefined,
  selection: LinkSelection,
): number {
  if (!links) return selection.projectIds.size + selection.folderIds.size;
  const { directManualProjectIds, directAutomaticProjectIds, directManualFolderIds } = links;
  const projectIds = new Set([...directManualProjectIds, ...directAutomaticProjectIds]);
  return projectIds.size + new Set(directManualFolderIds).size;
}
