import { randomUUID } from "node:crypto";
import { describeError } from "@orvanta/shared/errors";
import {
  getNextWorkflowScheduleOccurrence,
  parseWorkflowScheduleInput,
  type WorkflowScheduleInput,
} from "@orvanta/shared/schedules";
import type {
  LocalRunRecord,
  PreviewedWorkflowSchedule,
  WorkflowScheduleFire,
  WorkflowScheduleRecord,
} from "../store/index.ts";
import { assertDevTarget, scheduleOperationError } from "./errors.ts";
import { FireExecutions } from "./fire-executions.ts";
import type { LocalWorkflowSchedulerOptions } from "./types.ts";

const DEFAULT_TICK_MS = 5000;
const DEFAULT_MISSED_AFTER_MS = 60_000;
/** Each claimed fire starts processes; a backlog is worked off over several ticks. */
const MAX_CLAIMS_PER_TICK = 20;

/**
 * Runs workflows when their schedules fall due, while the host runs and the system is awake.
 *
 *     const scheduler = new LocalWorkflowScheduler(options);
 *     await scheduler.start();
 *
 * Every few seconds it claims the fires that are due and runs them side by side. What fell due while
 * the host was closed or the system slept is skipped, with one fire for each schedule that says so.
 */
export class LocalWorkflowScheduler {
  readonly #options: Required<LocalWorkflowSchedulerOptions>;
  readonly #executions: FireExecutions;
  /** Set from start to stop. */
  #timer: NodeJS.Timeout | undefined;
  #isSuspended = false;
  #hasRecoveredFires = false;
  /** The end of the last pause, until everything that fell due before it has been skipped. */
  #recoveryCutoff: Date | undefined;

