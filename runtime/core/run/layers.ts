import { WorkflowError } from "../../base/errors/index.ts";
import { normalizePositiveInteger } from "../abort/index.ts";
import type { NodeExecutionHooks } from "../control-flow/types.ts";
import type { WorkflowRuntimeEvent } from "../events/index.ts";
import type { WorkflowExecutionReport } from "../report/index.ts";
import type { WorkflowRuntime } from "./runtime.ts";

/** An extension of a run. Each operation may return something to wait for. */
export interface WorkflowRuntimeLayer {
  name: string;
  createNodeHooks?(runtime: WorkflowRuntime): NodeExecutionHooks | undefined;
  onBeforeRun?(runtime: WorkflowRuntime): unknown;
  onAfterRun?(report: WorkflowExecutionReport, runtime: WorkflowRuntime): unknown;
  /** Sees every event before the caller's sink does. */
  onRuntimeEvent?(event: WorkflowRuntimeEvent, runtime: WorkflowRuntime): unknown;
}

/**
 * Aborts a run that starts more node executions than allowed. The execution that passed the limit
 * has been reported as started by then; it meets the aborted signal at its next check.
 */
export function createExecutionLimitLayer(
  options: { maxNodeExecutions?: number } = {},
): WorkflowRuntimeLayer {
  const maxNodeExecutions = normalizePositiveInteger(options.maxNodeExecutions);
  return {
    name: "execution-limit",
    createNodeHooks(runtime) {
      if (maxNodeExecutions === undefined) return undefined;
      const workflow = runtime.workflowName;
      let started = 0;
      return {
        onNodeStart() {
          started += 1;
          if (started <= maxNodeExecutions) return;
          runtime.abort(
            new WorkflowError({
              type: "execution_aborted",
              message: `Workflow "${workflow}" exceeded node execution limit of ${maxNodeExecutions}.`,
              metadata: { workflow, reason: "node_limit", maxNodeExecutions },
            }),
          );
        },
      };
    },
  };
}
