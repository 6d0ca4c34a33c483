/** Decides which schedule fires next. */
import { randomUUID } from "node:crypto";
import type { DatabaseSync } from "node:sqlite";
import { describeError } from "@orvanta/shared/errors";
import {
  getNextWorkflowScheduleOccurrence,
  isWorkflowScheduleFireMissed,
} from "@orvanta/shared/schedules";
import { readTextColumn, requireValidDate, type Row } from "./columns.ts";
import { transaction } from "./database.ts";
import {
  findActiveWorkflowScheduleFire,
  getWorkflowScheduleFire,
  insertWorkflowScheduleFire,
} from "./schedule-fires.ts";
import { readWorkflowScheduleRow, toTimeText } from "./schedule-records.ts";
import { getWorkflowSchedule } from "./schedules.ts";
import type { WorkflowScheduleClaim, WorkflowScheduleRecord } from "./types.ts";

export interface WorkflowScheduleClaimOptions {
  now: Date | string;
  /** From this lateness on an occurrence is skipped. */
  missedAfterMs: number;
  /** After a pause: only what was due until then is claimed, and what was due earlier is skipped. */
  skipPastDueBefore?: Date | string;
}

/**
 * Takes the schedule that fell due first, moves it on to its first occurrence after `now`, and records
 * one fire for all that it has missed.
 */
export function claimNextWorkflowScheduleFire(
  database: DatabaseSync,
  options: WorkflowScheduleClaimOptions,
): WorkflowScheduleClaim {
  const now = toTimeText(options.now, "Workflow schedule claim time");
  const cutoff =
    options.skipPastDueBefore &&
    toTimeText(options.skipPastDueBefore, "Workflow schedule recovery cutoff");

  return transaction(database, () => {
    recomputeFutureSchedules(database, now);
    const due = takeNextDueSchedule(database, now, cutoff ?? now);
    if (!due) return { kind: "none" };
    const { schedule, scheduledFor } = due;

    // A run at once can have taken this very millisecond.
    const taken = database
      .prepare(
        "SELECT fire_id FROM workflow_schedule_fires WHERE schedule_id = ? AND scheduled_for = ?",
      )
      .get(schedule.id, scheduledFor);
    if (taken) {
      return {
        kind: "advanced",
        fire: getWorkflowScheduleFire(database, readTextColumn(taken, "fire_id"))!,
      };
    }

    const isMissed = cutoff
      ? scheduledFor < cutoff
      : isWorkflowScheduleFireMissed({
          scheduledFor,
          now,
          missedAfterMs: Math.max(options.missedAfterMs, 0),
        });
    if (isMissed) {
      const fire = insertWorkflowScheduleFire(database, {
        schedule,
        scheduledFor,
        status: "skipped_missed",
        reason: "Missed triggers were skipped while the Desktop was not actively scheduling.",
        now,
      });
      return { kind: "advanced", fire };
    }
    return startFire(database, schedule, scheduledFor, now);
  });
}

/** Runs a schedule on the user's request, enabled or not; when it falls due next does not change. */
export function createImmediateWorkflowScheduleFire(
  database: DatabaseSync,
  workflowId: string,
  scheduleId: string,
  time: Date | string = new Date(),
): WorkflowScheduleClaim {
  const now = toTimeText(time, "Workflow schedule immediate fire time");
  return transaction(database, () => {
    const schedule = getWorkflowSchedule(database, workflowId, scheduleId);
    if (!schedule) return { kind: "none" };
    const latest = database
      .prepare(
        "SELECT max(scheduled_for) AS scheduled_for FROM workflow_schedule_fires WHERE schedule_id = ?",
      )
      .get(schedule.id)?.scheduled_for;
    // Two fires of a schedule never stand for the same time.
    const scheduledFor =
      typeof latest === "string" && latest >= now ? millisecondAfter(latest) : now;
    return startFire(database, schedule, scheduledFor, now);
  });
}

