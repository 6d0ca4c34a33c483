import { createWorkflowFailure } from "../base/errors/index.ts";
import type { WorkflowExecutorContext } from "../core/executor/index.ts";
import type { WorkflowExecutorResult } from "../core/report/index.ts";
import { parseWorkflowParamValues, type WorkflowRuntime } from "../core/run/index.ts";
import { tellErrorPlace } from "./error-place.ts";
import type { LoadedWorkflowExecution } from "./load-execution.ts";
import type { WorkflowRunOptions } from "./options.ts";
import { createRegistryReport } from "./registry-report.ts";
import { createRunContext } from "./run-context.ts";
import type { RunProgress } from "./run-project.ts";

/** Runs the chosen execution of a project that was checked, loaded and announced. */
export async function runExecution(
  runtime: WorkflowRuntime,
  workflowDir: string,
  loaded: LoadedWorkflowExecution,
  options: WorkflowRunOptions,
  progress: RunProgress,
): Promise<WorkflowExecutorResult> {
  const { args = [], env = process.env } = options;
  const { execution, entrypointId, entrypointTitle } = loaded;
  const executorContext: WorkflowExecutorContext = {
    workflowName: runtime.workflowName,
    workflowDir,
    entrypointId,
    entrypointTitle,
    args,
    paramValues: parseWorkflowParamValues(execution.params, args),
    env,
    abortSignal: runtime.abortSignal,
    conversationId: options.conversationId,
    toolPermissionPolicies: options.toolPermissionPolicies,
  };
  runtime.throwIfAborted();
  const input = await execution.createInput(executorContext);
  const members = (await execution.createContext?.(executorContext)) ?? {};
  progress.registry = createRegistryReport(execution.registry);
  const context = createRunContext(runtime, loaded, options, input, members);
  progress.context = context;
  runtime.throwIfAborted();
  try {
    return { ok: true, data: await execution.workflow.run(input, context) };
  } catch (error) {
    const failure = createWorkflowFailure(error);
    const isQuestion = failure.error.type === "user_input_required";
    if (!isQuestion && !runtime.abortSignal.aborted) tellErrorPlace(error, workflowDir);
    return failure;
  }
}
