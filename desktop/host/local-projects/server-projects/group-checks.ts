/** Everything that must hold of a project group before the first of its files is written. */
import {
  checkProjectGroup as checkGroup,
  type ProjectGroupProblem,
  type ProjectGroupProblemDetails,
} from "@orvanta/shared/project-groups";
import { readPackageMetadataFromFiles } from "@orvanta/shared/project-package";
import { createInvalidWorkflowUuidMessage } from "@orvanta/shared/workflow-ids";
import { isProjectPresent } from "../new-projects.ts";
import { normalizeServerBindingUrl, readRegistry } from "../registry/index.ts";
import { inspectSources } from "../source-facts.ts";
import type {
  LocalProjectSummary,
  ServerProjectGroup,
  ServerProjectGroupMember,
} from "../types.ts";
import {
  createProjectGroupLocalizedError as refusal,
  explainFailure,
  type ProjectGroupMessageKey,
} from "./group-errors.ts";
import { readDirectoryName } from "./places.ts";

/**
 * A group that has passed the checks, with its names trimmed and its address and paths normalised.
 * Later steps should take these values from here, because the raw input may still hold the
 * unnormalised ones.
 */
export interface CheckedProjectGroup {
  isDownload: boolean;
  directoryName: string;
  displayName: string;
  serverUrl: string;
  /** With normalised paths. */
  members: ServerProjectGroupMember[];
  /** Projects that are on this machine already, by their ids on the server. A copy uses none. */
  existing: Map<string, LocalProjectSummary>;
  /**
   * Source ids of included locks whose project is neither delivered with the group nor present
   * here. For a copy the list is empty, since a copy that lacks one is refused. For a download, an
   * entry here makes the final result incomplete without failing it.
   */
  missingDependencySourceIds: string[];
}

/**
 * Checks the cheap single fields first, then the projects and locks through the shared check, and
 * last the projects on this machine. It only reads, so a refusal at any step leaves nothing to
 * undo. The first problem found is thrown and the rest are not looked for.
 */
export async function checkProjectGroup(group: ServerProjectGroup): Promise<CheckedProjectGroup> {
  const { rootProjectId, targetDirectoryName, serverUrl } = group;
  const directoryName = readDirectoryName(targetDirectoryName);
  const displayName = group.displayName.trim();
  if (displayName === "") {
    throw refusal("projectGroupDisplayNameRequired", "Workflow display name must not be empty.");
  }
  const normalizedServerUrl = explainFailure(
    "projectGroupServerUrlInvalid",
    () => normalizeServerBindingUrl(serverUrl),
    { serverUrl },
  );
  // The shared check works with problem names. It is handed `refuse` to turn them into localized
  // errors, and `checkPackage` for the part that needs this host's inspection of sources.
  const { members, includedLocks } = await checkGroup(group, { refuse, checkPackage });

  const isDownload = group.mode === "download";
  const memberIds = members.map(({ projectId }) => projectId);
  // The ids of the locks belong here as well as those of the members: a dependency that the server
  // did not send can still be satisfied by a project that is already on this machine.
  const groupIds = new Set([...memberIds, ...includedLocks.map(({ projectId }) => projectId)]);
  // A copy gets fresh ids, so projects registered under the server's ids neither replace its
  // members nor count as its dependencies.
  const existing = isDownload ? await findExistingProjects(groupIds, rootProjectId) : new Map();
  // If only the board is delivered, its lock "numbers" names a project outside `memberIds`. With
  // that project registered and present here nothing is missing; without it the result is
  // ["numbers"].
  const missing = includedLocks.filter(
    ({ projectId }) => !memberIds.includes(projectId) && !existing.has(projectId),
  );
  // A download may go on without a source, because its board keeps the server's ids and the gap is
  // reported. A copy may not: an id without a local counterpart stays as it is when the board is
  // rewritten, so the copy would go on pointing at the original.
  if (!isDownload && missing.length > 0) {
    throw refusal(
      "projectGroupCopyMissingIncludedSource",
      "Project-group copy requires source for every included dependency.",
    );
  }
  return {
    isDownload,
    directoryName,
    displayName,
    serverUrl: normalizedServerUrl,
    members,
    existing,
    missingDependencySourceIds: missing.map(({ sourceId }) => sourceId),
  };
}

type Details = ProjectGroupProblemDetails;

/** The key of each problem, its message, and what the text of the key says of the details. */
const REFUSALS: Record<
  ProjectGroupProblem,
  [ProjectGroupMessageKey, (details: Details) => string, ...(keyof Omit<Details, "cause">)[]]
