import { describeError } from "@orvanta/shared/errors";
import type {
  LocalRunRecord,
  LocalRunScheduleSource,
  WorkflowScheduleFire,
  WorkflowScheduleFireStatus,
} from "../store/index.ts";
import type {
  ClaimedScheduleFire,
  LocalWorkflowSchedulerOptions,
  PreparedWorkflowScheduleRun,
} from "./types.ts";

/** Takes claimed fires through their runs, side by side, and writes down how each of them ends. */
export class FireExecutions {
  readonly #options: Required<LocalWorkflowSchedulerOptions>;
  readonly #inFlight = new Map<string, Promise<void>>();
  /** While set, no run is started any more; those under way go on. */
  isStopping = false;

  constructor(options: Required<LocalWorkflowSchedulerOptions>) {
    this.#options = options;
  }

  /** Runs the fire in the background, unless it is running already. */
  start(claim: ClaimedScheduleFire): void {
    const { id } = claim.fire;
    if (this.isStopping || this.#inFlight.has(id)) return;
    const execution = this.#execute(claim)
      .catch((error) => {
        this.#options.logger.warn(
          "[local-workflow-scheduler] fire execution failed.",
          describeError(error),
        );
      })
      .finally(() => this.#inFlight.delete(id));
    this.#inFlight.set(id, execution);
  }

  /** Refuses new runs and waits for the end of those under way. */
  async stop(): Promise<void> {
    this.isStopping = true;
    await Promise.all(this.#inFlight.values());
  }

  async #execute(claim: ClaimedScheduleFire): Promise<void> {
    const { store, now, prepareRun, executeRun, onChange } = this.#options;
    const { schedule, fire } = claim;
    store.markWorkflowScheduleFireRunning(fire.id, now());
    onChange(schedule.workflowId);

    let prepared: PreparedWorkflowScheduleRun;
    try {
      prepared = await prepareRun(schedule.workflowId, schedule);
    } catch (error) {
      this.finish(fire, "skipped_invalid_target", describeError(error));
      return;
    }
    if (this.isStopping) {
      this.finish(fire, "failed", "Desktop exited before the scheduled Workflow run started.");
      return;
    }

    let run: LocalRunRecord;
    try {
      run = await executeRun({ claim, prepared, source: createScheduleSource(claim) });
    } catch (error) {
      this.finish(fire, "failed", describeError(error));
      return;
    }
    this.reconcileRun(run);
  }

  /** Gives the fire that started a run the outcome of that run; null for a run that no fire started. */
  reconcileRun(run: LocalRunRecord): WorkflowScheduleFire | null {
    const fire = this.#options.store.reconcileWorkflowScheduleFireForRun(run);
    if (fire) this.#options.onChange(fire.workflowId);
    return fire;
  }

  /** For a fire that ends without the outcome of a run. Mostly there is none, and only the reason tells anything. */
  finish(fire: WorkflowScheduleFire, status: WorkflowScheduleFireStatus, reason: string): void {
    const { store, now, getRun, onChange } = this.#options;
    const { id: fireId, workflowId } = fire;
    const runId = fire.runId && getRun(workflowId, fire.runId) ? fire.runId : undefined;
    store.finishWorkflowScheduleFire({ fireId, runId, status, reason, finishedAt: now() });
    onChange(fire.workflowId);
  }
}

function createScheduleSource({ schedule, fire }: ClaimedScheduleFire): LocalRunScheduleSource {
  return {
    source: "schedule",
    scheduleId: schedule.id,
    scheduleName: schedule.name,
    fireId: fire.id,
    scheduledFor: fire.scheduledFor,
    triggerKind: schedule.trigger.kind,
  };
}
