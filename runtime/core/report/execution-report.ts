/*
 * Assembles the report of a run from its raw facts, deriving the status, duration and failure from
 * the result and the times.
 */
import { readOuterErrorMessages } from "../../base/errors/index.ts";
import { createReportedWorkflowResult, resolveWorkflowResultStatus } from "./result.ts";
import type { WorkflowExecutionReport, WorkflowExecutorResult } from "./types.ts";

/**
 * The omitted fields are worked out below; `result` is taken in its raw form instead.
 */
export interface WorkflowExecutionReportOptions extends Omit<
  Partial<WorkflowExecutionReport>,
  "result" | "failure" | "durationMs"
> {
  runId: string;
  workflowName: string;
  startedAt: Date;
  endedAt: Date;
  result: WorkflowExecutorResult;
  /** Where it failed. */
  errorPlace?: string;
  nodes: WorkflowExecutionReport["nodes"];
}

export function createWorkflowExecutionReport(
  options: WorkflowExecutionReportOptions,
): WorkflowExecutionReport {
  const { startedAt, endedAt, result, outputs = [] } = options;
  // A given status wins over the derived one. The duration never falls below 0, even if the clock
  // was set back: an end 5 ms before the start gives 0, not -5. A run that waits for input has no
  // failure although its result is not ok.
  return {
    runId: options.runId,
    workflowName: options.workflowName,
    entrypointId: options.entrypointId,
    entrypointTitle: options.entrypointTitle,
    conversationId: options.conversationId,
    conversationTitle: options.conversationTitle,
    status: options.status ?? resolveWorkflowResultStatus(result, outputs),
    startedAt,
    endedAt,
    durationMs: Math.max(0, endedAt.getTime() - startedAt.getTime()),
    definedNodes: options.definedNodes ?? [],
    registry: options.registry ?? [],
    result: createReportedWorkflowResult(result, outputs),
    // A question is none.
    failure:
      result.ok || options.status === "waiting_for_input"
        ? undefined
        : { outerMessages: readOuterErrorMessages(result.error), place: options.errorPlace },
    nodes: options.nodes,
    outputs,
    pendingUserInput: options.pendingUserInput,
    resolvedUserInputs: options.resolvedUserInputs,
    timers: options.timers,
    tokenUsage: options.tokenUsage,
  };
}
