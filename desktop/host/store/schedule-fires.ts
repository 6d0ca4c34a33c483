/** The fires of schedules, from their claim to the end of their run. */
import { randomUUID } from "node:crypto";
import type { DatabaseSync } from "node:sqlite";
import {
  normalizeLimit,
  readOptionalTextColumn,
  readTextColumn,
  requireNonEmptyText,
  type Row,
} from "./columns.ts";
import { toTimeText } from "./schedule-records.ts";
import type {
  LocalRunRecord,
  WorkflowScheduleFire,
  WorkflowScheduleFireStatus,
  WorkflowScheduleRecord,
} from "./types.ts";

const MAX_LISTED_FIRES = 200;
const DEFAULT_LISTED_FIRES = 50;

/**
 * Few fires are, of all that were ever kept. Sorting by `+created_at` has SQLite find them by their status
 * instead of reading all in their order.
 */
const ACTIVE_STATUSES = "('pending', 'running', 'waiting_for_input')";
/**
 * The `Record` type makes the compiler ask for a decision on each status that is added. The
 * statuses marked `false` must be the ones named in `ACTIVE_STATUSES`: one missing there would not
 * be found as active, and its schedule could start a second fire beside it.
 */
const IS_TERMINAL: Record<WorkflowScheduleFireStatus, boolean> = {
  pending: false,
  running: false,
  waiting_for_input: false,
  success: true,
  failed: true,
  skipped_overlap: true,
  skipped_missed: true,
  skipped_authorization: true,
  skipped_invalid_target: true,
};

export function isWorkflowScheduleFireStatus(value: string): value is WorkflowScheduleFireStatus {
  // `Object.hasOwn` looks at the own keys alone, so that an inherited name such as "toString" does
  // not pass for a status.
  return Object.hasOwn(IS_TERMINAL, value);
}

export function isTerminalWorkflowScheduleFireStatus(status: WorkflowScheduleFireStatus): boolean {
  return IS_TERMINAL[status];
}

export interface WorkflowScheduleFireQuery {
  workflowId: string;
  scheduleId: string;
  limit?: number | null;
}

/** Newest first. */
export function listWorkflowScheduleFires(
  database: DatabaseSync,
  { workflowId, scheduleId, limit }: WorkflowScheduleFireQuery,
): WorkflowScheduleFire[] {
  // A missing or null limit becomes 50 before it is normalized with the bounds 1 and 200.
  // `fire_id` settles the order of fires that were created in the same millisecond, so that it
  // stays the same from call to call.
  return database
    .prepare(
      `SELECT * FROM workflow_schedule_fires WHERE workflow_id = ? AND schedule_id = ?
        ORDER BY created_at DESC, fire_id DESC LIMIT ?`,
    )
    .all(
      requireNonEmptyText(workflowId, "Workflow id"),
      requireNonEmptyText(scheduleId, "Workflow schedule id"),
      normalizeLimit(limit ?? DEFAULT_LISTED_FIRES, 1, MAX_LISTED_FIRES),
    )
    .map(readWorkflowScheduleFireRow);
}

/** Of all schedules, oldest first. */
export function listActiveWorkflowScheduleFires(database: DatabaseSync): WorkflowScheduleFire[] {
  // The subquery leaves out fires whose schedule has no row any more.
  return database
    .prepare(
      `SELECT * FROM workflow_schedule_fires
        WHERE schedule_id IN (SELECT schedule_id FROM workflow_schedules)
          AND status IN ${ACTIVE_STATUSES}
        ORDER BY +created_at, fire_id`,
    )
    .all()
    .map(readWorkflowScheduleFireRow);
}

/**
 * The functions that change a fire end with this lookup: they answer the row as it is stored
 * afterwards, or null when no fire has the id.
 */
