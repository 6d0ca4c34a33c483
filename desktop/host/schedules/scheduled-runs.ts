/** Runs what a schedule names, as an ordinary local run of its project. */
import { readStructureError } from "@orvanta/shared/project-structure";
import type { WorkflowScheduleInput } from "@orvanta/shared/schedules";
import type { WorkflowToolPermissionPolicyMap } from "orvanta";
import type { WorkflowProjectStructure } from "orvanta/inspection";
import {
  assertLocalProjectDependenciesAvailable,
  readLocalProjectSummary,
  type LocalProjectSummary,
} from "../local-projects/index.ts";
import type { LocalRunRecord, LocalRunScheduleSource } from "../store/index.ts";
import { assertDevTarget, scheduleOperationError } from "./errors.ts";
import { localWorkflowInputsToArgs } from "./run-arguments.ts";
import type { LocalWorkflowScheduleExecution, PreparedWorkflowScheduleRun } from "./types.ts";

/** How the host looks into a project and runs it. */
export interface ScheduledRunHost {
  inspectLocalProjectStructure(project: LocalProjectSummary): Promise<{
    exitCode: number;
    stderr: string;
    structure: WorkflowProjectStructure | null;
  }>;
  /** Answers the record that was stored. */
  runLocalProject(
    project: LocalProjectSummary,
    args: string[],
    options: ScheduledRunOptions,
  ): Promise<{ stderr: string; runRecord?: LocalRunRecord }>;
  readDisabledTools(
    projectId: string,
    entrypointId: string,
  ): WorkflowToolPermissionPolicyMap | undefined;
}

interface ScheduledRunOptions {
  /** Ends the run when the host quits. */
  requestId: string;
  runId?: string;
  entrypointId: string;
  entrypointTitle: string;
  toolPermissionPolicies?: WorkflowToolPermissionPolicyMap;
  schedule: LocalRunScheduleSource;
}

/** Checks a schedule against the project as it is now: when it is saved, and whenever it fires. */
export async function prepareLocalWorkflowScheduleRun(
  host: ScheduledRunHost,
  workflowId: string,
  input: WorkflowScheduleInput,
): Promise<PreparedWorkflowScheduleRun> {
  const project = await readLocalProjectSummary(workflowId);
  assertWorkflowProject(project.projectType);
  assertDevTarget(input);
  await assertLocalProjectDependenciesAvailable(workflowId);

  const { exitCode, stderr, structure } = await host.inspectLocalProjectStructure(project);
  if (exitCode !== 0) {
    const reason = readStructureError(structure) ?? stderr.trim();
    if (reason) throw new Error(reason);
    throw scheduleOperationError(
      "localStructureUnavailable",
      "Unable to inspect the local Workflow structure.",
    );
  }
  assertWorkflowProject(structure?.projectType);

  const { entrypointId, paramValues } = input;
  const entrypoint = structure?.entrypoints?.find(({ id }) => id === entrypointId);
  if (!entrypoint) {
    throw scheduleOperationError(
      "entrypointMissing",
      `Entrypoint "${entrypointId}" no longer exists in the local Workflow source.`,
      { entrypointId },
    );
  }
  return {
    args: localWorkflowInputsToArgs(workflowId, paramValues, entrypoint.params ?? []),
    entrypointTitle: entrypoint.title.trim() || entrypointId,
  };
}

function assertWorkflowProject(projectType: string | undefined): void {
  if (projectType !== "workflow") {
    throw scheduleOperationError(
      "workflowProjectRequired",
      "Only Workflow projects can be scheduled.",
    );
  }
}

/** Runs one fire to its end and answers the stored record, which has the run id of the fire. */
export async function executeLocalWorkflowSchedule(
  host: ScheduledRunHost,
  { claim, prepared, source }: LocalWorkflowScheduleExecution,
): Promise<LocalRunRecord> {
  const { schedule, fire } = claim;
  const { entrypointId } = schedule;
  const project = await readLocalProjectSummary(schedule.workflowId);
  const { runRecord: run, stderr } = await host.runLocalProject(project, prepared.args, {
    requestId: `schedule:${fire.id}`,
    runId: fire.runId,
    entrypointId,
    entrypointTitle: prepared.entrypointTitle,
    // What may act without a question is for runs that somebody watches.
    toolPermissionPolicies: host.readDisabledTools(project.id, entrypointId),
    schedule: source,
  });
  // A process that died before it told anything leaves a record with an id of its own.
  if (run && run.runId === fire.runId) return run;
  if (stderr.trim()) throw new Error(stderr.trim());
  throw scheduleOperationError(
    "runRecordMissing",
    "Scheduled Workflow did not produce a run record.",
  );
}
