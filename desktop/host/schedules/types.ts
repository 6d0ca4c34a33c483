import type { WorkflowScheduleInput } from "@orvanta/shared/schedules";
import type {
  FileSafeDesktopStore,
  LocalDesktopStore,
  LocalRunRecord,
  LocalRunScheduleSource,
  WorkflowScheduleFire,
  WorkflowScheduleRecord,
} from "../store/index.ts";

/** What the user has switched off for one entrypoint of a local project. */
export interface DisabledTools {
  projectId: string;
  entrypointId: string;
  names: string[];
}

/** What a schedule runs, checked against the project's sources of this moment. */
export interface PreparedWorkflowScheduleRun {
  /** The command-line arguments of the run. */
  args: string[];
  entrypointTitle: string;
}

/** A fire that is the scheduler's to run. */
export interface ClaimedScheduleFire {
  schedule: WorkflowScheduleRecord;
  fire: WorkflowScheduleFire;
}

export interface LocalWorkflowScheduleExecution {
  claim: ClaimedScheduleFire;
  prepared: PreparedWorkflowScheduleRun;
  source: LocalRunScheduleSource;
}

export interface LocalWorkflowSchedulerOptions {
  store: FileSafeDesktopStore;
  /** Around every change of a schedule: it may hold managed files, or let go of them. */
  withFileReferenceWrite<T>(write: (database: LocalDesktopStore) => T): Promise<T>;
  /** Fails when the schedule can't run; starts and changes nothing. */
  prepareRun(
    workflowId: string,
    input: WorkflowScheduleInput,
  ): Promise<PreparedWorkflowScheduleRun>;
  /** Answers the stored record of the run, under the fire's run id, when the run has ended. */
  executeRun(execution: LocalWorkflowScheduleExecution): Promise<LocalRunRecord>;
  getRun(workflowId: string, runId: string): LocalRunRecord | null;
  /** Called after every change of the workflow's schedules or fires. */
  onChange?(workflowId: string): void;
  tickMs?: number;
  /** From this lateness on an occurrence is skipped. */
  missedAfterMs?: number;
  now?(): Date;
  logger?: { warn(message: string, detail: string): void };
}