export function getWorkflowScheduleFire(
  database: DatabaseSync,
  fireId: string,
): WorkflowScheduleFire | null {
  const row = database
    .prepare("SELECT * FROM workflow_schedule_fires WHERE fire_id = ?")
    .get(requireNonEmptyText(fireId, "Workflow schedule fire id"));
  return row ? readWorkflowScheduleFireRow(row) : null;
}

/** A fire that still awaits its end: until then its schedule starts no other and can't be changed. */
export function findActiveWorkflowScheduleFire(
  database: DatabaseSync,
  scheduleId: string,
): WorkflowScheduleFire | null {
  // `startFire` asks this before it inserts, in one transaction: null leads to a pending fire, a
  // found one to a fire with the status "skipped_overlap".
  const row = database
    .prepare(
      `SELECT * FROM workflow_schedule_fires WHERE schedule_id = ? AND status IN ${ACTIVE_STATUSES}
        ORDER BY +created_at, fire_id LIMIT 1`,
    )
    .get(scheduleId);
  return row ? readWorkflowScheduleFireRow(row) : null;
}

/**
 * Serves fires that are to run, which come with a `runId`, and skipped ones, which come with a
 * `reason`. A skipped fire is over as soon as it exists: claimed at 10:00 for 09:00, it has 09:00
 * as `scheduled_for` and 10:00 as `created_at`, `updated_at` and `finished_at`. For a pending one
 * `finished_at` stays null.
 */
export function insertWorkflowScheduleFire(
  database: DatabaseSync,
  options: {
    schedule: WorkflowScheduleRecord;
    scheduledFor: string;
    status: WorkflowScheduleFireStatus;
    /**
     * Chosen before the run starts. It is the only link by which
     * `reconcileWorkflowScheduleFireForRun` finds the fire again.
     */
    runId?: string;
    reason?: string;
    now: string;
  },
): WorkflowScheduleFire {
  const { schedule, status, now } = options;
  const row = database
    .prepare(
      `INSERT INTO workflow_schedule_fires
        (fire_id, schedule_id, workflow_id, scheduled_for, status, run_id, reason, finished_at,
          created_at, updated_at)
        VALUES (?, ?, ?, ?, ?, ?, ?, ?, ?, ?) RETURNING *`,
    )
    .get(
      randomUUID(),
      schedule.id,
      schedule.workflowId,
      options.scheduledFor,
      status,
      options.runId ?? null,
      options.reason ?? null,
      isTerminalWorkflowScheduleFireStatus(status) ? now : null,
      now,
      now,
    );
  return readWorkflowScheduleFireRow(row!);
}

/** Changes only a pending fire. */
export function markWorkflowScheduleFireRunning(
  database: DatabaseSync,
  fireId: string,
  startedAt: Date | string = new Date(),
): WorkflowScheduleFire | null {
  const time = toTimeText(startedAt, "Workflow schedule fire start time");
  // The condition on the status makes a second call harmless and keeps a fire that has ended from
  // coming back to life. The answer is the stored fire in either case, so a caller has to read its
  // status to learn whether it runs.
  database
    .prepare(
      `UPDATE workflow_schedule_fires
        SET status = 'running', started_at = coalesce(started_at, ?), updated_at = ?
        WHERE fire_id = ? AND status = 'pending'`,
    )
    .run(time, time, requireNonEmptyText(fireId, "Workflow schedule fire id"));
  return getWorkflowScheduleFire(database, fireId);
}

export interface WorkflowScheduleFireOutcome {
  fireId: string;
  /** Absent where no run has come of it. */
  runId?: string;
  status: WorkflowScheduleFireStatus;
  reason?: string;
  finishedAt?: Date | string;
}

