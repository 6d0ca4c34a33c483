/**
 * What must hold of a project group from a server before any of it is written: a board, its root,
 * together with the workflow projects whose data it reads. Whoever checks says the problem in its own words.
 */
import { isDeepStrictEqual } from "node:util";
import { readKanbanArtifactConfig, type KanbanDataSource } from "@orvanta/shared/kanban-project";
import {
  isProjectGroupHostDataPath,
  parseWorkflowProjectDependencyLocks,
  type WorkflowProjectDependencyLock,
} from "@orvanta/shared/project-dependency-locks";
import { parsePackageJson } from "@orvanta/shared/project-package";
import {
  createPortableLocalPathKey,
  normalizeWorkflowFilePath,
} from "@orvanta/shared/project-paths";
import { hashWorkflowSourceFiles, type WorkflowSourceFile } from "@orvanta/shared/source-files";
import { isWorkflowUuid } from "@orvanta/shared/workflow-ids";

export type ProjectGroupRole = "root" | "dependency";

export interface ProjectGroupMember {
  projectId: string;
  role: ProjectGroupRole;
  version: string;
  /** `hashWorkflowSourceFiles` of the files. */
  sourceHash: string;
  /** The data source through which the board reads this project. */
  sourceId?: string;
  files: WorkflowSourceFile[];
}

interface ProjectGroup<Member extends ProjectGroupMember> {
  rootProjectId: string;
  rootVersion: string;
  projects: readonly Member[];
  /** The board's dependency lock as it was published. */
  dependencies: unknown;
}

/**
 * One code for each check that can fail. The caller's `refuse` turns it into an error, so a new
 * code needs wording there too.
 */
export type ProjectGroupProblem =
  | "rootProjectId"
  | "rootCount"
  | "rootVersion"
  | "rootPackageEncoding"
  | "rootPackageJson"
  | "rootDataSources"
  | "rootSourceId"
  | "selfReference"
  | "locks"
  | "projectId"
  | "filePath"
  | "duplicateFile"
  | "hostData"
  | "sourceContent"
  | "sourceHash"
  | "undeclaredDependency";

/** What a problem is about, as far as it concerns one of these. */
export interface ProjectGroupProblemDetails {
  projectId?: string;
  role?: ProjectGroupRole;
  sourceId?: string;
  filePath?: string;
  expectedVersion?: string;
  actualVersion?: string;
  /** The failure that says more. */
  cause?: Error;
}

interface ProjectGroupCheck<Member extends ProjectGroupMember> {
  /**
   * Returns the error and leaves the throwing to the checks, so that TypeScript knows that nothing
   * after a `throw refuse(...)` runs.
   */
  refuse(problem: ProjectGroupProblem, details?: ProjectGroupProblemDetails): Error;
  /** Fails where a project's own package is not what it should be. */
  checkPackage(member: Member): void | Promise<void>;
}

export interface CheckedProjectGroup<Member extends ProjectGroupMember> {
  /** With normalised paths. */
  members: Member[];
  /** The locks of the projects that travel with the board. */
  includedLocks: WorkflowProjectDependencyLock[];
}

/**
 * Checks go from cheap to costly, and the first failure ends them: the ids and paths, then the one
 * root and its version, then its data sources against the locks, and last each member's package
 * and hash. Nothing is written here, and the group passed in stays as it is.
 */
export async function checkProjectGroup<Member extends ProjectGroupMember>(
  group: ProjectGroup<Member>,
  { refuse, checkPackage }: ProjectGroupCheck<Member>,
): Promise<CheckedProjectGroup<Member>> {
  const { rootProjectId, rootVersion } = group;
  if (typeof rootProjectId !== "string" || !isWorkflowUuid(rootProjectId)) {
    throw refuse("rootProjectId", { projectId: rootProjectId });
  }
  // A failure in here reaches the caller as it is, without passing through `refuse`.
  const locks = parseWorkflowProjectDependencyLocks(group.dependencies, { published: true });
  const includedLocks = locks.filter(({ delivery }) => delivery === "included");

  const members: Member[] = [];
  for (const member of group.projects) {
    const { projectId } = member;
    // Members are few enough to compare each new id with those already accepted. A repeated id
    // gives the same problem as a malformed one.
    if (!isWorkflowUuid(projectId) || members.some((other) => other.projectId === projectId)) {
      throw refuse("projectId", { projectId });
    }
    // The copy carries the normalised paths, and all later steps, the hash among them, work on
    // these.
    members.push({ ...member, files: checkPaths(member.files, refuse) });
  }
  const [root, ...otherRoots] = members.filter(({ role }) => role === "root");
  // With no root at all, `root?.projectId` is undefined and can't equal the id checked above. So
  // none, a second one and one with another id all end here.
  if (root?.projectId !== rootProjectId || otherRoots.length > 0) {
    throw refuse("rootCount");
  }
  if (root.version !== rootVersion) {
    const actualVersion = root.version;
    throw refuse("rootVersion", { expectedVersion: rootVersion, actualVersion });
  }
  checkDataSources(root, locks, refuse);

  for (const member of members) {
    await checkPackage(member);
    // Comes after `checkPackage`, which therefore sees files whose hash has not been compared yet.
    checkContent(member, refuse);
    if (member.role === "root") {
      if (member.sourceId !== undefined) throw refuse("rootSourceId");
    } else if (!includedLocks.some((lock) => isPinnedBy(member, lock))) {
      // Reached by a dependency that no included lock pins, even if a lock of another delivery
      // names the same project.
      throw refuse("undeclaredDependency", { projectId: member.projectId });
    }
  }
  return { members, includedLocks };
}

