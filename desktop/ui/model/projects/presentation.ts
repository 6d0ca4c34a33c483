/** How a project is named and drawn wherever the page shows it. */
import {
  normalizeProjectCardMetadata,
  type ProjectCardMetadata,
} from "@orvanta/shared/project-card";
import {
  createDefaultWorkflowProjectInfo,
  matchesWorkflowProjectSearch,
  resolveWorkflowProjectName,
  WORKFLOW_PROJECT_DECLARATION_DEFINITIONS,
  WORKFLOW_PROJECT_PLATFORM_DEFINITIONS,
  type ProjectInfoIdDefinition,
  type WorkflowProjectInfo,
} from "@orvanta/shared/project-info";
import { matchesSearch } from "@orvanta/shared/text-search";
import type { ProjectSummary } from "./types.ts";

/** A word about a project. An id that nobody knows yet has no text and is shown as it is. */
export type ProjectLabel = Pick<ProjectInfoIdDefinition, "id"> & Partial<ProjectInfoIdDefinition>;

/** What this machine says of a project holds over what the server says. */
export function getProjectInfo({ local, server }: ProjectSummary): WorkflowProjectInfo {
  return local?.projectInfo ?? server?.projectInfo ?? createDefaultWorkflowProjectInfo();
}

/** Only a project that declares itself multilingual is known by its names in other languages. */
export function getProjectDisplayName(project: ProjectSummary, locale: string): string {
  const { name } = project;
  const info = getProjectInfo(project);
  return info.declarations.includes("multilingual")
    ? resolveWorkflowProjectName(name, info, locale)
    : name;
}

/** By any of its names, or a part of its id. An empty search finds every project. */
export function matchesProjectSearch(project: ProjectSummary, search: string): boolean {
  const info = getProjectInfo(project);
  const localizedNames = info.declarations.includes("multilingual") ? info.localizedNames : {};
  return (
    matchesWorkflowProjectSearch(project.name, { ...info, localizedNames }, search) ||
    matchesSearch([project.id], search)
  );
}

export function listProjectDeclarationLabels(project: ProjectSummary): ProjectLabel[] {
  const { declarations } = getProjectInfo(project);
  return declarations.map((id) => findLabel(WORKFLOW_PROJECT_DECLARATION_DEFINITIONS, id));
}

export function listProjectPlatformLabels(project: ProjectSummary): ProjectLabel[] {
  const { declarations, platformSupport } = getProjectInfo(project);
  if (!declarations.includes("multiplatform")) return [];
  return platformSupport.mode === "agnostic"
    ? [{ id: "agnostic", labelKey: "projectPlatformAgnostic" }]
    : platformSupport.platforms.map((id) => findLabel(WORKFLOW_PROJECT_PLATFORM_DEFINITIONS, id));
}

function findLabel(definitions: readonly ProjectInfoIdDefinition[], id: string): ProjectLabel {
  return definitions.find((definition) => definition.id === id) ?? { id };
}

/** How it looks in a list. */
export function getProjectCard({
  local,
  server,
  projectType,
}: Pick<ProjectSummary, "local" | "server" | "projectType">): ProjectCardMetadata {
  return normalizeProjectCardMetadata(local?.appCard ?? server?.projectCard, projectType);
}

/** The card of the local project; one that is only on the server has that of its type. */
export function createProjectAppCardDraft({
  local,
  projectType,
}: ProjectSummary): ProjectCardMetadata {
  return normalizeProjectCardMetadata(local?.appCard, projectType);
}