/** Sets the status whatever it was before; also an active one, when an answered run goes on. */
export function finishWorkflowScheduleFire(
  database: DatabaseSync,
  { fireId, runId, status, reason, finishedAt = new Date() }: WorkflowScheduleFireOutcome,
): WorkflowScheduleFire | null {
  const time = toTimeText(finishedAt, "Workflow schedule fire finish time");
  // Nothing is merged: a `runId` or `reason` that is left out clears the stored one, and an active
  // status clears `finished_at`. `started_at` is not touched.
  database
    .prepare(
      `UPDATE workflow_schedule_fires
        SET run_id = ?, status = ?, reason = ?, finished_at = ?, updated_at = ?
        WHERE fire_id = ?`,
    )
    .run(
      runId ?? null,
      status,
      reason ?? null,
      isTerminalWorkflowScheduleFireStatus(status) ? time : null,
      time,
      requireNonEmptyText(fireId, "Workflow schedule fire id"),
    );
  return getWorkflowScheduleFire(database, fireId);
}

/** Gives the fire that started a run the outcome of that run; null for a run that no fire started. */
export function reconcileWorkflowScheduleFireForRun(
  database: DatabaseSync,
  run: Pick<LocalRunRecord, "runId" | "status">,
): WorkflowScheduleFire | null {
  if (!run.runId) return null;
  const row = database
    .prepare("SELECT fire_id FROM workflow_schedule_fires WHERE run_id = ?")
    .get(run.runId);
  if (!row) return null;
  // A run that "timed_out" makes the fire "failed" with the reason `Run finished with status
  // "timed_out".` Any other outcome passes no reason, which removes an earlier one.
  const status = workflowScheduleFireStatusFromRun(run.status);
  return finishWorkflowScheduleFire(database, {
    fireId: readTextColumn(row, "fire_id"),
    runId: run.runId,
    status,
    reason: status === "failed" ? `Run finished with status "${run.status}".` : undefined,
  });
}

/** Nobody can answer a run that is gone, and a fire that waits keeps its schedule from the next one. */
export function endFireOfDeletedRun(database: DatabaseSync, runId: string): void {
  // A fire in another status is left alone, so that deleting an old run does not change the
  // outcome its fire has recorded.
  const row = database
    .prepare(
      `SELECT fire_id FROM workflow_schedule_fires
        WHERE run_id = ? AND status = 'waiting_for_input'`,
    )
    .get(runId);
  if (!row) return;
  // Without a `runId` the fire no longer points to the deleted run.
  finishWorkflowScheduleFire(database, {
    fireId: readTextColumn(row, "fire_id"),
    status: "failed",
    reason: "The run was deleted while it waited for input.",
  });
}

export function workflowScheduleFireStatusFromRun(runStatus: string): WorkflowScheduleFireStatus {
  switch (runStatus) {
    case "waiting_for_input":
    case "success":
      return runStatus;
    case "running":
    // A run that is queued or waiting still occupies its schedule, so its fire has to stay active.
    case "queued":
    case "waiting":
      return "running";
    // A status unknown here ends the fire, rather than leaving it active and blocking its
    // schedule.
    default:
      return "failed";
  }
}

function readWorkflowScheduleFireRow(row: Row): WorkflowScheduleFire {
  const status = readTextColumn(row, "status");
  // One such row fails the whole list that it is read for.
  if (!isWorkflowScheduleFireStatus(status)) {
    throw new Error(`Stored workflow schedule fire status "${status}" is invalid.`);
  }
  const runId = readOptionalTextColumn(row, "run_id");
  const reason = readOptionalTextColumn(row, "reason");
  const startedAt = readOptionalTextColumn(row, "started_at");
  const finishedAt = readOptionalTextColumn(row, "finished_at");
  // Columns that are null or empty leave their key out of the result.
  return {
    id: readTextColumn(row, "fire_id"),
    scheduleId: readTextColumn(row, "schedule_id"),
    workflowId: readTextColumn(row, "workflow_id"),
    scheduledFor: readTextColumn(row, "scheduled_for"),
    status,
    ...(runId && { runId }),
    ...(reason && { reason }),
    ...(startedAt && { startedAt }),
    ...(finishedAt && { finishedAt }),
    createdAt: readTextColumn(row, "created_at"),
    updatedAt: readTextColumn(row, "updated_at"),
  };
}
