/** Runs releases, each in a process of its own, and keeps their records from the first moment. */
import { randomUUID } from "node:crypto";
import { once } from "node:events";
import { createInterface } from "node:readline";
import { text } from "node:stream/consumers";
import { createCancelledWaitingRunRecord } from "@orvanta/shared/cancelled-runs";
import {
  applyRuntimeEventToRunRecord,
  createLiveLocalRunRecord,
  createResumingWaitingRunRecord,
  type LiveRunRecord,
  type RuntimeEvent,
} from "@orvanta/shared/live-runs";
import { ORVANTA_DESKTOP_RUNTIME_EVENT_PREFIX } from "@orvanta/shared/run-process";
import { ReportFinder } from "@orvanta/shared/run-report";
import type { WorkflowToolPermissionPolicyMap } from "orvanta";
import { ApiFailure, type EndpointRequest } from "../endpoint.ts";
import type { ServerState } from "../state.ts";
import { startReleaseProcess } from "./release-process.ts";
import { resolveTarget } from "./store.ts";

/** What a client asks for. */
export interface RunRequest {
  /**
   * Where it is missing, runRelease takes "latest". The record keeps both this and the version it
   * led to.
   */
  target?: string;
  args?: string[];
  entrypointId?: string;
  conversationId?: string;
  toolPermissionPolicies?: WorkflowToolPermissionPolicyMap;
}

/** The answer to the question that a run waits with. */
export interface AnswerRequest {
  requestId: string;
  values: Record<string, unknown>;
  toolPermissionPolicies?: WorkflowToolPermissionPolicyMap;
}

export type RunRecord = LiveRunRecord;
export type RunProgress = { event: RuntimeEvent } | { record: RunRecord };

/** First what happens, as it happens, and then the record. */
export function runRelease(
  context: EndpointRequest,
  { target = "latest", ...run }: RunRequest,
  runId: string = randomUUID(),
): AsyncGenerator<RunProgress> {
  // This is a plain function, so a target that fails to resolve throws from the call itself. The
  // process starts only when somebody reads the progress, since followRun is a generator.
  const { project, release } = resolveTarget(context.state, context.params.workflowId!, target);
  const record = createLiveLocalRunRecord({
    ...run,
    runId,
    workflowName: project.name,
    startedAt: new Date().toISOString(),
    target,
    resolvedTarget: release?.version ?? "draft",
  });
  return followRun(context, record, run.toolPermissionPolicies);
}

/** Runs the workflow again with every answer; it goes on where it had stopped. */
export function resumeRun(
  context: EndpointRequest,
  { requestId, values, toolPermissionPolicies }: AnswerRequest,
): AsyncGenerator<RunProgress> {
  const run = findRun(context);
  const question = run.pendingUserInput;
  // The run has to be waiting, and for this very question; an answer to an earlier question gets a
  // 409 as well.
  if (run.status !== "waiting_for_input" || question?.requestId !== requestId) {
    throw new ApiFailure(409, `The run "${run.runId}" doesn't wait for this answer.`);
  }
  const submittedAt = new Date().toISOString();
  const answer = { requestId, nodeName: question.nodeName, values, submittedAt };
  // The new answer goes behind the earlier ones, because the process is handed the whole list and
  // not just the latest.
  const record = {
    ...createResumingWaitingRunRecord(run, requestId),
    resolvedUserInputs: [...(run.resolvedUserInputs ?? []), answer],
  };
  return followRun(context, record, toolPermissionPolicies);
}

/**
 * Follows one process from its start to its record. Marked lines on stdout are events that update
 * the kept record; the other lines go to the report finder. The report, the printed text and the
 * exit code then make the final record. A reader that leaves early also ends up in the finally
 * block, which kills the process.
 */
