/** Everything that must hold of a project group before the first of its files is written. */
import { isDeepStrictEqual } from "node:util";
import { readKanbanArtifactConfig, type KanbanDataSource } from "@orvanta/shared/kanban-project";
import {
  isProjectGroupHostDataPath,
  parseWorkflowProjectDependencyLocks,
  type WorkflowProjectDependencyLock,
} from "@orvanta/shared/project-dependency-locks";
import { parsePackageJson, readPackageMetadataFromFiles } from "@orvanta/shared/project-package";
import {
  createPortableLocalPathKey,
  normalizeWorkflowFilePath,
} from "@orvanta/shared/project-paths";
import { hashWorkflowSourceFiles, type WorkflowSourceFile } from "@orvanta/shared/source-files";
import { assertSafeWorkflowId, isWorkflowUuid } from "@orvanta/shared/workflow-ids";
import { normalizeServerBindingUrl, readRegistry } from "../registry/index.ts";
import { inspectSources } from "../source-facts.ts";
import type {
  LocalProjectSummary,
  ServerProjectGroup,
  ServerProjectGroupMember,
} from "../types.ts";
import { readWorkflowUuid } from "./binding.ts";
import { createProjectGroupLocalizedError as refusal, explainFailure } from "./group-errors.ts";
import { findRootPackageFile } from "./group-root.ts";
import { isProjectPresent } from "./new-projects.ts";

export interface CheckedProjectGroup {
  isDownload: boolean;
  directoryName: string;
  displayName: string;
  serverUrl: string;
  /** With normalised paths. */
  members: ServerProjectGroupMember[];
  /** Projects that are on this machine already, by their ids on the server. A copy uses none. */
  existing: Map<string, LocalProjectSummary>;
  missingDependencySourceIds: string[];
}

