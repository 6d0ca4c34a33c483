/** What the server sends of a project group, and how its problems are told. */
import type { MessageKey } from "@orvanta/shared/i18n";
import { isRecord, tryParseJson } from "@orvanta/shared/json";
import type { WorkflowProjectDependencyLock } from "@orvanta/shared/project-dependency-locks";
import {
  checkProjectGroup,
  type CheckedProjectGroup,
  type ProjectGroupMember,
  type ProjectGroupProblem,
  type ProjectGroupProblemDetails,
} from "@orvanta/shared/project-groups";
import type { WorkflowSourceFile } from "@orvanta/shared/source-files";
import { createCliError } from "../../cli-error.ts";
import { createUnexpectedAnswerError } from "../server/response.ts";

/**
 * The name is used for the folder and for messages; projects are matched by their id.
 */
export interface DownloadedProject extends ProjectGroupMember {
  projectName: string;
}

/**
 * This is the form the server is expected to send. Treat a value as unproven until
 * checkProjectGroupDownload has accepted it.
 */
export interface ProjectGroupDownload {
  rootProjectId: string;
  rootVersion: string;
  projects: DownloadedProject[];
  /** The board's published locks. */
  dependencies: WorkflowProjectDependencyLock[];
  /** What the server does not deliver. */
  skippedDependencies: { dependency: WorkflowProjectDependencyLock }[];
}

/**
 * Resolves to the members and the locks marked as included, which materializing works from, and
 * rejects at the first broken rule.
 */
export async function checkProjectGroupDownload(
  download: ProjectGroupDownload,
): Promise<CheckedProjectGroup<DownloadedProject>> {
  // The form comes first, because the later checks read fields such as files and content as if
  // their types were certain.
  assertExpectedForm(download);
  return checkProjectGroup(download, { refuse, checkPackage });
}

/** Where there is none, the cause says it all. */
const MESSAGES: Record<ProjectGroupProblem, MessageKey<"cli"> | undefined> = {
  rootProjectId: "projectGroupDownloadInvalidRootId",
  rootCount: "projectGroupDownloadRootCountInvalid",
  rootVersion: "projectGroupDownloadRootVersionMismatch",
  rootPackageEncoding: "projectGroupDownloadRootPackageUtf8",
  rootPackageJson: "projectGroupDownloadRootPackageInvalidJson",
  rootDataSources: undefined,
  rootSourceId: "projectGroupDownloadRootSourceIdForbidden",
  selfReference: "projectGroupDownloadSelfReference",
  locks: "projectGroupDownloadLockMismatch",
  projectId: "projectGroupDownloadInvalidOrDuplicateProjectId",
  filePath: undefined,
  duplicateFile: "projectGroupDownloadDuplicateFile",
  hostData: "projectGroupDownloadForbiddenHostData",
  sourceContent: undefined,
  sourceHash: "projectGroupDownloadSourceHashMismatch",
  undeclaredDependency: "projectGroupDownloadUndeclaredDependency",
};

/**
 * Returns the error for a problem and does not throw it; checkProjectGroup receives this function
 * as a callback.
 */
function refuse(
  problem: ProjectGroupProblem,
  { projectId, sourceId, filePath, role, cause }: ProjectGroupProblemDetails = {},
): Error {
  const key = MESSAGES[problem];
  // Problems without a message of their own need a cause. The path "../x" thus yields exactly the
  // error of the path check, with nothing wrapped around it.
  if (!key) return cause!;
  // Quoting makes odd characters in server text visible, as in "Index.HTML" with its quotes. A
  // detail that was not given stays undefined.
  return createCliError(key, {
    projectId: JSON.stringify(projectId),
    sourceId: JSON.stringify(sourceId),
    path: JSON.stringify(filePath),
    role,
  });
}

/** Its type is looked at when it is written. */
function checkPackage({ projectId, role, files }: DownloadedProject): void {
  const file = files.find(({ path }) => path === "package.json");
  // Plain text carries no encoding field, so any value there, base64 included, is refused.
  if (!file || file.encoding !== undefined) {
    throw createCliError("projectGroupDownloadPackageUtf8", { role });
  }
  // JSON has no undefined, so that result means the text did not parse. Text such as null or 5
  // does parse, and is turned away by the next test.
  const packageJson = tryParseJson(file.content);
  if (packageJson === undefined) {
    throw createCliError("projectGroupDownloadPackageInvalidJson", { role });
  }
  // The id inside the package must equal the one the server states, since later runs recognise a
  // project on disk by its package.json.
  if (!isRecord(packageJson) || packageJson.id !== projectId) {
    throw createCliError("projectGroupDownloadedPackageIdMismatch", {
      projectId: JSON.stringify(projectId),
    });
  }
}

/**
 * Looks only at the two lists that are walked here and in the command's report. The root id, root
 * version and locks are left to checkProjectGroup.
 */
function assertExpectedForm({ projects, skippedDependencies }: ProjectGroupDownload): void {
  const isExpected =
    Array.isArray(projects) &&
    projects.every(isDownloadedProject) &&
    Array.isArray(skippedDependencies) &&
    skippedDependencies.every((skipped) => isRecord(skipped) && isRecord(skipped.dependency));
  // A missing skippedDependencies ends here as an unexpected format, before the report would try
  // to filter it.
  if (!isExpected) throw createUnexpectedAnswerError();
}

function isDownloadedProject(project: unknown): boolean {
  if (!isRecord(project)) return false;
  // The default lets a project without a source id pass the text test. It does not apply to null,
  // which is refused.
  const { projectId, projectName, version, sourceHash, sourceId = "", role, files } = project;
  return (
    [projectId, projectName, version, sourceHash, sourceId].every(isText) &&
    (role === "root" || role === "dependency") &&
    isSourceFileList(files)
  );
}

/**
 * Also guards drafts. An empty list passes, so a caller that needs files must test the length
 * itself, as writeDraft does. The encoding is not looked at.
 */
export function isSourceFileList(files: unknown): files is WorkflowSourceFile[] {
  return (
    Array.isArray(files) &&
    files.every((file) => isRecord(file) && isText(file.path) && isText(file.content))
  );
}

function isText(value: unknown): value is string {
  return typeof value === "string";
}