async function* followRun(
  context: EndpointRequest,
  record: RunRecord,
  toolPermissionPolicies?: WorkflowToolPermissionPolicyMap,
): AsyncGenerator<RunProgress> {
  const { state, params } = context;
  const { runId } = record;
  const workflowId = params.workflowId!;
  const { folder } = resolveTarget(state, workflowId, record.target);
  const command = createCommand(record, toolPermissionPolicies);
  const child = startReleaseProcess(context, folder, command);
  // A run gets no input this way; with stdin closed, a program that reads it sees the end instead
  // of waiting.
  child.stdin.end();
  // Has to be set up before stdout is read: the process may close during the loop, and a listener
  // added afterwards would wait forever.
  const ended = once(child, "close");
  // Read alongside stdout, since a full stderr pipe would block the child and stdout would never
  // end.
  const stderr = text(child.stderr);
  state.runProcesses.set(runId, child);
  // Kept before the first event, so the run can be found and stopped as soon as its process is
  // there.
  keepRun(state, workflowId, record);
  try {
    const reports = new ReportFinder(() => runId);
    let stdout = "";
    for await (const line of createInterface(child.stdout)) {
      if (line.startsWith(ORVANTA_DESKTOP_RUNTIME_EVENT_PREFIX)) {
        const event = JSON.parse(line.slice(ORVANTA_DESKTOP_RUNTIME_EVENT_PREFIX.length));
        record = applyRuntimeEventToRunRecord(record, event, { workflowId });
        // Kept before the event is yielded, so whoever reacts to the event finds a record that
        // already includes it.
        keepRun(state, workflowId, record);
        yield { event };
      } else {
        // What take returns counts as ordinary output; the report is picked up from the finder
        // after the loop.
        stdout += reports.take(`${line}\n`);
      }
    }
    const [exitCode] = await ended;
    const printed = { stdout, stderr: await stderr };
    const report = reports.report as RunRecord["report"] | undefined;
    if (!report) {
      // Without a report there is no result to record, so the reader gets what the process wrote
      // to stderr or, if that is empty, its exit code.
      throw new Error(printed.stderr || `The run has ended with ${exitCode} and no report.`);
    }
    const { durationMs, pendingUserInput, resolvedUserInputs } = report;
    // Whatever a workflow makes of it, somebody has stopped it.
    const status = child.killed ? "aborted" : report.status;
    const end = { status, durationMs, pendingUserInput, resolvedUserInputs };
    // A process ended by a signal has the exit code null, which is recorded as 1.
    record = { ...record, ...end, ...printed, report, exitCode: exitCode ?? 1 };
    yield { record };
  } finally {
    // Has to be read before the kill below, which itself sets killed when the signal gets through.
    // A record still "running" here never got its final state, because the reader left or the
    // process gave no report, and is kept as aborted.
    const isStopped = child.killed || record.status === "running";
    child.kill();
    state.runProcesses.delete(runId);
    keepRun(state, workflowId, isStopped ? { ...record, status: "aborted" } : record);
  }
}

function createCommand(
  { runId, entrypointId, conversationId, resolvedUserInputs, args }: RunRecord,
  toolPermissionPolicies?: WorkflowToolPermissionPolicyMap,
): string[] {
  const options = {
    "--run-id": runId,
    "--entrypoint": entrypointId,
    "--conversation-id": conversationId,
    "--resolved-user-inputs-json": resolvedUserInputs && JSON.stringify(resolvedUserInputs),
    "--tool-permissions-json": toolPermissionPolicies && JSON.stringify(toolPermissionPolicies),
  };
  // An option without a value is dropped together with its name: run "r1" with the argument "a"
  // and nothing else gives json --run-id r1 -- a. The "--" keeps arguments that begin with a dash
  // from being taken for options.
  const given = Object.entries(options).filter((option): option is [string, string] => !!option[1]);
  return ["json", ...given.flat(), "--", ...args];
}

/** Whether there was anything to stop. One that waits has no process. */
export function stopRun(context: Pick<EndpointRequest, "params" | "state">): boolean {
  const { state, params } = context;
  const run = findRun(context);
  if (run.status === "waiting_for_input") {
    keepRun(state, params.workflowId!, createCancelledWaitingRunRecord(run));
    return true;
  }
  // Only sends the signal and says whether that worked; followRun then notices the end and writes
  // the aborted record. A run without a process gives false.
  return state.runProcesses.get(run.runId)?.kill() ?? false;
}

/**
 * Looks only among the runs of the given workflow, so the id of another workflow's run gives the
 * same 404.
 */
export function findRun({ state, params }: Pick<EndpointRequest, "params" | "state">): RunRecord {
  const run = state.runs.get(params.workflowId!)?.find(({ runId }) => runId === params.runId);
  if (!run) throw new ApiFailure(404, `There is no run "${params.runId}".`);
  return run;
}

/** A run keeps its place, the newest first. */
function keepRun(state: ServerState, workflowId: string, run: RunRecord): void {
  const { runs, records, closing } = state;
  const kept = runs.get(workflowId) ?? [];
  const place = kept.findIndex(({ runId }) => runId === run.runId);
  // A new run goes to the front, and a known one is replaced where it stands: [b, a] and a new c
  // give [c, b, a], and a later change of a keeps that order. Either way the list is a new array,
  // so one that was read before doesn't change under its reader.
  runs.set(workflowId, place < 0 ? [run, ...kept] : kept.with(place, run));
  // A schedule may have started it.
  if (run.status !== "running" && !closing.aborted)
    records?.reconcileWorkflowScheduleFireForRun(run);
}
