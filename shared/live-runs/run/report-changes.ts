/*
 * Works out which report fields a single runtime event changes and returns just those, leaving the
 * merge to the caller. Output chunks, finished nodes, token usage, timers and answers are applied
 * even after the run has closed; node starts, new questions and the end of the run count only
 * while the caller says it is open. Nodes are updated before outputs, because an output takes its
 * node order from the node list.
 */
import { isOutputChunkEvent, readFinishedOutput } from "../output/index.ts";
import { readRuntimeFailureMessage } from "./failure-messages.ts";
import type { RuntimeEvent, UserInputResolved } from "../types.ts";
import { finalizeRunningRuntimeNodes, finishNode, reopenAskingNodes, startNode } from "./nodes.ts";
import type { OpenReport } from "./open-report.ts";
import { finishOutput, upsertLiveOutputEvent } from "./outputs.ts";
import { finalizeRunningTimers, upsertRuntimeTimerEvent } from "./timers.ts";

type EndEvent = Extract<RuntimeEvent, { endedAt: string; type: `workflow_${string}` }>;

export function isEndEvent(event: RuntimeEvent): event is EndEvent {
  // Both halves are needed: a workflow start shares the prefix but has no end time, and a finished
  // node has an end time but another prefix.
  return event.type.startsWith("workflow_") && "endedAt" in event;
}

/** The fields of the report that the event changes, beside the run's status. */
export function applyEventToReport(
  report: OpenReport,
  event: RuntimeEvent,
  isOpen: boolean,
): Partial<OpenReport> {
  const { nodes, outputs, timers = [], resolvedUserInputs = [] } = report;
  switch (event.type) {
    case "node_chunk":
      return isOutputChunkEvent(event)
        ? { outputs: upsertLiveOutputEvent(outputs, event, nodes) }
        : {};
    case "node_finished": {
      // One answer in the report is enough to count as resumed, which lets a step ending under a
      // new id take over its interrupted entry.
      const finished = finishNode(nodes, event, resolvedUserInputs.length > 0);
      const output = readFinishedOutput(event);
      if (!output) return { nodes: finished };
      // The output needs the new node list, since a resumed step can be found by this event's id
      // only after finishNode has run.
      return { nodes: finished, outputs: finishOutput(outputs, event, finished, output) };
    }
    case "token_usage_updated": {
      // The event brings only the usage, so an earlier display choice is carried over.
      const display = report.tokenUsage?.display ?? true;
      return { tokenUsage: { enabled: true, display, run: event.usage } };
    }
    case "timer_started":
    case "timer_finished":
      return { timers: upsertRuntimeTimerEvent(timers, event.timer) };
    case "user_input_resolved": {
      const { requestId, nodeName, values, submittedAt, request } = event;
      const answer = { requestId, nodeName, values, submittedAt, request };
      return {
        nodes: nodes.change((entries) => reopenAskingNodes(entries, requestId)),
        pendingUserInput: undefined,
        resolvedUserInputs: upsertAnswer(resolvedUserInputs, answer, nodes.last?.order),
      };
    }
    default:
      return isOpen ? applyEventToOpenReport(report, event) : {};
  }
}

/** A question may be asked again and again, and has one answer in the whole run, which keeps its first place. */
function upsertAnswer(answers: UserInputResolved[], answer: UserInputResolved, startedNodes = 0) {
  const place = answers.findIndex(({ requestId }) => requestId === answer.requestId);
  // If the first answer came when the last node had order 4, a repeat at order 9 still keeps 4.
  // For a new answer the place is -1, which finds nothing, so the current order is used.
  const placed = { ...answer, startedBefore: answers[place]?.startedBefore ?? startedNodes };
  return place < 0 ? [...answers, placed] : answers.with(place, placed);
}

/** What no longer counts once the run has ended. */
function applyEventToOpenReport(report: OpenReport, event: RuntimeEvent): Partial<OpenReport> {
  if (isEndEvent(event)) return endReport(report, event);
  switch (event.type) {
    case "workflow_started":
      return { startedAt: event.startedAt, durationMs: 0 };
    case "node_started":
      return { nodes: startNode(report.nodes, event) };
    case "user_input_requested": {
      const { type: _type, runId: _runId, workflowName: _workflowName, ...request } = event;
      return { pendingUserInput: request };
    }
    default:
      return {};
  }
}

function endReport(report: OpenReport, event: EndEvent): Partial<OpenReport> {
  const { endedAt, durationMs } = event;
  // Aborted and timed-out runs also close their running nodes as failed.
  const status = event.type === "workflow_succeeded" ? "success" : "failed";
  const end = {
    endedAt,
    durationMs,
    nodes: report.nodes.change((nodes) => finalizeRunningRuntimeNodes(nodes, status, endedAt)),
    timers: finalizeRunningTimers(report.timers ?? [], endedAt),
  };
  if (event.type === "workflow_succeeded") {
    return { ...end, runner: { ...report.runner, exitCode: 0 } };
  }
  const message = readRuntimeFailureMessage(event);
  // Only a failed workflow brings its own error; for an abort or a timeout one is built around the
  // message, such as "Workflow timed out after 5000ms."
  const error =
    event.type === "workflow_failed" ? event.error : { type: "workflow_execution", message };
  return {
    ...end,
    result: { ok: false, error },
    runner: { ...report.runner, exitCode: 1, stderr: message },
  };
}
