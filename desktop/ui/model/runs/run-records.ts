/** The records that the page makes itself: at the start of a run, and where no report ends it. */
import { i18n } from "@orvanta/shared/i18n";
import { finalizeRunningOutputPayload } from "../output/index.ts";
import { measureDuration, readCurrentTime } from "../records/index.ts";
import type {
  LocalRunExternal,
  LocalRunRecord,
  RunnerReport,
  RunReport,
  WorkflowRunStatus,
  WorkspaceTarget,
} from "./types.ts";

export interface LiveRunOptions {
  runId: string;
  workflowName: string;
  entrypointId?: string;
  entrypointTitle?: string;
  conversationId?: string;
  args?: string[];
  startedAt: string;
  clientRequestId?: string;
  assistantTarget?: WorkspaceTarget;
  assistantTargetProjectId?: string;
  target?: string;
  resolvedTarget?: string;
}

export function createLiveLocalRunRecord(options: LiveRunOptions): LocalRunRecord {
  const { runId, workflowName, entrypointId, entrypointTitle, conversationId } = options;
  const { args = [], startedAt, target = "dev", resolvedTarget = "local" } = options;
  const run = { runId, workflowName, entrypointId, entrypointTitle, conversationId };
  return {
    ...run,
    target,
    resolvedTarget,
    args,
    clientRequestId: options.clientRequestId,
    external: createExternal(options),
    status: "running",
    createdAt: startedAt,
    durationMs: 0,
    exitCode: 0,
    stdout: "",
    stderr: "",
    report: {
      ...run,
      status: "running",
      startedAt,
      durationMs: 0,
      definedNodes: [],
      registry: [],
      result: { ok: true, data: { errCode: 0, errMessage: "", output: null } },
      nodes: [],
      outputs: [],
      runner: { exitCode: 0, target, resolvedTarget },
    },
  };
}

function createExternal({
  conversationId,
  assistantTarget,
  assistantTargetProjectId,
}: LiveRunOptions): LocalRunExternal | undefined {
  if (!conversationId && !assistantTarget && !assistantTargetProjectId) return undefined;
  return {
    ...(conversationId && { conversationId }),
    ...(assistantTarget && { assistantTarget }),
    ...(assistantTargetProjectId && { assistantTargetProjectId }),
  };
}

/** For a run whose request failed, so that no report will come. */
export function createFailedLocalRunRecord(
  record: LocalRunRecord,
  end: { status: WorkflowRunStatus; errMessage: string; endedAt: string },
): LocalRunRecord {
  const { status, errMessage, endedAt } = end;
  const failed = endRecord(record, { status, endedAt, exitCode: 1, stderr: errMessage });
  const error = { type: "workflow_execution", message: errMessage };
  return { ...failed, report: { ...failed.report, result: { ok: false, error } } };
}

/** For a run that the user stops: it is over at once, whatever its process still does. */
export function createCancelledLocalRunRecord(
  record: LocalRunRecord,
  { endedAt = readCurrentTime(), message = "" }: { endedAt?: string; message?: string } = {},
): LocalRunRecord {
  const stderr = message.trim() || i18n.t("runCancelled", { ns: "desktop" });
  const aborted = endRecord(record, { status: "aborted", endedAt, exitCode: 499, stderr });
  const outputs = aborted.report.outputs.map((entry) => ({
    ...entry,
    output: finalizeRunningOutputPayload(entry.output),
  }));
  return { ...aborted, report: { ...aborted.report, outputs } };
}

function endRecord(
  record: LocalRunRecord,
  end: { status: WorkflowRunStatus; endedAt: string; exitCode: number; stderr: string },
): LocalRunRecord {
  const { status, endedAt, exitCode, stderr } = end;
  const durationMs = measureDuration(record.createdAt, endedAt, record.durationMs);
  const runner: RunnerReport = { ...record.report.runner, exitCode, stderr };
  return {
    ...createInMemoryLocalRunRecord(record),
    status,
    durationMs,
    exitCode,
    stderr,
    report: { ...record.report, status, endedAt, durationMs, runner },
  };
}

/** Without the mark of a stored record: what is changed here is not what the store holds. */
export function createInMemoryLocalRunRecord(record: LocalRunRecord): LocalRunRecord {
  const { localReportStored: _stored, ...live } = record;
  return live;
}

/** The run goes on after its user has answered, under the request of the answer. */
export function createResumingWaitingRunRecord(
  record: LocalRunRecord,
  executionRequestId: string,
): LocalRunRecord {
  return {
    ...createInMemoryLocalRunRecord(record),
    clientRequestId: executionRequestId,
    status: "running",
    pendingUserInput: undefined,
    report: { ...record.report, status: "running", pendingUserInput: undefined },
  };
}

export interface FallbackReportOptions {
  workflowName: string;
  entrypointId?: string;
  entrypointTitle?: string;
  exitCode: number;
  stdout: string;
  stderr: string;
  startedAt: string;
  endedAt: string;
  cancelled?: boolean;
}

/** Stands in where a process ended without a report: its exit code is all that is known. */
export function createFallbackLocalRunReport(options: FallbackReportOptions): RunReport {
  const { exitCode, stdout, stderr, startedAt, endedAt } = options;
  const printed = stderr.trim() || stdout.trim();
  const errMessage = printed || `Local workflow exited with ${exitCode}.`;
  return {
    runId: `local-${Date.now().toString(36)}`,
    workflowName: options.workflowName,
    entrypointId: options.entrypointId,
    entrypointTitle: options.entrypointTitle,
    status: options.cancelled ? "aborted" : exitCode === 0 ? "success" : "failed",
    startedAt,
    endedAt,
    durationMs: measureDuration(startedAt, endedAt, 0),
    definedNodes: [],
    registry: [],
    result: {
      ok: true,
      data: { errCode: exitCode, errMessage: exitCode === 0 ? "" : errMessage, output: null },
    },
    nodes: [],
    outputs: [],
    runner: { exitCode, stdout, stderr, target: "dev", resolvedTarget: "local" },
  };
}

export function withWorkflowEntrypointSnapshot(
  report: RunReport,
  entrypointId?: string,
  entrypointTitle?: string,
): RunReport {
  if (!entrypointId && !entrypointTitle) return report;
  return {
    ...report,
    entrypointId: report.entrypointId ?? entrypointId,
    entrypointTitle: report.entrypointTitle ?? entrypointTitle,
  };
}
