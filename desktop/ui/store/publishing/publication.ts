/** One publishing from the press of the button to its end. */
import { translateDesktop } from "@orvanta/shared/i18n";
import type { LocalProjectSummary } from "../../../host/local-projects/types.ts";
import type { WorkflowVersionExecutionTargets } from "../../model/projects/index.ts";
import {
  assertWorkflowExecutionTargetsSourceMode,
  createDefaultWorkflowVersionExecutionTargets,
  createPublishRequestId,
  normalizeWorkflowVersionExecutionTargets,
} from "../../model/publishing/index.ts";
import type { ApiResponse } from "../../server/index.ts";
import { showFailure } from "../projects/index.ts";
import { showError, useDesktopStore } from "../record/index.ts";
import { isPublishRequestCurrent } from "../versions/index.ts";
import { checkPublishable } from "./refusal.ts";

export interface PublishOptions {
  releaseLog?: string;
  /** "source" also keeps the sources, for those who may download them. */
  sourceMode?: "bundled" | "source";
  executionTargets?: WorkflowVersionExecutionTargets;
  /** The projects on this machine that a board takes along, by the sources that read their data. */
  dependencies?: { sourceId: string; projectId: string; path: string }[];
  /** The sources whose data the server lets the board read from now on. */
  dataGrants?: { sourceId: string; projectId: string; keyPrefixes: string[] }[];
}

export interface Publication extends Required<PublishOptions> {
  /** Also that of its commands of the command-line tool. */
  requestId: string;
  /** Becomes another one where the server gives the project a new id. */
  projectId: string;
  projectName: string;
  /** Aborted by the user, or by the next publishing. */
  signal: AbortSignal;
}

let running = new AbortController();

export function abortPublication(): void {
  running.abort();
}

/** Nothing where the open project can't be published like this; the output says why. */
export function beginPublication(options: PublishOptions): Publication | undefined {
  const { selectedWorkflow, selectedWorkflowName, localProjects } = useDesktopStore.getState();
  if (!selectedWorkflow) return undefined;
  const refusal = checkPublishable();
  if (refusal && refusal.errCode !== 401) return refuse(refusal);
  const project = localProjects.find(({ id }) => id === selectedWorkflow)!;
  // What is wrong with the options is told before anybody has to sign in.
  const release = readRelease(project, options);
  if (!release) return undefined;
  if (refusal) return refuse(refusal);

  abortPublication();
  running = new AbortController();
  return {
    ...release,
    requestId: createPublishRequestId(project.id),
    projectId: project.id,
    projectName: selectedWorkflowName || project.id,
    releaseLog: options.releaseLog?.trim() ?? "",
    dependencies: options.dependencies ?? [],
    dataGrants: options.dataGrants ?? [],
    signal: running.signal,
  };
}

function refuse(refusal: ApiResponse): undefined {
  showFailure(refusal);
}

function readRelease({ projectType }: LocalProjectSummary, options: PublishOptions) {
  try {
    const executionTargets = normalizeWorkflowVersionExecutionTargets(
      options.executionTargets ?? createDefaultWorkflowVersionExecutionTargets(projectType),
      projectType,
    );
    const { desktop } = executionTargets;
    const { desktopPlatform } = window.orvantaDesktop;
    if (desktop.some((platform) => platform !== desktopPlatform)) {
      throw new Error(translateDesktop("publishDesktopTargetMismatch"));
    }
    const sourceMode = options.sourceMode ?? (desktop.length > 0 ? "source" : "bundled");
    assertWorkflowExecutionTargetsSourceMode(executionTargets, sourceMode);
    return { executionTargets, sourceMode };
  } catch (error) {
    showError(error, 400);
    return undefined;
  }
}

/** A board that brings its projects along, or is to read their data, is published by the tool in one go. */
export function isProjectGroup({ dependencies, dataGrants }: Publication): boolean {
  return dependencies.length > 0 || dataGrants.length > 0;
}

export function isCurrent({ requestId, signal }: Publication): boolean {
  return !signal.aborted && isPublishRequestCurrent(requestId);
}

/** Waits for a part of the work. Fails when the user has stopped it meanwhile, or has begun another one. */
export async function continueAfter<Result>(
  publication: Publication,
  work: Promise<Result>,
): Promise<Result> {
  const result = await work;
  if (!isCurrent(publication)) throw new Error("The publishing has been stopped.");
  return result;
}