  constructor(options: LocalWorkflowSchedulerOptions) {
    this.#options = {
      onChange: () => {},
      tickMs: DEFAULT_TICK_MS,
      missedAfterMs: DEFAULT_MISSED_AFTER_MS,
      now: () => new Date(),
      logger: console,
      ...options,
    };
    this.#executions = new FireExecutions(this.#options);
  }

  /** Fails with the first tick; the later ones come all the same. */
  async start(): Promise<void> {
    if (this.#timer) return;
    this.#executions.isStopping = false;
    this.#isSuspended = false;
    this.#hasRecoveredFires = false;
    this.#timer = setInterval(() => {
      try {
        this.#tick();
      } catch (error) {
        this.#warn("tick failed.", error);
      }
    }, this.#options.tickMs).unref();
    this.#tickAfterPause();
  }

  /** Refuses new runs and waits for those under way, however long they take. */
  async stop(): Promise<void> {
    clearInterval(this.#timer);
    this.#timer = undefined;
    this.#recoveryCutoff = undefined;
    await this.#executions.stop();
  }

  /** The system goes to sleep: nothing is claimed until it wakes. */
  suspend(): void {
    if (this.#timer) this.#isSuspended = true;
  }

  async resumeAfterSuspend(): Promise<void> {
    if (!this.#timer) return;
    this.#isSuspended = false;
    this.#tickAfterPause();
  }

  #tickAfterPause(): void {
    this.#recoveryCutoff ??= this.#options.now();
    this.#tick();
  }

  /** Synchronous from end to end, so that two ticks never claim at the same time. */
  #tick(): void {
    if (this.#isSuspended) return;
    if (!this.#hasRecoveredFires) this.#recoverActiveFires();
    this.#hasRecoveredFires = true;

    const { store, now, missedAfterMs, onChange } = this.#options;
    const claimedAt = now();
    for (let claims = 0; claims < MAX_CLAIMS_PER_TICK; claims += 1) {
      const result = store.claimNextWorkflowScheduleFire({
        now: claimedAt,
        missedAfterMs,
        skipPastDueBefore: this.#recoveryCutoff,
      });
      if (result.kind === "none") {
        this.#recoveryCutoff = undefined;
        return;
      }
      const fire = result.kind === "claimed" ? result.claim.fire : result.fire;
      onChange(fire.workflowId);
      if (result.kind === "claimed") this.#executions.start(result.claim);
    }
  }

  /** Ends or repeats the fires that the last process left open, so that their schedules can go on. */
  #recoverActiveFires(): void {
    const { store, getRun } = this.#options;
    for (const fire of store.listActiveWorkflowScheduleFires()) {
      const run = fire.runId && getRun(fire.workflowId, fire.runId);
      // One that a crash has cut off runs again, unless its user would have to answer the same questions again.
      if (run && !(run.interrupted && !run.resolvedUserInputs)) {
        this.reconcileRun(run);
        continue;
      }
      const schedule = fire.runId && this.#readScheduleOf(fire);
      if (schedule) {
        this.#executions.start({ schedule, fire });
        continue;
      }
      this.#executions.finish(
        fire,
        "failed",
        "Interrupted local schedule fire could not be recovered.",
      );
    }
  }

  /** None also for a schedule that can't be read any more: it must not keep the others waiting. */
  #readScheduleOf({ workflowId, scheduleId }: WorkflowScheduleFire): WorkflowScheduleRecord | null {
    try {
      return this.#options.store.getWorkflowSchedule(workflowId, scheduleId);
    } catch (error) {
      this.#warn("schedule could not be read.", error);
      return null;
    }
  }

  /** To be called with every run that was stored: an answered or cancelled run may be a fire's. */
  reconcileRun(run: LocalRunRecord): WorkflowScheduleFire | null {
    return this.#executions.reconcileRun(run);
  }

  /** Oldest first. */
  listSchedules(workflowId: string): PreviewedWorkflowSchedule[] {
    return this.#options.store.listWorkflowSchedules(workflowId);
  }

  async createSchedule(schedule: {
    workflowId: string;
    input: unknown;
  }): Promise<PreviewedWorkflowSchedule> {
    const { now, prepareRun, withFileReferenceWrite, onChange } = this.#options;
    const { workflowId } = schedule;
    const input = parseLocalWorkflowScheduleInput(schedule.input);
    await prepareRun(workflowId, input);
    const createdAt = now();
    const created = await withFileReferenceWrite((database) =>
      database.createWorkflowSchedule({
        ...input,
        id: randomUUID(),
        workflowId,
        createdByUserId: "local-user",
        nextFireAt: nextFireAt(input, createdAt),
        createdAt: createdAt.toISOString(),
        updatedAt: createdAt.toISOString(),
      }),
    );
    onChange(workflowId);
    return created;
  }

  async updateSchedule(schedule: {
    workflowId: string;
    scheduleId: string;
    input: unknown;
  }): Promise<PreviewedWorkflowSchedule> {
    const { now, prepareRun, withFileReferenceWrite, onChange } = this.#options;
    const { workflowId, scheduleId } = schedule;
    this.#assertScheduleExists(workflowId, scheduleId);
    const input = parseLocalWorkflowScheduleInput(schedule.input);
    // Whatever is wrong with what it runs, it can be switched off.
    if (input.enabled) await prepareRun(workflowId, input);
    const updatedAt = now();
    const updated = await withFileReferenceWrite((database) =>
      database.updateWorkflowSchedule({
        workflowId,
        scheduleId,
        input,
        nextFireAt: nextFireAt(input, updatedAt),
        updatedAt: updatedAt.toISOString(),
      }),
    );
    if (updated === "active_fire") {
      throw scheduleOperationError(
        "updateActive",
        "Workflow schedule cannot be updated while a fire is active.",
      );
    }
    if (!updated) throw createNotFoundError();
    onChange(workflowId);
    return updated;
  }

  async deleteSchedule(workflowId: string, scheduleId: string): Promise<{ deleted: boolean }> {
    const { withFileReferenceWrite, onChange } = this.#options;
    const answer = await withFileReferenceWrite((database) =>
      database.deleteWorkflowSchedule(workflowId, scheduleId),
    );
    if (answer === "active_fire") {
      throw scheduleOperationError(
        "deleteActive",
        "Workflow schedule cannot be deleted while a fire is active.",
      );
    }
    const deleted = answer === "deleted";
    if (deleted) onChange(workflowId);
    return { deleted };
  }

  /** Runs a schedule at once, enabled or not. The fire is a skipped one while the previous one lasts. */
  runNow(workflowId: string, scheduleId: string): WorkflowScheduleFire {
    const { store, now, onChange } = this.#options;
    if (this.#executions.isStopping) {
      throw scheduleOperationError("schedulerStopping", "Local workflow scheduler is stopping.");
    }
    const result = store.createImmediateWorkflowScheduleFire(workflowId, scheduleId, now());
    if (result.kind === "none") throw createNotFoundError();
    onChange(workflowId);
    if (result.kind === "advanced") return result.fire;
    this.#executions.start(result.claim);
    return result.claim.fire;
  }

  /** Newest first. */
  listFires(workflowId: string, scheduleId: string, limit?: number): WorkflowScheduleFire[] {
    this.#assertScheduleExists(workflowId, scheduleId);
    return this.#options.store.listWorkflowScheduleFires({ workflowId, scheduleId, limit });
  }

  #assertScheduleExists(workflowId: string, scheduleId: string): void {
    if (!this.#options.store.getWorkflowSchedule(workflowId, scheduleId)) {
      throw createNotFoundError();
    }
  }

  #warn(event: string, error: unknown): void {
    this.#options.logger.warn(`[local-workflow-scheduler] ${event}`, describeError(error));
  }
}

function createNotFoundError(): Error {
  return scheduleOperationError("notFound", "Workflow schedule not found.");
}

function parseLocalWorkflowScheduleInput(value: unknown): WorkflowScheduleInput {
  const input = parseWorkflowScheduleInput(value);
  assertDevTarget(input);
  return input;
}

function nextFireAt(input: WorkflowScheduleInput, after: Date): string | undefined {
  if (!input.enabled) return undefined;
  return getNextWorkflowScheduleOccurrence({ ...input, after }).toISOString();
}
