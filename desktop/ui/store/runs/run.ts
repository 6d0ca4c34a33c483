/** Starts runs of the selected project, carries them to their end, and stops them. */
import { getCurrentLocale, translateDesktop, translateOrvantaError } from "@orvanta/shared/i18n";
import type { LocalRunAnswer } from "../../../host/runs/types.ts";
import { createId, readCurrentTime } from "@orvanta/shared/records";
import { readWorkflowToolPermissionPolicies } from "../../model/conversations/index.ts";
import {
  createCancelledLocalRunRecord,
  createFailedLocalRunRecord,
  createFallbackLocalRunReport,
  createLiveLocalRunRecord,
  createPendingRunId,
  createRunRemovalPatch,
  findProjectOfRun,
  findRuntimeEventRunRecord,
  normalizeWorkflowRunRecord,
  readWorkflowRunRequestId,
  type LocalRunRecord,
} from "../../model/runs/index.ts";
import { ensureSavedBeforeAction, hasUnsavedChanges } from "../files/index.ts";
import { showRun } from "../history/index.ts";
import { readSelectedProject } from "../projects/index.ts";
import { putRun } from "./put-run.ts";
import { flushPendingRuntimeEvents } from "./runtime-events.ts";
import { showError, useDesktopStore } from "../record/index.ts";

/** The project that runs, and the id by which its run is known until it tells its own. */
export interface RunRequest {
  workflowId: string;
  requestId: string;
}

/** Settles when the run has ended or waits for the user. The store shows it from the first moment. */
export async function run(args: string[], entrypointId?: string): Promise<void> {
  // What runs is what is saved.
  const action = translateDesktop("actionRunProject");
  if (hasUnsavedChanges() && !(await ensureSavedBeforeAction(action))) return;
  const { selectedWorkflow: workflowId } = useDesktopStore.getState();
  const request = { workflowId, requestId: createId("run") };
  const pending = createPendingRun(request, { args, entrypointId });
  showRun(pending);
  await startRun(request, pending);
}

export function createPendingRun(
  { workflowId, requestId }: RunRequest,
  input: { args: string[]; entrypointId?: string; conversationId?: string },
): LocalRunRecord {
  const state = useDesktopStore.getState();
  const entrypoints = state.structure?.structure.entrypoints ?? [];
  return createLiveLocalRunRecord({
    ...input,
    runId: createPendingRunId(requestId),
    workflowName: readSelectedProject(state)?.name ?? workflowId,
    entrypointTitle: entrypoints.find(({ id }) => id === input.entrypointId)?.title,
    startedAt: readCurrentTime(),
    clientRequestId: requestId,
  });
}

/** Answers the record of the run's end. The message of a conversation is named by its id. */
export function startRun(
  request: RunRequest,
  pending: LocalRunRecord,
  answerMessageId?: string,
): Promise<LocalRunRecord> {
  const { args, entrypointId, entrypointTitle, conversationId } = pending;
  const { workflowId, requestId } = request;
  updateRun(request, pending);
  const answer = window.orvantaDesktop.runLocalProject(workflowId, args, {
    entrypointId,
    entrypointTitle,
    conversationId,
    answerMessageId,
    requestId,
    toolPermissionPolicies: readWorkflowToolPermissionPolicies(useDesktopStore.getState(), {
      workflowId,
      conversationId,
      entrypointId,
    }),
    runtimeLocale: getCurrentLocale(),
  });
  return followStartedRun(request, pending, answer);
}

/** A run that could not even start ends as a failed one. */
export async function followStartedRun(
  request: RunRequest,
  started: LocalRunRecord,
  answer: Promise<LocalRunAnswer>,
): Promise<LocalRunRecord> {
  try {
    return await followRun(request, started, answer);
  } catch (error) {
    const failed = createFailedLocalRunRecord(started, {
      status: "failed",
      errMessage: translateOrvantaError(error),
      endedAt: readCurrentTime(),
    });
    updateRun(request, failed);
    return failed;
  }
}

/** The runs that the host has not answered yet, by request. */
const answers = new Map<string, Promise<unknown>>();

/**
 * A question is shown as soon as it is asked, a moment before the run has ended and can be answered.
 * Settles when that is done.
 */
export async function waitForRunEnd(run: LocalRunRecord): Promise<void> {
  await answers.get(readWorkflowRunRequestId(run) ?? "")?.catch(() => {
    // Whoever follows the run tells of it.
  });
}

/** Waits for the host's answer about a run. Its record takes the place of what the page has gathered. */
export async function followRun(
  request: RunRequest,
  started: LocalRunRecord,
  answer: Promise<LocalRunAnswer>,
): Promise<LocalRunRecord> {
  const { workflowId, requestId } = request;
  answers.set(requestId, answer);
  try {
    const { runRecord, storageFailure, ...result } = await answer;
    const stored = runRecord && { ...result, ...runRecord };
    const record =
      normalizeWorkflowRunRecord(stored, workflowId, { allowLocalReportStored: true }) ??
      createUnstoredRun(started, result);
    updateRun(request, record);
    if (storageFailure) {
      showError(translateDesktop("runNotStored", { reason: storageFailure }));
    }
    return record;
  } finally {
    answers.delete(requestId);
  }
}

/** For a run that was stopped before it had begun: the host keeps nothing of it. */
function createUnstoredRun(started: LocalRunRecord, result: LocalRunAnswer): LocalRunRecord {
  const { exitCode, stdout, stderr } = result;
  const report = createFallbackLocalRunReport({
    ...started,
    ...result,
    startedAt: started.createdAt,
    endedAt: readCurrentTime(),
  });
  const { runId, status, durationMs } = report;
  return { ...started, runId, status, durationMs, exitCode, stdout, stderr, report };
}

/** Puts the record in place of what stood for the run, and shows it where that was shown. */
export function updateRun(request: RunRequest, record: LocalRunRecord): void {
  // What still waits belongs to the record before this one.
  flushPendingRuntimeEvents();
  useDesktopStore.setState((state) => {
    const { requestId } = request;
    const workflowId = findProjectOfRun(state, request.workflowId, { requestId });
    // The run of a process that died before it told anything has another id afterwards.
    const known = findRuntimeEventRunRecord(state, workflowId, { requestId });
    const others = known
      ? { ...state, ...createRunRemovalPatch(state, workflowId, known.runId) }
      : state;
    return putRun(others, workflowId, record, requestId);
  });
}

/** The run counts as stopped at once; the host's record follows when its process has ended. */
export function cancelWorkflowRun(runId: string): void {
  flushPendingRuntimeEvents();
  const state = useDesktopStore.getState();
  const workflowId = state.selectedWorkflow;
  const live = findRuntimeEventRunRecord(state, workflowId, { runId });
  const requestId = readWorkflowRunRequestId(live);
  if (live?.status !== "running" || !requestId) return;
  const cancelled = createCancelledLocalRunRecord(live, { message: "user_cancelled" });
  updateRun({ workflowId, requestId }, cancelled);
  window.orvantaDesktop.cancelOrvantaCli(requestId).catch(() => {
    // The run's own answer tells how it has ended.
  });
}