> = {
  rootProjectId: [
    "projectGroupRootProjectIdInvalid",
    ({ projectId = "" }) =>
      createInvalidWorkflowUuidMessage(projectId, "server workflow package id"),
    "projectId",
  ],
  rootCount: [
    "projectGroupRootProjectMismatch",
    () => "Project-group download must contain exactly one matching root project.",
  ],
  rootVersion: [
    "projectGroupRootVersionMismatch",
    () => "Project-group root version does not match its download plan.",
    "expectedVersion",
    "actualVersion",
  ],
  rootPackageEncoding: [
    "projectGroupRootPackageMustBeUtf8",
    () => "Project-group root package.json must be UTF-8 text.",
  ],
  rootPackageJson: ["projectGroupRootDataSourcesInvalid", readCause],
  rootDataSources: ["projectGroupRootDataSourcesInvalid", readCause],
  rootSourceId: [
    "projectGroupRootSourceIdForbidden",
    () => "Project-group root project cannot have a dependency source id.",
  ],
  selfReference: [
    "projectGroupSelfReference",
    () => "Project-group root Kanban cannot reference itself as a Workflow data source.",
  ],
  locks: [
    "projectGroupDependencyLockMismatch",
    () => "Project-group dependency lock does not match the root Kanban data sources.",
  ],
  projectId: [
    "projectGroupSourceIdInvalidOrDuplicated",
    ({ projectId }) =>
      `Project-group source id ${JSON.stringify(projectId)} is invalid or duplicated.`,
    "projectId",
  ],
  filePath: ["projectGroupFilePathInvalid", readCause, "filePath"],
  duplicateFile: [
    "projectGroupDuplicateFilePath",
    ({ filePath }) =>
      `Project-group source contains duplicated file path ${JSON.stringify(filePath)}.`,
    "filePath",
  ],
  hostData: [
    "projectGroupForbiddenHostData",
    ({ filePath }) =>
      `Project-group source contains forbidden host data ${JSON.stringify(filePath)}.`,
    "filePath",
  ],
  sourceContent: ["projectGroupSourceContentInvalid", readCause, "projectId"],
  sourceHash: [
    "projectGroupSourceHashMismatch",
    ({ projectId, role }) =>
      `Project-group ${role} project ${JSON.stringify(projectId)} source hash does not match its files.`,
    "projectId",
  ],
  undeclaredDependency: [
    "projectGroupUndeclaredPinnedDependency",
    () => "Project-group source contains an undeclared or unpinned dependency project.",
    "projectId",
  ],
};

/**
 * Serves the problems whose message is that of an underlying error. The details must carry a
 * `cause` for each entry of `REFUSALS` that uses this function; the type does not enforce it.
 */
function readCause({ cause }: Details): string {
  return cause!.message;
}

/**
 * Returns the error and leaves the throwing to the caller. Only the details named in the entry
 * become values for the localized text: `filePath` with "../a" gives the key
 * `projectGroupFilePathInvalid` and the values { filePath: "../a" }. An entry without names, such
 * as `selfReference`, passes no values at all.
 */
function refuse(problem: ProjectGroupProblem, details: Details = {}): Error {
  const [key, describe, ...names] = REFUSALS[problem];
  const values = Object.fromEntries(names.map((name) => [name, details[name]]));
  return refusal(key, describe(details), names.length > 0 ? values : undefined);
}

/**
 * Reads the package under the id that the server gave the member, then compares its project type
 * with the member's role. A package that can't be read and one of the wrong type are refused under
 * different keys.
 */
async function checkPackage(member: ServerProjectGroupMember): Promise<void> {
  const { projectId, role, files } = member;
  const { projectType } = await explainFailure(
    "projectGroupPackageInvalid",
    () => readPackageMetadataFromFiles(files, projectId, inspectSources),
    { projectId },
  );
  // The root has to be the board, and a member in another role has to be a workflow whose data the
  // board can read.
  const expectedProjectType = role === "root" ? "kanban" : "workflow";
  if (projectType === expectedProjectType) return;
  throw refusal(
    "projectGroupProjectTypeMismatch",
    `Project-group ${role} project ${JSON.stringify(projectId)} must be a ${expectedProjectType} project.`,
    { projectId, actualProjectType: projectType, expectedProjectType },
  );
}

/**
 * Looks up registered projects by `packageId`, which is the id the server knows, and not by their
 * local id. A project that is present but of the wrong type stops the whole group, because it
 * holds the id that the group needs.
 */
async function findExistingProjects(
  groupIds: ReadonlySet<string>,
  rootProjectId: string,
): Promise<Map<string, LocalProjectSummary>> {
  const existing = new Map<string, LocalProjectSummary>();
  for (const project of (await readRegistry()).projects.values()) {
    const { packageId: projectId, projectType } = project;
    // Projects without a package id can't match. When several share one id, the first that is
    // present in registry order wins, and the later ones are not checked for their type.
    if (projectId === null || !groupIds.has(projectId) || existing.has(projectId)) continue;
    // One whose folder was deleted comes anew.
    if (!isProjectPresent(project)) continue;
    // A registered project has no role in the group, so the expected type follows from whether its
    // id is that of the root. This comes after the test for presence, so a deleted project of the
    // wrong type blocks nothing.
    const expectedProjectType = projectId === rootProjectId ? "kanban" : "workflow";
    if (projectType !== expectedProjectType) {
      throw refusal(
        "projectGroupExistingProjectTypeMismatch",
        `Existing local project ${JSON.stringify(projectId)} must be a ${expectedProjectType} project to satisfy this project group.`,
        { projectId, actualProjectType: projectType, expectedProjectType },
      );
    }
    existing.set(projectId, project);
  }
  return existing;
}
