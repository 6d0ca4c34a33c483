/** What a page asks of runs: to start one, to answer its question, or to give the question up. */
import { createCancelledWaitingRunRecord } from "@orvanta/shared/cancelled-runs";
import {
  createLiveLocalRunRecord,
  createPendingRunId,
  createResumingWaitingRunRecord,
  readScheduleSourceFromLocalRun,
  withRunReport,
} from "@orvanta/shared/live-runs";
import { readCurrentTime } from "@orvanta/shared/records";
import {
  assertLocalProjectDependenciesAvailable,
  readLocalProjectSummary,
  type LocalProjectSummary,
} from "../local-projects/index.ts";
import type { LocalRunRecord } from "../store/types.ts";
import { removeDeletedMemory } from "./deleted-memory.ts";
import { followAndStore, storeRun, type PreparedRun } from "./follow-run.ts";
import type { LiveLocalRun } from "./live-run.ts";
import { USER_CANCELLED } from "./run-process.ts";
import {
  readAssistantTargetFromExternal,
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

/**
 * The live run is made before its project is read: the project follows in the prepare callback, so
 * a run has its record and request id while the reading still goes on.
 */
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
  // The id of the message goes beside the options, not in them. It counts only together with a
  // conversation id; without one, createLiveRun adds no answer.
  const run = createLiveRun(projectId, args.map(String), options, request.answerMessageId);
  // The process gets the args from the record, so both hold the same strings: a page that sends 5
  // has "5" in both.
  return runForPage(host, run, options.requestId, async (signal) => ({
    project: await readRunnableProject(projectId, signal),
    args: run.runRecord.args,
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
  // This id is for the new process, not for the question. A blank one such as "  " is refused
  // before the store is read; there is no random id in its place, as createLiveRun would give.
  const executionId = executionRequestId?.trim();
  if (!executionId) {
    throw new Error("A resumed local workflow run requires an execution request id.");
  }
  // Throws unless the run waits with just this question, so below here the question and the
  // submission belong together.
  const { run, question } = readWaitingRun(host, projectId, runId, requestId);
  // The ids come from the stored question, and the page gives only the values. Text, a number or
  // null in their place becomes an empty object.
  const answer = {
    requestId: question.requestId,
    nodeName: question.nodeName,
    values: typeof values === "object" && values !== null ? values : {},
    submittedAt: new Date().toISOString(),
  };
  // The message in which the run answers a conversation is kept when it goes on. Only its request
  // id changes, to that of the new process. Without a waiting live run or an answer this stays
  // undefined.
  const said = host.liveRuns.findWaiting(runId)?.answer;
  const live: LiveLocalRun = {
    projectId,
    requestId: executionId,
    runRecord: createResumingWaitingRunRecord(withRunReport(run), executionId),
    answer: said && { ...said, message: { ...said.message, requestId: executionId } },
  };
  // The project is read anew, so what was changed in it while the question waited counts for this
  // attempt.
  return runForPage(host, live, executionId, async (signal) => {
    const project = await readRunnableProject(projectId, signal);
    const { entrypointId, entrypointTitle, conversationId, external } = run;
    // The process starts with the stored args and all answers, the new one last: after "cave", an
    // answer "open" makes a list of two. The same run id keeps it one run, and the earlier token
    // usage lets the count go on. Policies, assistant target and schedule come from the record, as
    // the submission has none of them; only the locale is the page's own.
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
        earlierTokenUsage: run.report?.tokenUsage?.run,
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
  // Fails also when an answer has been sent already and its process is under way.
  const { run } = readWaitingRun(host, projectId, runId, requestId);
  const cancelled = createCancelledWaitingRunRecord(run, USER_CANCELLED);
  const live = host.liveRuns.findWaiting(runId);
  // What storeRun returns goes on to the schedule and the page, so both get the record as it was
  // stored.
  const runRecord = await storeRun(host, projectId, cancelled, live);
  host.schedules.reconcileLocalWorkflowScheduleRun(runRecord);
  await removeDeletedMemory(host);
  return { cancelled: true, runRecord };
}

/** Runs a project to its end, whoever has asked for it. The answer holds the record as it was stored. */
export function runLocalProject(
  host: RunHost,
  project: LocalProjectSummary,
  args: string[],
  options: LocalRunOptions,
): Promise<LocalRunResult> {
  // The project has been read by the caller, so the callback has nothing to wait for and takes no
  // signal. Unlike runForPage, this neither settles a schedule nor removes deleted memory.
  const run = createLiveRun(project.id, args, options);
  return followAndStore(host, run, options.requestId, async () => ({ project, args, options }));
}

/** The application that ends waits for all of it, and closes its database then. */
function runForPage(
  host: RunHost,
  run: LiveLocalRun,
  requestId: string | undefined,
  prepare: (signal: AbortSignal) => Promise<PreparedRun>,
): Promise<LocalRunResult> {
  // Storing, settling the schedule and the removal all happen inside this callback, so the wait at
  // the end covers them too.
  return host.toolRequests.run(undefined, async () => {
    try {
      const result = await followAndStore(host, run, requestId, prepare);
      // A run that was cancelled before its process started has no record, and then there is
      // nothing to settle.
      if (result.runRecord) host.schedules.reconcileLocalWorkflowScheduleRun(result.runRecord);
      return result;
    } finally {
      // Done also when the run was refused or has failed.
      await removeDeletedMemory(host);
    }
  });
}

/** The run as it stands before its process has told anything. */
function createLiveRun(
  projectId: string,
  args: string[],
  options: LocalRunOptions,
  answerMessageId?: string,
): LiveLocalRun {
  const { conversationId } = options;
  // With || an empty id, as trimming leaves of blanks, also gets a random one. The record's
  // clientRequestId keeps what the caller gave, so it can be absent while requestId is set.
  const requestId = options.requestId || crypto.randomUUID();
  // Read once, so the run and its message begin at the same time.
  const startedAt = readCurrentTime();
  // The pending run id stands after the spread options and so replaces a run id in them. The
  // schedule is spread last, and its fields win over those of the same name. An answer, still
  // empty and "running", is added only when both conversation and message are known.
  return {
    projectId,
    requestId,
    runRecord: {
      ...createLiveLocalRunRecord({
        ...options,
        runId: createPendingRunId(requestId),
        workflowName: projectId,
        args,
        startedAt,
        clientRequestId: options.requestId,
      }),
      ...options.schedule,
    },
    ...(conversationId &&
      answerMessageId && {
        answer: {
          conversationId,
          message: {
            id: answerMessageId,
            role: "assistant",
            content: "",
            items: [],
            status: "running",
            createdAt: startedAt,
            updatedAt: startedAt,
            requestId,
          },
        },
      }),
  };
}

async function readRunnableProject(
  projectId: string,
  signal: AbortSignal,
): Promise<LocalProjectSummary> {
  // A run that was cancelled before this point doesn't touch the project. The summary takes no
  // signal, so a later cancellation can take effect only in the check of the dependencies, which
  // gets it.
  signal.throwIfAborted();
  const project = await readLocalProjectSummary(projectId);
  await assertLocalProjectDependenciesAvailable(projectId, { signal });
  return project;
}

/**
 * Reads the run from the store, so a question can be answered or given up after a restart too. It
 * throws for a run that isn't there, one that doesn't wait, and one that waits with another
 * question, in this order.
 */
function readWaitingRun(host: RunHost, projectId: string, runId: string, requestId: string) {
  const run = host.store.getLocalDesktopStore().getLocalRunRecord(projectId, runId);
  if (!run) throw new Error(`Local run "${runId}" was not found.`);
  const question = readPendingUserInput(run.pendingUserInput);
  // After an answer, the store has the question until the run has told something.
  const isWaiting = run.status === "waiting_for_input" && !host.liveRuns.isUnderWay(runId);
  // A run with the right status is refused too when its stored question lacks a request id, node
  // name or title.
  if (!isWaiting || !question) {
    throw new Error(`Local run "${runId}" is not waiting for user input.`);
  }
  // Only the id that the page sends is trimmed, so " q1 " fits a stored "q1". This keeps a page
  // that still shows an earlier question from answering the present one.
  if (question.requestId !== requestId?.trim()) {
    throw new Error(`Local run "${runId}" is waiting for a different input request.`);
  }
  return { run, question };
}
