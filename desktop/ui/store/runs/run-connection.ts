/** The connection over which a server tells how a run goes on. It may break, or be dead without a word. */
import { readFilledString } from "@orvanta/shared/json";
import { isPendingRunOf } from "@orvanta/shared/live-runs";
import type { LocalRunRecord, RuntimeEvent } from "../../model/runs/index.ts";
import { isApiSuccess, type ApiResponse, type RunStreamCallbacks } from "../../server/index.ts";
import { awaitUnseenRun } from "../record/asking-again.ts";
import { createNewestCheck, noteDataOwner } from "../record/index.ts";
import { waitFor } from "../record/server-wait.ts";
import { askServerToStop } from "./ask-server-to-stop.ts";
import type { RunRequest } from "./request.ts";
import { enqueueLocalRuntimeEvent } from "./runtime-events.ts";
import { findLiveRun } from "./update-run.ts";

export type SendRun = (callbacks: RunStreamCallbacks, signal: AbortSignal) => Promise<ApiResponse>;

/** After a change of network, minutes may pass before anybody says that the connection is dead. */
const SILENCE_MS = 15_000;

/** So long the page waits for a run to begin that the user has stopped by then. */
const START_MS = 60_000;

/**
 * Takes in what the run tells, until the server has answered how it ends or waits. Nothing as soon as the signal says
 * that nobody wants to know it any more.
 */
export async function awaitAnswer(
  request: RunRequest,
  started: LocalRunRecord,
  send: SendRun,
  signal: AbortSignal,
): Promise<ApiResponse | undefined> {
  const { workflowId, requestId, source } = request;
  const { conversationId } = started;
  const isSameOwner = noteDataOwner();
  const connection = new AbortController();
  const silence = watchSilence(workflowId);
  // A browser has few connections, and dead ones would stay.
  const hangUp = () => {
    silence.end();
    connection.abort();
  };
  let runId = isPendingRunOf(started) ? undefined : started.runId;
  const onRuntimeEvent = (event: RuntimeEvent) => {
    if (connection.signal.aborted) return;
    ({ runId } = event);
    if (isSameOwner()) {
      enqueueLocalRuntimeEvent({ projectId: workflowId, requestId, conversationId, source, event });
      if (!signal.aborted) return;
      void askServerToStop({ workflowId, source: "server" }, runId);
    }
    hangUp();
  };
  const onMove = () => {
    if (runId && !connection.signal.aborted) silence.begin(runId);
  };
  // The server can't be told to stop a run before its first event has named it.
  signal.addEventListener("abort", () => {
    if (runId) hangUp();
    else AbortSignal.timeout(START_MS).addEventListener("abort", hangUp);
  });
  const told = send({ onRuntimeEvent, onMove }, connection.signal)
    .finally(hangUp)
    .then((answer) => (answer.errCode === -1 ? awaitUntoldEnd(request, answer, signal) : answer));
  const answer = await waitFor(Promise.race([told, silence.untoldEnd]), signal);
  if (answer) hangUp();
  return answer;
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
  const end = awaitUnseenRun(request.workflowId, run.runId, () => !signal.aborted);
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
      const answer = await awaitUnseenRun(projectId, runId, isSilent);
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
