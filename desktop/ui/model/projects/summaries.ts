/** The one list of projects: those of this machine and those of the server account. */
import { compareStrings } from "@orvanta/shared/i18n/page";
import { getWorkflowProjectTypeDefinition } from "@orvanta/shared/project-types";
import type {
  LocalProjectSummary,
  LocalWorkspaceFolderSummary,
} from "../../../host/local-projects/types.ts";
import { compareNewestFirst } from "@orvanta/shared/records";
import type { ProjectSource, ProjectSummary, ServerWorkflowSummary } from "./types.ts";

/** Nothing while none or a folder is open. */
export function findOpenProject({
  workflows,
  selectedWorkflow,
}: {
  workflows: ProjectSummary[];
  selectedWorkflow: string;
}): ProjectSummary | undefined {
  return workflows.find(({ id }) => id === selectedWorkflow);
}

export function findOpenFolder({
  localWorkspaceFolders,
  selectedWorkspaceFolderId,
}: {
  localWorkspaceFolders: LocalWorkspaceFolderSummary[];
  selectedWorkspaceFolderId?: string;
}): LocalWorkspaceFolderSummary | undefined {
  return localWorkspaceFolders.find(({ id }) => id === selectedWorkspaceFolderId);
}

export function createLocalProjectSummary(local: LocalProjectSummary): ProjectSummary {
  const { id, name, projectType, updatedAt, problem } = local;
  return {
    id,
    name,
    projectType,
    local,
    hasDraft: false,
    latest: null,
    versions: [],
    nextVersion: "0.0.1",
    updatedAt,
    invalid: problem,
  };
}

export function createServerProjectSummary(server: ServerWorkflowSummary): ProjectSummary {
  const { id, name, projectType, hasDraft, latest, nextVersion, draftBuild, invalid } = server;
  return {
    id,
    name,
    projectType,
    server,
    hasDraft,
    latest,
    versions: server.onlineVersions ?? server.versions,
    nextVersion,
    updatedAt: null,
    draftBuild,
    invalid,
  };
}

/** A project on both sides has the server's versions, and the name and type that it has here. */
export function mergeProjectSummary(
  local: LocalProjectSummary | undefined,
  server: ServerWorkflowSummary | undefined,
): ProjectSummary {
  if (!server) {
    if (local) return createLocalProjectSummary(local);
    throw new Error("Project summary requires either a local or server project.");
  }
  const summary = createServerProjectSummary(server);
  if (!local) return summary;
  const { name, projectType, updatedAt, problem } = local;
  const invalid = problem ?? summary.invalid;
  return { ...summary, name, projectType, updatedAt, invalid, local };
}

export interface ProjectLists {
  localProjects: LocalProjectSummary[];
  serverWorkflows: ServerWorkflowSummary[];
}

export function mergeProjectSummaries(lists: ProjectLists): ProjectSummary[] {
  const locals = new Map(lists.localProjects.map((project) => [project.id, project]));
  const servers = new Map(lists.serverWorkflows.map((project) => [project.id, project]));
  return Array.from(new Set([...locals.keys(), ...servers.keys()]), (id) =>
    mergeProjectSummary(locals.get(id), servers.get(id)),
  ).sort(compareProjectSummariesByUpdatedAt);
}

/** Newest first; projects that are only on the server come last, by name. */
export function compareProjectSummariesByUpdatedAt(
  left: ProjectSummary,
  right: ProjectSummary,
): number {
  return (
    compareNewestFirst(left.updatedAt ?? "", right.updatedAt ?? "") ||
    compareStrings(left.name, right.name)
  );
}

/** One side of a project alone, where it has that side. */
export function selectProjectSummarySource(
  project: ProjectSummary,
  source: ProjectSource,
): ProjectSummary | undefined {
  if (source === "local") return project.local && createLocalProjectSummary(project.local);
  return project.server && createServerProjectSummary(project.server);
}

/** Only a project that is known to have no executor, as a board has none, is taken not to run. */
export function projectUsesExecutor(
  workflows: ProjectSummary[],
  projectId: string,
  source: ProjectSource,
): boolean {
  const project = workflows.find(({ id }) => id === projectId);
  const side = project && selectProjectSummarySource(project, source);
  return !side || getWorkflowProjectTypeDefinition(side.projectType).hasExecutor;
}

export interface WorkflowLoadIssue {
  workflowId: string;
  workflowName: string;
  message: string;
}

export function createWorkflowLoadIssues(
  serverWorkflows: ServerWorkflowSummary[],
): WorkflowLoadIssue[] {
  return serverWorkflows.flatMap(({ id, name, invalid }) =>
    invalid ? [{ workflowId: id, workflowName: name, message: invalid.message ?? "" }] : [],
  );
}
