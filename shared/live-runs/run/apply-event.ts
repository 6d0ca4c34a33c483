/** What one runtime event does to the record of its run. */
import { readCurrentTime } from "../../records/index.ts";
import { isPendingRunOf } from "./run-ids.ts";
import { createLiveLocalRunRecord } from "./create-record.ts";
import { EVENT_STATUSES, readTerminalWorkflowRunStatus } from "./status.ts";
import type { WorkflowRunStatus } from "orvanta";
import type { LiveRunRecord, RuntimeEvent } from "../types.ts";
import { finalizeRunningRuntimeNodes } from "./nodes.ts";
import { closeRecord, openRecord, type OpenRecord, type OpenReport } from "./open-report.ts";
import { applyEventToReport, isEndEvent } from "./report-changes.ts";

/** What the page knows of the run that an event belongs to. */
export interface RuntimeEventContext {
  workflowId: string;
  args?: string[];
  entrypointId?: string;
  entrypointTitle?: string;
  conversationId?: string;
  requestId?: string;
}

/**
 * The next version of the record; without one, the event begins it. An event of another run changes
 * nothing. A run that has ended keeps its status and its end, while late output, nodes, timers and
 * token counts still go in.
 */
export function applyRuntimeEventToRunRecord<Current extends LiveRunRecord | null | undefined>(
  record: Current,
  event: RuntimeEvent,
  context: RuntimeEventContext,
): LiveRunRecord | Current {
  return applyRuntimeEventsToRunRecord(record, [event], context);
}

/** The record after events that arrived together; the same as after one by one. */
export function applyRuntimeEventsToRunRecord<Current extends LiveRunRecord | null | undefined>(
  record: Current,
  events: RuntimeEvent[],
  context: RuntimeEventContext,
): LiveRunRecord | Current {
  const opened = record ? openRecord(record) : undefined;
  const next = events.reduce<OpenRecord | undefined>(
    (current, event) => applyEvent(current, event, context),
    opened,
  );
  return next && next !== opened ? closeRecord(next) : record;
}

function applyEvent(
  record: OpenRecord | undefined,
  event: RuntimeEvent,
  context: RuntimeEventContext,
): OpenRecord | undefined {
  const runId = event.runId ?? record?.runId;
  if (!runId) return record;
  if (record && record.runId !== runId && !isPendingRunOf(record, context.requestId)) return record;

  const base = record ?? openRecord(createRecord(event, context));
  const ended = readTerminalWorkflowRunStatus(base);
  const status = ended ?? readOpenStatus(base, event);
  const report: OpenReport = {
    ...base.report,
    ...readIdentity(base, event, context),
    runId,
    conversationId: context.conversationId ?? base.report.conversationId,
    timers: base.report.timers ?? [],
    status: ended ? base.report.status : (status ?? base.report.status),
    runner: {
      ...base.report.runner,
      target: base.target,
      resolvedTarget: base.resolvedTarget,
    },
  };
  Object.assign(report, applyEventToReport(report, event, !ended));
  if (ended) {
    const endedAt = report.endedAt ?? readCurrentTime();
    report.nodes = report.nodes.change((nodes) =>
      finalizeRunningRuntimeNodes(nodes, ended, endedAt),
    );
  }

  const endsRun = !ended && isEndEvent(event);
  return {
    ...base,
    ...readIdentity(base, event, context),
    runId,
    conversationId: context.conversationId ?? base.conversationId,
    clientRequestId: context.requestId ?? base.clientRequestId,
    external: context.conversationId
      ? { ...base.external, conversationId: context.conversationId }
      : base.external,
    status: status ?? base.status,
    durationMs: endsRun ? event.durationMs : base.durationMs,
    exitCode: endsRun ? Number(event.type !== "workflow_succeeded") : base.exitCode,
    report,
    pendingUserInput: report.pendingUserInput,
    resolvedUserInputs: report.resolvedUserInputs,
  };
}

/** The steps that a run still ends with after its question don't end the waiting; the answer does. */
function readOpenStatus(
  { report }: OpenRecord,
  event: RuntimeEvent,
): WorkflowRunStatus | undefined {
  const isWaiting = report.pendingUserInput && event.type.startsWith("node_");
  return isWaiting ? undefined : EVENT_STATUSES[event.type];
}

function createRecord(event: RuntimeEvent, context: RuntimeEventContext): LiveRunRecord {
  const { workflowId, requestId, ...known } = context;
  return createLiveLocalRunRecord({
    ...known,
    runId: event.runId,
    workflowName: event.workflowName ?? workflowId,
    startedAt: event.type === "workflow_started" ? event.startedAt : readCurrentTime(),
    clientRequestId: requestId,
  });
}

/** Which workflow runs; only the events of the whole run name its entrypoint. */
function readIdentity(base: OpenRecord, event: RuntimeEvent, context: RuntimeEventContext) {
  const named: { runId: string; entrypointId?: string; entrypointTitle?: string } = event;
  return {
    workflowName: event.workflowName ?? base.workflowName,
    entrypointId: named.entrypointId ?? base.entrypointId ?? context.entrypointId,
    entrypointTitle: named.entrypointTitle ?? base.entrypointTitle ?? context.entrypointTitle,
  };
}