type Refuse = ProjectGroupCheck<ProjectGroupMember>["refuse"];

function checkPaths(files: readonly WorkflowSourceFile[], refuse: Refuse): WorkflowSourceFile[] {
  // New for each member, as two projects may both have a `package.json`.
  const seenKeys = new Set<string>();
  return files.map((file) => {
    const filePath = attempt(
      () => normalizeWorkflowFilePath(file.path),
      (cause) => refuse("filePath", { filePath: file.path, cause }),
    );
    // Compares by key, not by spelling: `Readme.md` and `README.md` count as the same file, since
    // some systems could keep only one of them.
    const key = createPortableLocalPathKey(filePath);
    if (seenKeys.has(key)) throw refuse("duplicateFile", { filePath });
    if (isProjectGroupHostDataPath(filePath)) throw refuse("hostData", { filePath });
    seenKeys.add(key);
    return { ...file, path: filePath };
  });
}

/** Every source that the board declares has its lock, and no other has one. */
function checkDataSources(
  { projectId, files }: ProjectGroupMember,
  locks: readonly WorkflowProjectDependencyLock[],
  refuse: Refuse,
): void {
  const packageFile = files.find(({ path }) => path === "package.json");
  // An `encoding` marks content that is not plain text, which the parser below could not take as
  // it stands.
  if (!packageFile || packageFile.encoding !== undefined) {
    throw refuse("rootPackageEncoding");
  }
  const packageJson = attempt(
    () => parsePackageJson(packageFile.content),
    (cause) => refuse("rootPackageJson", { cause }),
  );
  const { dataSources } = attempt(
    () => readKanbanArtifactConfig(packageJson),
    (cause) => refuse("rootDataSources", { cause }),
  );
  const ownSource = dataSources.find((source) => source.projectId === projectId);
  if (ownSource) throw refuse("selfReference", { sourceId: ownSource.id });

  // The key prefixes are compared by their content, as the two sides are separate objects. In a
  // list the order counts too: `["a", "b"]` does not match `["b", "a"]`.
  const isLocked = (source: KanbanDataSource) =>
    locks.some(
      (lock) =>
        lock.sourceId === source.id &&
        lock.kind === source.kind &&
        lock.projectId === source.projectId &&
        isDeepStrictEqual(lock.keyPrefixes, source.keyPrefixes),
    );
  // The count catches a lock too many, the search a source without one. Two sources with three
  // locks fail on the first; two with two, where one differs in its kind, fail on the second.
  if (locks.length !== dataSources.length || !dataSources.every(isLocked)) {
    throw refuse("locks");
  }
}

function checkContent(member: ProjectGroupMember, refuse: Refuse): void {
  const { projectId, role, files } = member;
  const sourceHash = attempt(
    () => hashWorkflowSourceFiles(files),
    (cause) => refuse("sourceContent", { projectId, cause }),
  );
  // Computed from the files that came, so the member's stated hash is only believed once it
  // agrees. `isPinnedBy` relies on this when it compares the stated one with the lock.
  if (sourceHash !== member.sourceHash) throw refuse("sourceHash", { projectId, role });
}

function isPinnedBy(
  { projectId, version, sourceHash, sourceId }: ProjectGroupMember,
  lock: WorkflowProjectDependencyLock,
): boolean {
  return (
    lock.projectId === projectId &&
    lock.version === version &&
    lock.sourceHash === sourceHash &&
    (sourceId === undefined || lock.sourceId === sourceId)
  );
}

/**
 * Turns whatever `check` throws into the caller's own error, with the first as its cause. Only for
 * synchronous checks: a rejected promise would pass through uncaught.
 */
function attempt<Result>(check: () => Result, explain: (cause: Error) => Error): Result {
  try {
    return check();
  } catch (error) {
    throw explain(error as Error);
  }
}