export async function checkProjectGroup(group: ServerProjectGroup): Promise<CheckedProjectGroup> {
  const { rootProjectId, targetDirectoryName, serverUrl } = group;
  explainFailure(
    "projectGroupRootProjectIdInvalid",
    () => readWorkflowUuid(rootProjectId, "server workflow package id"),
    { projectId: rootProjectId },
  );
  const roots = group.projects.filter(({ role }) => role === "root");
  if (roots.length !== 1 || roots[0]!.projectId !== rootProjectId) {
    throw refusal(
      "projectGroupRootProjectMismatch",
      "Project-group download must contain exactly one matching root project.",
    );
  }
  const directoryName = explainFailure(
    "projectGroupTargetDirectoryInvalid",
    () => assertSafeWorkflowId(targetDirectoryName, "workflow directory name"),
    { directoryName: targetDirectoryName },
  );
  const displayName = group.displayName.trim();
  if (displayName === "") {
    throw refusal("projectGroupDisplayNameRequired", "Workflow display name must not be empty.");
  }
  const normalizedServerUrl = explainFailure(
    "projectGroupServerUrlInvalid",
    () => normalizeServerBindingUrl(serverUrl),
    { serverUrl },
  );

  const locks = parseWorkflowProjectDependencyLocks(group.dependencies, { published: true });
  const included = locks.filter(({ delivery }) => delivery === "included");
  const members = await checkMembers(group, included);
  const root = members.find(({ role }) => role === "root")!;
  checkDataSources(root, locks);

  const isDownload = group.mode === "download";
  const memberIds = members.map(({ projectId }) => projectId);
  const groupIds = new Set([...memberIds, ...included.map(({ projectId }) => projectId)]);
  const existing = isDownload ? await findExistingProjects(groupIds, rootProjectId) : new Map();
  const missing = included.filter(
    ({ projectId }) => !memberIds.includes(projectId) && !existing.has(projectId),
  );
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

async function checkMembers(
  group: ServerProjectGroup,
  included: readonly WorkflowProjectDependencyLock[],
): Promise<ServerProjectGroupMember[]> {
  const members: ServerProjectGroupMember[] = [];
  for (const member of group.projects) {
    const { projectId } = member;
    if (!isWorkflowUuid(projectId) || members.some((other) => other.projectId === projectId)) {
      throw refusal(
        "projectGroupSourceIdInvalidOrDuplicated",
        `Project-group source id ${JSON.stringify(projectId)} is invalid or duplicated.`,
        { projectId },
      );
    }
    const files = checkPaths(member.files);
    await checkContent({ ...member, files });
    if (member.role === "root") checkRootPin(member, group.rootVersion);
    else checkDependencyPin(member, included);
    members.push({ ...member, files });
  }
  return members;
}

function checkPaths(files: readonly WorkflowSourceFile[]): WorkflowSourceFile[] {
  const seen = new Set<string>();
  const checked: WorkflowSourceFile[] = [];
  for (const file of files) {
    const filePath = explainFailure(
      "projectGroupFilePathInvalid",
      () => normalizeWorkflowFilePath(file.path),
      { filePath: file.path },
    );
    const portablePath = createPortableLocalPathKey(filePath);
    if (seen.has(portablePath)) {
      throw refusal(
        "projectGroupDuplicateFilePath",
        `Project-group source contains duplicated file path ${JSON.stringify(filePath)}.`,
        { filePath },
      );
    }
    seen.add(portablePath);
    if (isProjectGroupHostDataPath(filePath)) {
      throw refusal(
        "projectGroupForbiddenHostData",
        `Project-group source contains forbidden host data ${JSON.stringify(filePath)}.`,
        { filePath },
      );
    }
    checked.push({ ...file, path: filePath });
  }
  return checked;
}

async function checkContent(member: ServerProjectGroupMember): Promise<void> {
  const { projectId, role, files } = member;
  const { projectType } = await explainFailure(
    "projectGroupPackageInvalid",
    () => readPackageMetadataFromFiles(files, projectId, inspectSources),
    { projectId },
  );
  const expectedProjectType = role === "root" ? "kanban" : "workflow";
  const project = `Project-group ${role} project ${JSON.stringify(projectId)}`;
  if (projectType !== expectedProjectType) {
    throw refusal(
      "projectGroupProjectTypeMismatch",
      `${project} must be a ${expectedProjectType} project.`,
      { projectId, actualProjectType: projectType, expectedProjectType },
    );
  }
  const sourceHash = explainFailure(
    "projectGroupSourceContentInvalid",
    () => hashWorkflowSourceFiles(files),
    { projectId },
  );
  if (sourceHash !== member.sourceHash) {
    throw refusal(
      "projectGroupSourceHashMismatch",
      `${project} source hash does not match its files.`,
      { projectId },
    );
  }
}

function checkRootPin({ sourceId, version }: ServerProjectGroupMember, rootVersion: string): void {
  if (sourceId !== undefined) {
    throw refusal(
      "projectGroupRootSourceIdForbidden",
      "Project-group root project cannot have a dependency source id.",
    );
  }
  if (version !== rootVersion) {
    throw refusal(
      "projectGroupRootVersionMismatch",
      "Project-group root version does not match its download plan.",
      { expectedVersion: rootVersion, actualVersion: version },
    );
  }
}

function checkDependencyPin(
  { projectId, version, sourceHash, sourceId }: ServerProjectGroupMember,
  included: readonly WorkflowProjectDependencyLock[],
): void {
  const isPinned = included.some(
    (lock) =>
      lock.projectId === projectId &&
      lock.version === version &&
      lock.sourceHash === sourceHash &&
      (sourceId === undefined || lock.sourceId === sourceId),
  );
  if (isPinned) return;
  throw refusal(
    "projectGroupUndeclaredPinnedDependency",
    "Project-group source contains an undeclared or unpinned dependency project.",
    { projectId },
  );
}

function checkDataSources(
  root: ServerProjectGroupMember,
  locks: readonly WorkflowProjectDependencyLock[],
): void {
  const { content } = findRootPackageFile(root.files);
  const { dataSources } = explainFailure("projectGroupRootDataSourcesInvalid", () =>
    readKanbanArtifactConfig(parsePackageJson(content)),
  );
  const isLocked = ({ id, kind, projectId, keyPrefixes }: KanbanDataSource) =>
    locks.some(
      (lock) =>
        lock.sourceId === id &&
        lock.kind === kind &&
        lock.projectId === projectId &&
        isDeepStrictEqual(lock.keyPrefixes, keyPrefixes),
    );
  if (locks.length !== dataSources.length || !dataSources.every(isLocked)) {
    throw refusal(
      "projectGroupDependencyLockMismatch",
      "Project-group dependency lock does not match the root Kanban data sources.",
    );
  }
  if (locks.some((lock) => lock.projectId === root.projectId)) {
    throw refusal(
      "projectGroupSelfReference",
      "Project-group root Kanban cannot reference itself as a Workflow data source.",
    );
  }
}

async function findExistingProjects(
  groupIds: ReadonlySet<string>,
  rootProjectId: string,
): Promise<Map<string, LocalProjectSummary>> {
  const existing = new Map<string, LocalProjectSummary>();
  for (const project of (await readRegistry()).projects.values()) {
    const { packageId: projectId, projectType } = project;
    if (projectId === null || !groupIds.has(projectId) || existing.has(projectId)) continue;
    // One whose folder was deleted comes anew.
    if (!isProjectPresent(project)) continue;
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
