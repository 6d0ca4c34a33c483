/**
 * What the next version will be like. As long as the user has not chosen otherwise, it is like the last one:
 * what follows from that is worked out each time, and only the user's own choices are kept.
 */
import type { WorkflowProjectDependencyLock } from "@orvanta/shared/project-dependency-locks";
import type { WorkflowProjectType } from "@orvanta/shared/project-types";
import type { WorkflowVersionExecutionTargets } from "../../model/projects/index.ts";
import { createDefaultWorkflowVersionExecutionTargets } from "../../model/publishing/index.ts";
import type { PublishOptions } from "../../store/index.ts";

type DesktopPlatform = WorkflowVersionExecutionTargets["desktop"][number];

/** A data source that a board declares, with what is known of the project behind it. */
export interface PublishDependency {
  sourceId: string;
  projectId: string;
  keyPrefixes: string[];
  projectName?: string;
  /** Absent when the project is not on this machine. */
  localPath?: string;
  serverAvailable: boolean;
  /** The newest one that the server has. */
  latestVersion?: string;
  /** Whether that is what the files here were published as, or were fetched from. */
  isLatestHere?: boolean;
  sourceDownloadAllowed: boolean;
  /** Absent as long as the server has not said. */
  dataGrantManageAllowed?: boolean;
  dataAuthorized: boolean;
  dataInitialized: boolean;
}

/** Of the latest version. */
export interface PreviousPublishSettings {
  version: string;
  sourceMode: "bundled" | "source";
  executionTargets: WorkflowVersionExecutionTargets;
  dependencies: WorkflowProjectDependencyLock[];
}

export interface ReleaseChoices {
  keepsSource?: boolean;
  /** `isLocal`: on machines with the system of this one. */
  targets?: { server: boolean; isLocal: boolean };
  /** By their source ids. */
  dependencies?: { included: string[]; granted: string[] };
}

export interface ReleasePlan extends Required<ReleaseChoices> {
  /** The sources are kept whatever the user would like. */
  needsSource: boolean;
  isGroup: boolean;
  /** Where the version could run nowhere. */
  hasNoTarget: boolean;
  /** How many of the projects behind a board stand in its way. */
  unresolvedCount: number;
}

export interface ReleaseContext {
  projectType: WorkflowProjectType;
  /** Null on a system for which no version can be published. */
  desktopPlatform: DesktopPlatform | null;
  previous?: PreviousPublishSettings;
  dependencies: PublishDependency[];
}

export function planRelease(context: ReleaseContext, choices: ReleaseChoices): ReleasePlan {
  const { projectType, previous, dependencies: rows } = context;
  const isBoard = projectType === "kanban";
  const targets = choices.targets ?? readPreviousTargets(context);
  const dependencies = choices.dependencies ?? {
    included: listSourceIds(rows, (row) => isIncludedByDefault(row, previous)),
    granted: listSourceIds(rows, isGrantedByDefault),
  };
  const { included, granted } = dependencies;
  const isGroup = rows.some(
    ({ sourceId, dataAuthorized }) =>
      included.includes(sourceId) || (!dataAuthorized && granted.includes(sourceId)),
  );
  const needsSource = isBoard || isGroup || targets.isLocal;
  return {
    targets: { server: targets.server && !isBoard, isLocal: targets.isLocal },
    dependencies,
    isGroup,
    needsSource,
    keepsSource: needsSource || (choices.keepsSource ?? previous?.sourceMode === "source"),
    hasNoTarget: !isBoard && !targets.server && !targets.isLocal,
    unresolvedCount: rows.filter((row) => !isResolved(row, dependencies)).length,
  };
}

function readPreviousTargets({ projectType, previous, desktopPlatform }: ReleaseContext) {
  const { server, desktop } =
    previous?.executionTargets ?? createDefaultWorkflowVersionExecutionTargets(projectType);
  return { server, isLocal: desktopPlatform !== null && desktop.includes(desktopPlatform) };
}

function listSourceIds(
  rows: readonly PublishDependency[],
  isChosen: (row: PublishDependency) => boolean,
): string[] {
  return rows.filter(isChosen).map(({ sourceId }) => sourceId);
}

/** What has a newer version since may be a colleague's work: the files here don't take its place unasked. */
function isIncludedByDefault(
  row: PublishDependency,
  previous: PreviousPublishSettings | undefined,
): boolean {
  const { sourceId, projectId, localPath, serverAvailable, latestVersion, isLatestHere } = row;
  const lock = previous?.dependencies.find((one) => one.sourceId === sourceId);
  const wasIncluded = lock?.projectId === projectId && lock.delivery === "included";
  const isNewest = isLatestHere || (lock?.version !== undefined && lock.version === latestVersion);
  return (wasIncluded && isNewest) || (localPath !== undefined && !serverAvailable);
}

function isGrantedByDefault(row: PublishDependency): boolean {
  const { dataAuthorized, serverAvailable, localPath } = row;
  const isSomewhere = serverAvailable || localPath !== undefined;
  return dataAuthorized || (isSomewhere && !isOthersProject(row));
}

/** On the server, where the account may not say who reads its data. */
export function isOthersProject(row: PublishDependency): boolean {
  return row.serverAvailable && row.dataGrantManageAllowed === false;
}

/** Whether the board will find the project on the server, and may read its data. */
function isResolved(
  { sourceId, localPath, serverAvailable, dataAuthorized }: PublishDependency,
  { included, granted }: ReleasePlan["dependencies"],
): boolean {
  const isThere = included.includes(sourceId) ? localPath !== undefined : serverAvailable;
  return isThere && (dataAuthorized || granted.includes(sourceId));
}

/** The plan as the store takes it. */
export function createPublishOptions(
  { dependencies: rows, desktopPlatform }: ReleaseContext,
  { targets, keepsSource, dependencies: { included, granted } }: ReleasePlan,
  releaseLog: string,
): PublishOptions {
  const dependencies = rows.flatMap(({ sourceId, projectId, localPath }) =>
    included.includes(sourceId) && localPath !== undefined
      ? [{ sourceId, projectId, path: localPath }]
      : [],
  );
  // The server keeps one grant for each project, which must name all that the board reads of it.
  const projects = rows
    .filter(({ sourceId, dataAuthorized }) => !dataAuthorized && granted.includes(sourceId))
    .map(({ projectId }) => projectId);
  const dataGrants = rows
    .filter(({ projectId }) => projects.includes(projectId))
    .map(({ sourceId, projectId, keyPrefixes }) => ({
      sourceId,
      projectId,
      keyPrefixes: [...keyPrefixes],
    }));
  return {
    releaseLog: releaseLog.trim(),
    sourceMode: keepsSource ? "source" : "bundled",
    executionTargets: {
      server: targets.server,
      desktop: targets.isLocal && desktopPlatform !== null ? [desktopPlatform] : [],
    },
    ...(dependencies.length > 0 && { dependencies }),
    ...(dataGrants.length > 0 && { dataGrants }),
  };
}
