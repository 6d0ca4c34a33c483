/** Runs of server projects: the server runs and keeps them, and streams what happens. */
import { isRecord, readFilledString } from "@orvanta/shared/json";
import { isPendingRunOf, readReportConversationId, readRunEnd } from "@orvanta/shared/live-runs";
import { readCurrentTime } from "@orvanta/shared/records";
import type { WorkflowToolPermissionPolicyMap } from "orvanta";
import { readWorkflowToolPermissionPolicies } from "../../model/conversations/index.ts";
import {
  clearServerRunAbortController,
  createCancelledLocalRunRecord,
  createServerRunAbortController,
  isWorkflowExecutionReportWire,
  normalizeWorkflowRunRecord,
  type LocalRunRecord,
  type RuntimeEvent,
} from "../../model/runs/index.ts";
import {
  apiClient,
  createFailedResponse,
  createWorkflowRunError,
  isApiSuccess,
  readWorkflowRunError,
  type ApiResponse,
  type RunStreamCallbacks,
} from "../../server/index.ts";
import { awaitUntoldRun } from "../record/asking-again.ts";
import { createNewestCheck, noteDataOwner, showError, useDesktopStore } from "../record/index.ts";
import { waitFor } from "../record/server-wait.ts";
import { readConversations } from "../turns/index.ts";
import type { RunRequest } from "./request.ts";
import { awaitRunEnd } from "./run-ends.ts";
import { enqueueLocalRuntimeEvent } from "./runtime-events.ts";
import { failRun, findLiveRun, updateRun } from "./update-run.ts";

type SendRun = (callbacks: RunStreamCallbacks, signal: AbortSignal) => Promise<ApiResponse>;

/** After a change of network, a connection may be dead for minutes before anybody says so. */
const SILENCE_MS = 15_000;

/** Settles with the run as it has ended or waits, also when it could not run. */
export function startServerRun(
  request: RunRequest,
  pending: LocalRunRecord,
): Promise<LocalRunRecord> {
  const { args, entrypointId, conversationId, target } = pending;
  // Which version runs is known by the loaded structure; the record only names what was asked for.
  const toolPermissionPolicies = readPolicies(request, { ...pending, resolvedTarget: undefined });
  return followToEnd(request, pending, (callbacks, signal) =>
    apiClient.runStream(request.workflowId, target, args, callbacks, {
      signal,
      entrypointId,
      conversationId,
      toolPermissionPolicies,
    }),
  );
}

/** The same for a run that the page has found under way: it hears nothing of it, and asks how it stands. */
export function followFoundRun(
  request: RunRequest,
  found: LocalRunRecord,
  show: (run: LocalRunRecord) => void,
): Promise<LocalRunRecord> {
  return followToEnd(request, found, async (_callbacks, signal) => {
    const isWanted = () => !signal.aborted;
    const end = awaitUntoldRun(request.workflowId, found.runId, isWanted, show);
    return (await waitFor(end, signal)) ?? createFailedResponse(signal.reason);
  });
}

async function followToEnd(
  request: RunRequest,
  started: LocalRunRecord,
  send: SendRun,
): Promise<LocalRunRecord> {
  try {
    return (await followServerRun(request, started, send)) ?? started;
  } catch (error) {
    const { errCode, errMessage, data } = readWorkflowRunError(error);
    // There the user can sign in.
    if (errCode === 401) showError(errMessage, errCode, { data });
    return failRun(request, started, errMessage);
  }
}

/** Goes on with a run that waits, as `followServerRun` does. */
export function answerServerRun(
  request: RunRequest,
  waiting: LocalRunRecord,
  answer: { requestId: string; values: Record<string, unknown> },
): Promise<LocalRunRecord | undefined> {
  const toolPermissionPolicies = readPolicies(request, waiting);
  return followServerRun(request, waiting, (callbacks, signal) =>
    apiClient.submitUserInputStream(
      request.workflowId,
      waiting.runId,
      { ...answer, toolPermissionPolicies },
      callbacks,
      { signal },
    ),
  );
}

function readPolicies(
  { workflowId, source = "server" }: RunRequest,
  run: Pick<LocalRunRecord, "conversationId" | "entrypointId"> & { resolvedTarget?: string },
): WorkflowToolPermissionPolicyMap {
  const state = useDesktopStore.getState();
  const { conversationId, entrypointId, resolvedTarget } = run;
  return readWorkflowToolPermissionPolicies(
    { ...state, workflowConversations: readConversations(state, source) },
    { workflowId, conversationId, entrypointId, resolvedTarget },
  );
}

