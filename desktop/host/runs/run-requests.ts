/** What a page asks of runs: to start one, to answer its question, or to give the question up. */
import { createCancelledWaitingRunRecord } from "@orvanta/shared/cancelled-runs";
import {
  assertLocalProjectDependenciesAvailable,
  getCurrentProjectId,
  readLocalProjectSummary,
  type LocalProjectSummary,
} from "../local-projects/index.ts";
import type { LocalRunRecord } from "../store/types.ts";
import { keepLiveOutputs } from "./live-outputs.ts";
import { createCancelledLocalRunResult, runProcess, USER_CANCELLED } from "./run-process.ts";
import {
  readAssistantTargetFromExternal,
  readScheduleSourceFromLocalRun,
  readToolPermissionPoliciesFromExternal,
} from "./run-record.ts";
import type {
  LocalRunOptions,
  LocalRunRequestOptions,
  LocalRunResult,
  RunHost,
  UserInputSubmission,
} from "./types.ts";
import { readPendingUserInput, readResolvedUserInputs } from "./user-inputs.ts";

interface PreparedRun {
  project: LocalProjectSummary;
  args: string[];
  options: LocalRunOptions;
}

export function startLocalRun(
  host: RunHost,
  projectId: string,
  args: readonly unknown[],
  request: LocalRunRequestOptions = {},
): Promise<LocalRunResult> {
  // Picked one by one: a page must not pass for a schedule, nor choose the id of a run.
  const options: LocalRunOptions = {
    requestId: request.requestId?.trim(),
    entrypointId: request.entrypointId,
    entrypointTitle: request.entrypointTitle,
    conversationId: request.conversationId,
    toolPermissionPolicies: request.toolPermissionPolicies,
    assistantTarget: request.assistantTarget,
    assistantTargetProjectId: request.assistantTargetProjectId,
    runtimeLocale: request.runtimeLocale,
  };
  return runAndStore(host, options.requestId, async (signal) => ({
    project: await readRunnableProject(projectId, signal),
    args: args.map(String),
    options,
  }));
}

/** Runs the workflow again with all answers; it goes on where it had stopped. */
export async function submitLocalWorkflowUserInput(
  host: RunHost,
  projectId: string,
  runId: string,
  { requestId, executionRequestId, values, runtimeLocale }: UserInputSubmission,
): Promise<LocalRunResult> {
  const executionId = executionRequestId?.trim();
  if (!executionId) {
    throw new Error("A resumed local workflow run requires an execution request id.");
  }
  return runAndStore(host, executionId, async (signal) => {
    const { run, question } = readWaitingRun(host, projectId, runId, requestId);
    const project = await readRunnableProject(projectId, signal);
    const answer = {
      requestId: question.requestId,
      nodeName: question.nodeName,
      values: typeof values === "object" && values !== null ? values : {},
      submittedAt: new Date().toISOString(),
    };
    const { entrypointId, entrypointTitle, conversationId, external } = run;
    return {
      project,
      args: run.args,
      options: {
        requestId: executionId,
        runId,
        entrypointId,
        entrypointTitle,
        conversationId,
        resolvedUserInputs: [...(readResolvedUserInputs(run.resolvedUserInputs) ?? []), answer],
        toolPermissionPolicies: readToolPermissionPoliciesFromExternal(external),
        assistantTarget: readAssistantTargetFromExternal(external),
        schedule: readScheduleSourceFromLocalRun(run),
        runtimeLocale,
      },
    };
  });
}

/** A run that waits has no process, so only its record changes. */
export async function cancelLocalWorkflowUserInput(
  host: RunHost,
  projectId: string,
  runId: string,
  { requestId }: { requestId: string },
): Promise<{ cancelled: true; runRecord: LocalRunRecord }> {
  const { run } = readWaitingRun(host, projectId, runId, requestId);
  const cancelled = createCancelledWaitingRunRecord(run, USER_CANCELLED);
  return { cancelled: true, runRecord: await storeAndReconcile(host, projectId, cancelled) };
}

/** Answers the record as it was stored. */
export function storeLocalRun(
  { store }: RunHost,
  projectId: string,
  run: LocalRunRecord,
): Promise<LocalRunRecord> {
  return store.withLocalRunFileReferenceWrite(() => {
    const workflowId = getCurrentProjectId(projectId);
    const database = store.getLocalDesktopStore();
    const kept = keepLiveOutputs(run, () => database.getLocalRunRecord(workflowId, run.runId));
    return database.upsertLocalRunRecord(workflowId, kept);
  });
}

async function storeAndReconcile(
  host: RunHost,
  projectId: string,
  run: LocalRunRecord,
): Promise<LocalRunRecord> {
  const stored = await storeLocalRun(host, projectId, run);
  host.schedules.reconcileLocalWorkflowScheduleRun(stored);
  return stored;
}

/** A request that is cancelled while it is prepared gets an answer, whatever else went wrong with it. */
function runAndStore(
  host: RunHost,
  requestId: string | undefined,
  prepare: (signal: AbortSignal) => Promise<PreparedRun>,
): Promise<LocalRunResult> {
  return host.toolRequests.run(requestId, async (request) => {
    let run: PreparedRun;
    let result: LocalRunResult;
    try {
      run = await prepare(request.signal);
      result = await runProcess(host, request, run.project, run.args, run.options);
    } catch (error) {
      if (request.signal.aborted) return createCancelledLocalRunResult();
      throw error;
    }
    if (!result.runRecord) return result;
    const runRecord = await storeAndReconcile(host, run.project.id, result.runRecord);
    return { ...result, runRecord };
  });
}

async function readRunnableProject(
  projectId: string,
  signal: AbortSignal,
): Promise<LocalProjectSummary> {
  signal.throwIfAborted();
  const project = await readLocalProjectSummary(projectId);
  await assertLocalProjectDependenciesAvailable(projectId, { signal });
  return project;
}

function readWaitingRun(host: RunHost, projectId: string, runId: string, requestId: string) {
  const workflowId = getCurrentProjectId(projectId);
  const run = host.store.getLocalDesktopStore().getLocalRunRecord(workflowId, runId);
  if (!run) throw new Error(`Local run "${runId}" was not found.`);
  const question = readPendingUserInput(run.pendingUserInput);
  if (run.status !== "waiting_for_input" || !question) {
    throw new Error(`Local run "${runId}" is not waiting for user input.`);
  }
  if (question.requestId !== requestId?.trim()) {
    throw new Error(`Local run "${runId}" is waiting for a different input request.`);
  }
  return { run, question };
}
