import type { WorkflowExecutionReport } from "../core/report/index.ts";
import { resolveWorkflowLocation } from "./location.ts";
import type { WorkflowRunOptions } from "./options.ts";
import { runProjectWithReport } from "./run-project.ts";

export interface WorkspaceWorkflowRunOptions extends WorkflowRunOptions {
  /** Default: the process's working directory. */
  cwd?: string;
  workflowName: string;
}

/** Runs the workflow that stands in "workspace/workflow/<name>" of the working directory. */
export function runWorkspaceWorkflowWithReport(
  options: WorkspaceWorkflowRunOptions,
): Promise<WorkflowExecutionReport> {
  const { cwd = process.cwd(), workflowName } = options;
  return runProjectWithReport(
    { workflowName, cwd, locate: () => resolveWorkflowLocation(cwd, workflowName) },
    options,
  );
}