/**
 * Fails with the server's reason when it doesn't run the workflow to an end. Answers nothing when somebody else
 * has signed in since: the run belongs to what is no longer shown.
 */
async function followServerRun(
  request: RunRequest,
  started: LocalRunRecord,
  send: SendRun,
): Promise<LocalRunRecord | undefined> {
  const { workflowId, requestId, source } = request;
  const { conversationId } = started;
  const isSameOwner = noteDataOwner();
  const controller = createServerRunAbortController(requestId);
  const { signal } = controller;
  const silence = watchSilence(workflowId);
  const onRuntimeEvent = (event: RuntimeEvent) => {
    if (!isSameOwner() || signal.aborted) return;
    enqueueLocalRuntimeEvent({ projectId: workflowId, requestId, conversationId, source, event });
    silence.begin(event.runId);
  };
  const told = send({ onRuntimeEvent }, signal)
    .finally(silence.end)
    .then((answer) => (answer.errCode === -1 ? awaitUntoldEnd(request, answer, signal) : answer));
  const answer = await awaitRunEnd(requestId, Promise.race([told, silence.untoldEnd]));
  clearServerRunAbortController(requestId, controller);
  if (!isSameOwner()) return undefined;
  // The user has stopped it, and the page has said so at once.
  if (signal.aborted) {
    return createCancelledLocalRunRecord(started, { message: "user_cancelled" });
  }
  // A dead connection would stay, and a browser has few.
  controller.abort();
  if (answer.errCode !== 0) throw createWorkflowRunError(answer);
  const ended = readServerRun(answer.data, workflowId, findLiveRun(request) ?? started);
  updateRun(request, ended);
  return ended;
}

/**
 * A run that has begun goes on when its connection breaks, so the server is asked how it ends. The failure
 * stays where the server doesn't know, or has stopped the run together with the connection.
 */
async function awaitUntoldEnd(
  request: RunRequest,
  failure: ApiResponse,
  signal: AbortSignal,
): Promise<ApiResponse> {
  const run = findLiveRun(request);
  if (run?.status !== "running" || isPendingRunOf(run)) return failure;
  const end = awaitUntoldRun(request.workflowId, run.runId, () => !signal.aborted);
  const answer = await waitFor(end, signal);
  const status = readStatus(answer);
  return answer && status && status !== "aborted" ? answer : failure;
}

/**
 * Asks how a run stands when its connection has told nothing for a while, until that tells something again. The
 * server's answer is there as soon as the run no longer goes on.
 */
function watchSilence(projectId: string) {
  const { promise: untoldEnd, resolve } = Promise.withResolvers<ApiResponse>();
  const startSilence = createNewestCheck();
  let clock: ReturnType<typeof setTimeout> | undefined;
  const begin = (runId: string) => {
    clearTimeout(clock);
    const isSilent = startSilence();
    clock = setTimeout(async () => {
      const answer = await awaitUntoldRun(projectId, runId, isSilent);
      if (!answer) return;
      if (readStatus(answer)) resolve(answer);
      // A server may know only runs that have ended.
      else begin(runId);
    }, SILENCE_MS);
  };
  const end = () => {
    clearTimeout(clock);
    startSilence();
  };
  return { begin, end, untoldEnd };
}

/** How the run stands, where the server says so. */
function readStatus(answer: ApiResponse<Record<string, unknown>> | undefined): string | undefined {
  return answer && isApiSuccess(answer) ? readFilledString(answer.data?.status) : undefined;
}

/** What the server leaves out is known from the run's events. */
function readServerRun(answer: unknown, workflowId: string, live: LocalRunRecord): LocalRunRecord {
  const data = isRecord(answer) ? answer : {};
  const report = isWorkflowExecutionReportWire(data.report)
    ? data.report
    : { ...live.report, endedAt: live.report.endedAt ?? readCurrentTime() };
  const run = normalizeWorkflowRunRecord({ ...live, ...data, report }, workflowId)!;
  const conversationId = readReportConversationId(report) ?? run.conversationId;
  return { ...run, ...readRunEnd(run), conversationId };
}
