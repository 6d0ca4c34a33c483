/** What the server sends of a project group, and every check that it must pass before a file is written. */
import { isRecord, tryParseJson } from "@orvanta/shared/json";
import { readKanbanArtifactConfig, type KanbanDataSource } from "@orvanta/shared/kanban-project";
import {
  isProjectGroupHostDataPath,
  parseWorkflowProjectDependencyLocks,
  type WorkflowProjectDependencyLock,
} from "@orvanta/shared/project-dependency-locks";
import {
  createPortableLocalPathKey,
  normalizeWorkflowFilePath,
} from "@orvanta/shared/project-paths";
import { hashWorkflowSourceFiles, type WorkflowSourceFile } from "@orvanta/shared/source-files";
import { isWorkflowUuid } from "@orvanta/shared/workflow-ids";
import { createCliError } from "../../cli-error.ts";
import { createUnexpectedAnswerError } from "../server/response.ts";

/** A board is the root of its group; the workflow projects whose data it reads are dependencies. */
export type ProjectGroupRole = "root" | "dependency";

export interface DownloadedProject {
  projectId: string;
  projectName: string;
  role: ProjectGroupRole;
  version: string;
  sourceHash: string;
  /** The data source through which the board reaches the project. */
  sourceId?: string;
  files: WorkflowSourceFile[];
}

export interface ProjectGroupDownload {
  rootProjectId: string;
  rootVersion: string;
  projects: DownloadedProject[];
  /** The board's published locks. */
  dependencies: WorkflowProjectDependencyLock[];
  /** What the server does not deliver. */
  skippedDependencies: { dependency: WorkflowProjectDependencyLock }[];
}

/** Answers the locks of the projects that travel with the board. */
export function checkProjectGroupDownload(
  download: ProjectGroupDownload,
): WorkflowProjectDependencyLock[] {
  const { rootProjectId, rootVersion, projects } = download;
  if (typeof rootProjectId !== "string" || !isWorkflowUuid(rootProjectId)) {
    throw createCliError("projectGroupDownloadInvalidRootId");
  }
  const locks = parseWorkflowProjectDependencyLocks(download.dependencies, { published: true });
  const includedLocks = locks.filter(({ delivery }) => delivery === "included");
  assertExpectedForm(download);

  const [root, ...others] = projects.filter(({ role }) => role === "root");
  if (root?.projectId !== rootProjectId || others.length > 0) {
    throw createCliError("projectGroupDownloadRootCountInvalid");
  }
  if (root.version !== rootVersion) throw createCliError("projectGroupDownloadRootVersionMismatch");
  const { dataSources } = readKanbanArtifactConfig(readPackageJson(root, "Root"));
  assertLocksMatch(locks, dataSources, rootProjectId);

  const seenIds = new Set<string>();
  for (const project of projects) {
    const { projectId } = project;
    if (!isWorkflowUuid(projectId) || seenIds.has(projectId)) {
      const values = { projectId: JSON.stringify(projectId) };
      throw createCliError("projectGroupDownloadInvalidOrDuplicateProjectId", values);
    }
    seenIds.add(projectId);
    checkProject(project, includedLocks);
  }
  return includedLocks;
}

function checkProject(
  project: DownloadedProject,
  includedLocks: readonly WorkflowProjectDependencyLock[],
): void {
  const { role, files, sourceHash, sourceId, version } = project;
  const projectId = JSON.stringify(project.projectId);
  assertFilePaths(files);
  const packageJson = readPackageJson(project);
  if (!isRecord(packageJson) || packageJson.id !== project.projectId) {
    throw createCliError("projectGroupDownloadedPackageIdMismatch", { projectId });
  }
  if (hashWorkflowSourceFiles(files) !== sourceHash) {
    throw createCliError("projectGroupDownloadSourceHashMismatch", { role, projectId });
  }
  if (role === "root") {
    if (sourceId === undefined) return;
    throw createCliError("projectGroupDownloadRootSourceIdForbidden");
  }
  const isPinned = includedLocks.some(
    (lock) =>
      lock.projectId === project.projectId &&
      lock.version === version &&
      lock.sourceHash === sourceHash &&
      (sourceId === undefined || lock.sourceId === sourceId),
  );
  if (!isPinned) throw createCliError("projectGroupDownloadUndeclaredDependency", { projectId });
}

/** Every source that the board declares has its lock, and no other has one. */
function assertLocksMatch(
  locks: readonly WorkflowProjectDependencyLock[],
  dataSources: readonly KanbanDataSource[],
  rootProjectId: string,
): void {
  const ownSource = dataSources.find(({ projectId }) => projectId === rootProjectId);
  if (ownSource) {
    const sourceId = JSON.stringify(ownSource.id);
    throw createCliError("projectGroupDownloadSelfReference", { sourceId });
  }
  const describe = (id: string, { kind, projectId, keyPrefixes }: Omit<KanbanDataSource, "id">) =>
    JSON.stringify([id, kind, projectId, keyPrefixes]);
  const declared = new Set(dataSources.map((source) => describe(source.id, source)));
  const locked = new Set(locks.map((lock) => describe(lock.sourceId, lock)));
  if (declared.symmetricDifference(locked).size > 0) {
    throw createCliError("projectGroupDownloadLockMismatch");
  }
}

function assertFilePaths(files: readonly WorkflowSourceFile[]): void {
  const seenKeys = new Set<string>();
  for (const file of files) {
    const filePath = normalizeWorkflowFilePath(file.path);
    if (isProjectGroupHostDataPath(filePath)) {
      const path = JSON.stringify(file.path);
      throw createCliError("projectGroupDownloadForbiddenHostData", { path });
    }
    const key = createPortableLocalPathKey(filePath);
    if (seenKeys.has(key)) {
      const path = JSON.stringify(filePath);
      throw createCliError("projectGroupDownloadDuplicateFile", { path });
    }
    seenKeys.add(key);
  }
}

/** The board's package is read before those of all projects, and has messages of its own. */
function readPackageJson({ files, role }: DownloadedProject, whose: "Root" | "" = ""): unknown {
  const file = files.find(({ path }) => normalizeWorkflowFilePath(path) === "package.json");
  if (!file || file.encoding !== undefined) {
    throw createCliError(`projectGroupDownload${whose}PackageUtf8`, { role });
  }
  const packageJson = tryParseJson(file.content);
  if (packageJson === undefined) {
    throw createCliError(`projectGroupDownload${whose}PackageInvalidJson`, { role });
  }
  return packageJson;
}

function assertExpectedForm({ projects, skippedDependencies }: ProjectGroupDownload): void {
  const isExpected =
    Array.isArray(projects) &&
    projects.every(isDownloadedProject) &&
    Array.isArray(skippedDependencies) &&
    skippedDependencies.every((skipped) => isRecord(skipped) && isRecord(skipped.dependency));
  if (!isExpected) throw createUnexpectedAnswerError();
}

function isDownloadedProject(project: unknown): boolean {
  if (!isRecord(project)) return false;
  const { projectId, projectName, version, sourceHash, sourceId = "", role, files } = project;
  return (
    [projectId, projectName, version, sourceHash, sourceId].every(isText) &&
    (role === "root" || role === "dependency") &&
    isSourceFileList(files)
  );
}

export function isSourceFileList(files: unknown): files is WorkflowSourceFile[] {
  return (
    Array.isArray(files) &&
    files.every((file) => isRecord(file) && isText(file.path) && isText(file.content))
  );
}

function isText(value: unknown): value is string {
  return typeof value === "string";
}
