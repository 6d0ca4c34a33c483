import type {
  WorkflowParamResolveResult,
  WorkflowParamResolverContext,
} from "../core/executor/index.ts";
import type { WorkflowExecutionReport } from "../core/report/index.ts";
import { parseWorkflowParamValues } from "../core/run/index.ts";
import { loadWorkflowExecution } from "./load-execution.ts";
import { readLocalWorkflowName, resolveLocalWorkflowLocation } from "./location.ts";
import type { WorkflowRunOptions } from "./options.ts";
import { runProjectWithReport } from "./run-project.ts";

export interface LocalWorkflowRunOptions extends WorkflowRunOptions {
  workflowDir: string;
  /** Under which it keeps its values, where its package doesn't say it. */
  workflowName?: string;
}

/** Runs the project of a folder. Failures of the run end in the report. */
export function runLocalWorkflowWithReport(
  options: LocalWorkflowRunOptions,
): Promise<WorkflowExecutionReport> {
  const { workflowDir, workflowName = readLocalWorkflowName(workflowDir) } = options;
  return runProjectWithReport(
    {
      workflowName,
      cwd: workflowDir,
      locate: () => resolveLocalWorkflowLocation(workflowDir, workflowName),
    },
    options,
  );
}

/** What a form asks of a project's parameter resolver. */
export type WorkflowParamResolveRequest = Pick<
  WorkflowParamResolverContext,
  "draftText" | "args" | "inputMode" | "trigger"
>;

/** An execution without a resolver changes nothing in the form. */
export async function resolveLocalWorkflowParams(options: {
  workflowDir: string;
  entrypointId?: string;
  request: WorkflowParamResolveRequest;
  abortSignal: AbortSignal;
}): Promise<WorkflowParamResolveResult> {
  const { request, abortSignal } = options;
  const workflowName = readLocalWorkflowName(options.workflowDir);
  const location = resolveLocalWorkflowLocation(options.workflowDir, workflowName);
  const { execution, entrypointId, entrypointTitle } = await loadWorkflowExecution(
    location,
    workflowName,
    options.entrypointId,
  );
  const result = await execution.resolveParams?.({
    workflowName,
    workflowDir: location.workflowDir,
    entrypointId,
    entrypointTitle,
    args: request.args,
    paramValues: parseWorkflowParamValues(execution.params, request.args),
    env: process.env,
    abortSignal,
    draftText: request.draftText,
    inputMode: request.inputMode,
    trigger: request.trigger,
  });
  return result ?? {};
}
