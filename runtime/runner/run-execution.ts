import { createWorkflowFailure } from "../base/errors/index.ts";
import { enterRunSignal } from "../base/run-signal/index.ts";
import { createAbortedWorkflowResult, isAbortFailure } from "../core/abort/index.ts";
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
  enterRunSignal(runtime.abortSignal);
  const { args = [], env = process.env } = options;
  const { execution, entrypointId, entrypointTitle } = loaded;
  const { params = [] } = execution;
  let unusedArguments: string[] = [];
  const executorContext: WorkflowExecutorContext = {
    workflowName: runtime.workflowName,
    workflowDir,
    entrypointId,
    entrypointTitle,
    // Whoever reads them all has taken them all.
    get args() {
      unusedArguments = [];
      return args;
    },
    paramValues: parseWorkflowParamValues(params, args, (arg) => unusedArguments.push(arg)),
    env,
    abortSignal: runtime.abortSignal,
    conversationId: options.conversationId,
    toolPermissionPolicies: options.toolPermissionPolicies,
  };
  runtime.throwIfAborted();
  const input = await execution.createInput(executorContext);
  const members = (await execution.createContext?.(executorContext)) ?? {};
  if (unusedArguments.length > 0) await options.onUnusedArguments?.(unusedArguments, params);
  progress.registry = createRegistryReport(execution.registry);
  const context = createRunContext(runtime, loaded, options, input, members);
  progress.context = context;
  runtime.throwIfAborted();
  try {
    return { ok: true, data: await execution.workflow.run(input, context) };
  } catch (error) {
    const { abortSignal, workflowName } = runtime;
    const failure = createWorkflowFailure(error);
    const { type } = failure.error;
    if (type !== "execution_aborted" && isAbortFailure(error, abortSignal)) {
      return createAbortedWorkflowResult(abortSignal, workflowName);
    }
    if (type !== "user_input_required" && !abortSignal.aborted) {
      progress.errorPlace = tellErrorPlace(error, workflowDir);
    }
    return failure;
  }
}