function millisecondAfter(time: string): string {
  const date = requireValidDate(time, "Workflow schedule last immediate fire");
  return new Date(date.getTime() + 1).toISOString();
}

/** A fire for the caller to run, or a skipped one while the previous fire has not ended. */
function startFire(
  database: DatabaseSync,
  schedule: WorkflowScheduleRecord,
  scheduledFor: string,
  now: string,
): WorkflowScheduleClaim {
  const active = findActiveWorkflowScheduleFire(database, schedule.id);
  if (active) {
    const fire = insertWorkflowScheduleFire(database, {
      schedule,
      scheduledFor,
      status: "skipped_overlap",
      reason: `Previous fire "${active.id}" is still ${active.status}.`,
      now,
    });
    return { kind: "advanced", fire };
  }
  const fire = insertWorkflowScheduleFire(database, {
    schedule,
    scheduledFor,
    status: "pending",
    runId: randomUUID(),
    now,
  });
  return { kind: "claimed", claim: { schedule, fire } };
}

/**
 * A clock that was ahead for a moment has moved schedules on to times that are still far away. They were
 * changed later than now, by which they are known, and their next occurrence counts from now again. What was
 * skipped of times that have not come is forgotten, so that these can fire.
 */
function recomputeFutureSchedules(database: DatabaseSync, now: string): void {
  const rows = database
    .prepare("SELECT * FROM workflow_schedules WHERE enabled = 1 AND updated_at > ?")
    .all(now);
  for (const row of rows) {
    const id = readTextColumn(row, "schedule_id");
    let next: Date;
    try {
      next = getNextWorkflowScheduleOccurrence({ ...readWorkflowScheduleRow(row), after: now });
    } catch (error) {
      switchOff(database, row, error);
      continue;
    }
    database
      .prepare(
        `DELETE FROM workflow_schedule_fires
          WHERE schedule_id = ? AND scheduled_for > ? AND status = 'skipped_missed'`,
      )
      .run(id, now);
    database
      .prepare(
        "UPDATE workflow_schedules SET next_fire_at = ?, updated_at = ? WHERE schedule_id = ?",
      )
      .run(next.toISOString(), now, id);
  }
}

/** The first due schedule, moved on to its next occurrence, as it was before. */
function takeNextDueSchedule(
  database: DatabaseSync,
  now: string,
  dueLimit: string,
): { schedule: WorkflowScheduleRecord; scheduledFor: string } | undefined {
  const selectDue = database.prepare(
    `SELECT * FROM workflow_schedules WHERE enabled = 1 AND next_fire_at <= ?
      ORDER BY next_fire_at, schedule_id LIMIT 1`,
  );
  for (let row = selectDue.get(dueLimit); row; row = selectDue.get(dueLimit)) {
    let schedule: WorkflowScheduleRecord;
    let scheduledFor: string;
    let next: Date;
    try {
      schedule = readWorkflowScheduleRow(row);
      scheduledFor = toTimeText(schedule.nextFireAt, "Workflow schedule next fire");
      next = getNextWorkflowScheduleOccurrence({ ...schedule, after: now });
    } catch (error) {
      switchOff(database, row, error);
      continue;
    }
    database
      .prepare(
        "UPDATE workflow_schedules SET next_fire_at = ?, updated_at = ? WHERE schedule_id = ?",
      )
      .run(next.toISOString(), now, schedule.id);
    return { schedule, scheduledFor };
  }
  return undefined;
}

/** A schedule that can't be read or moved on would come first at every claim, and stop all others. */
function switchOff(database: DatabaseSync, row: Row, error: unknown): void {
  const scheduleId = readTextColumn(row, "schedule_id");
  database
    .prepare("UPDATE workflow_schedules SET enabled = 0, next_fire_at = NULL WHERE schedule_id = ?")
    .run(scheduleId);
  const reason = describeError(error);
  console.warn(
    `[local-desktop-store] schedule "${readTextColumn(row, "name")}" (${scheduleId}) was switched off: ${reason}`,
  );
}
