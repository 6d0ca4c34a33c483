/*
 * Keeps the timers of a run in one map, keyed by id, which the returned functions share. `start`
 * adds a running record and `finish` replaces it with an ended one; each changes the map before it
 * awaits the caller's hook. `clearRunningTimers` walks the same map and ends what is left through
 * `finish`, so leftovers are announced like other timers.
 */
import { readTrimmedString } from "@orvanta/shared/json";
import { WorkflowError } from "../../base/errors/index.ts";
import { cloneTimerRecord } from "../report/index.ts";
import type {
  WorkflowTimerInput,
  WorkflowTimerPayload,
  WorkflowTimerRecord,
  WorkflowTimerStatus,
} from "./types.ts";

export interface WorkflowTimerContextOptions {
  now?(): Date;
  /**
   * The hooks are awaited: a promise that one returns delays the operation, and a rejection fails
   * it although the map has already changed.
   */
  onTimerStart?(event: { timer: WorkflowTimerRecord }): unknown;
  onTimerFinish?(event: { timer: WorkflowTimerRecord }): unknown;
}

export interface WorkflowTimerFinish {
  /** What `start` returned, or the timer's id. */
  timer: WorkflowTimerPayload | string;
  status?: WorkflowTimerStatus;
  message?: string;
  metadata?: Record<string, unknown>;
}

/**
 * The timers of one run: they measure and show, and never fire.
 *
 * Every start and end is announced before the operation resolves. All records that leave are copies.
 */
export interface WorkflowTimerContext {
  start(input?: WorkflowTimerInput): Promise<WorkflowTimerPayload>;
  finish(input: WorkflowTimerFinish): Promise<WorkflowTimerRecord>;
  /** Ends what still runs when the run is over. */
  clearRunningTimers(): Promise<WorkflowTimerRecord[]>;
  /** Every timer, in start order. */
  getTimers(): WorkflowTimerRecord[];
}

export function createWorkflowTimerContext(
  options: WorkflowTimerContextOptions = {},
): WorkflowTimerContext {
  const { now = () => new Date() } = options;
  // In start order: an ended timer takes the place of its running record.
  const timers = new Map<string, WorkflowTimerRecord>();

  async function start(input: WorkflowTimerInput = {}): Promise<WorkflowTimerPayload> {
    const startedAt = now();
    const timerId = readTrimmedString(input.timerId) ?? createTimerId(startedAt);
    // Ended timers stay in the map, so their ids remain taken too. Nothing is awaited between this
    // check and `set`, so two overlapping starts can't both claim an id.
    if (timers.has(timerId)) {
      throw createTimerError(`Workflow timer "${timerId}" already exists.`, { timerId });
    }
    const timer: WorkflowTimerRecord = cloneTimerRecord({
      errCode: 0,
      errMessage: "",
      timerId,
      title: readTrimmedString(input.title) ?? "Timer",
      startedAt: startedAt.toISOString(),
      status: "running",
      ...(input.metadata && { metadata: input.metadata }),
    });
    timers.set(timerId, timer);
    await options.onTimerStart?.({ timer: cloneTimerRecord(timer) });
    // The payload leaves out the status, which would still say "running" after the timer has
    // ended.
    const { status: _running, ...payload } = cloneTimerRecord(timer);
    return payload as WorkflowTimerPayload;
  }

  async function finish(input: WorkflowTimerFinish): Promise<WorkflowTimerRecord> {
    // Of a payload only the id counts; the rest comes from the stored record. A text must equal
    // the stored id, without the trimming that `start` does.
    const timerId = typeof input.timer === "string" ? input.timer : input.timer.timerId;
    const started = timers.get(timerId);
    if (!started) {
      throw createTimerError(`Workflow timer "${timerId}" was not started.`, { timerId });
    }
    if (started.status !== "running") {
      const { status } = started;
      throw createTimerError(
        `Workflow timer "${timerId}" already finished with status "${status}".`,
        { timerId, status },
      );
    }
    const endedAt = now();
    // Any status other than "failed" or "cleared" becomes "success", so a passed "running" can't
    // leave the timer open. Metadata given here wins over that of the start, and the result is an
    // object even when neither was given.
    const timer: WorkflowTimerRecord = {
      ...started,
      status: input.status === "failed" || input.status === "cleared" ? input.status : "success",
      endedAt: endedAt.toISOString(),
      durationMs: Math.max(0, endedAt.getTime() - Date.parse(started.startedAt)),
      ...(input.message !== undefined && { message: input.message }),
      metadata: { ...started.metadata, ...input.metadata },
    };
    timers.set(timerId, timer);
    await options.onTimerFinish?.({ timer: cloneTimerRecord(timer) });
    return cloneTimerRecord(timer);
  }

  async function clearRunningTimers(): Promise<WorkflowTimerRecord[]> {
    const cleared: WorkflowTimerRecord[] = [];
    // Not a snapshot: work that the program left behind may start and end timers meanwhile.
    for (const timer of timers.values()) {
      // The walk reads each record as it reaches it, so a timer that ended during an earlier
      // `finish` is skipped here instead of making `finish` throw.
      if (timer.status !== "running") continue;
      const message = "Workflow finished before this timer was ended.";
      cleared.push(await finish({ timer, status: "cleared", message }));
    }
    return cleared;
  }

  return {
    start,
    finish,
    clearRunningTimers,
    getTimers: () => Array.from(timers.values(), cloneTimerRecord),
  };
}

/**
 * The time is written in base 36, so a start at 2000 ms gives `timer-1jk-` and up to eight random
 * characters, which tell apart timers of the same millisecond.
 */
function createTimerId(startedAt: Date): string {
  const suffix = Math.random().toString(36).slice(2, 10);
  return `timer-${startedAt.getTime().toString(36)}-${suffix}`;
}

function createTimerError(message: string, metadata: Record<string, unknown>): WorkflowError {
  return new WorkflowError({ type: "workflow_execution", message, metadata });
}
