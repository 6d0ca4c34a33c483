import { createReportedWorkflowResult, resolveWorkflowResultStatus } from "./result.ts";
import type { WorkflowExecutionReport, WorkflowExecutorResult } from "./types.ts";

export interface WorkflowExecutionReportOptions extends Omit<
  Partial<WorkflowExecutionReport>,
  "result" | "durationMs"
> {
  runId: string;
  workflowName: string;
  startedAt: Date;
  endedAt: Date;
  result: WorkflowExecutorResult;
  nodes: WorkflowExecutionReport["nodes"];
}

export function createWorkflowExecutionReport(
  options: WorkflowExecutionReportOptions,
): WorkflowExecutionReport {
  const { startedAt, endedAt, result, outputs = [] } = options;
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
    durationMs: endedAt.getTime() - startedAt.getTime(),
    definedNodes: options.definedNodes ?? [],
    registry: options.registry ?? [],
    result: createReportedWorkflowResult(result, outputs),
    nodes: options.nodes,
    outputs,
    pendingUserInput: options.pendingUserInput,
    resolvedUserInputs: options.resolvedUserInputs,
    timers: options.timers,
    tokenUsage: options.tokenUsage,
  };
}
