/*
 * Stores workflow schedules in SQLite, with the files that their parameter values name. A record
 * is checked and previewed before it is written, and its row and file references change in one
 * transaction, so that a failure leaves neither half behind. Updating or deleting a single
 * schedule is refused while one of its fires is active. Reading checks a row again, so a stored
 * schedule can become unreadable; the list skips it with a warning, while fetching it alone
 * throws.
 */
import type { DatabaseSync, SQLInputValue } from "node:sqlite";
import { previewWorkflowSchedule, type WorkflowScheduleInput } from "@orvanta/shared/schedules";
import { requireNonEmptyText } from "./columns.ts";
import { transaction } from "./database.ts";
import { releaseFileRefs } from "./file-cleanup.ts";
import { collectWorkflowFileReferences } from "./file-references.ts";
import { findActiveWorkflowScheduleFire } from "./schedule-fires.ts";
import { normalizeWorkflowScheduleRecord, readWorkflowScheduleRow } from "./schedule-records.ts";
import type { PreviewedWorkflowSchedule, WorkflowScheduleRecord } from "./types.ts";
import { writeFileRef } from "./workflow-files.ts";

/**
 * The input replaces the stored one as a whole; nothing is merged. Id, workflow, creator and
 * creation time can't be changed through it.
 */
export interface WorkflowScheduleUpdate {
  workflowId: string;
  scheduleId: string;
  input: WorkflowScheduleInput;
  /** Counts only for an enabled schedule, which never falls due without it. */
  nextFireAt?: string;
  updatedAt: string;
}

/** Oldest first. */
export function listWorkflowSchedules(
  database: DatabaseSync,
  workflowId: string,
): PreviewedWorkflowSchedule[] {
  return database
    .prepare(
      "SELECT * FROM workflow_schedules WHERE workflow_id = ? ORDER BY created_at, schedule_id",
    )
    .all(requireNonEmptyText(workflowId, "Workflow id"))
    .flatMap((row) => {
      // The preview is inside the try as well, so a trigger that has no run left to show drops its
      // schedule from the list, not the whole list.
      try {
        return withPreview(readWorkflowScheduleRow(row));
      } catch (error) {
        // The others can still be seen and stopped. This one is switched off when it falls due.
        console.warn(`[local-desktop-store] schedule ${row.schedule_id} can't be read:`, error);
        return [];
      }
    });
}

export function getWorkflowSchedule(
  database: DatabaseSync,
  workflowId: string,
  scheduleId: string,
): WorkflowScheduleRecord | null {
  const row = database
    .prepare("SELECT * FROM workflow_schedules WHERE workflow_id = ? AND schedule_id = ?")
    .get(
      requireNonEmptyText(workflowId, "Workflow id"),
      requireNonEmptyText(scheduleId, "Workflow schedule id"),
    );
  // Throws for a row that can't be read. An update starts with this call and fails in the same
  // way.
  return row ? readWorkflowScheduleRow(row) : null;
}

export function createWorkflowSchedule(
  database: DatabaseSync,
  record: WorkflowScheduleRecord,
): PreviewedWorkflowSchedule {
  // The preview first: it fails for a trigger that never falls due, and then nothing must be stored.
  const schedule = withPreview(normalizeWorkflowScheduleRecord(record));
  return transaction(database, () => {
    database
      .prepare(
        `INSERT INTO workflow_schedules
          (name, enabled, resolved_target, entrypoint_id, timezone, trigger_json, param_values_json,
            next_fire_at, updated_at, schedule_id, workflow_id, created_by_user_id, created_at)
          VALUES (?, ?, ?, ?, ?, ?, ?, ?, ?, ?, ?, ?, ?)`,
      )
      .run(
        ...changeableColumns(schedule),
        schedule.id,
        schedule.workflowId,
        schedule.createdByUserId,
        schedule.createdAt,
      );
    // In the same transaction as the row: if a reference can't be written, the schedule isn't
    // stored either.
    holdFiles(database, schedule);
    return schedule;
  });
}

/** Its runs come and go; the files that the schedule names stay as long as it does. */
function holdFiles(database: DatabaseSync, schedule: WorkflowScheduleRecord): void {
  const { id, workflowId } = schedule;
  // Release comes first, so that a file which the new values no longer name loses its reference.
  // On creation there is normally nothing to release.
  releaseFileRefs(database, { workflowId, kinds: ["schedule"], refId: id });
  writeFileRefs(database, schedule);
}

function writeFileRefs(
  database: DatabaseSync,
  { id, workflowId, paramValues }: WorkflowScheduleRecord,
  isWanted: (fileId: string) => boolean = () => true,
): void {
  // Looks through the values alone; the names of the parameters don't matter.
  for (const file of collectWorkflowFileReferences(Object.values(paramValues))) {
    if (isWanted(file.id)) {
      writeFileRef(database, { file, kind: "schedule", refId: id, workflowId });
    }
  }
}

/** For schedules that were stored before they held their files. Those that are gone by now stay gone. */
export function holdFilesOfOlderSchedules(database: DatabaseSync): void {
  // A reference points to a row of workflow_files, so a file without one must be left out.
  const isKnown = database.prepare("SELECT 1 FROM workflow_files WHERE file_id = ?");
  // The text search only narrows the rows down; the references are really found when the values
  // are read. One reference is enough to pass over a schedule, so running this again adds nothing
  // for it.
  const rows = database
    .prepare(
      `SELECT * FROM workflow_schedules WHERE instr(param_values_json, 'storage') > 0
        AND schedule_id NOT IN (SELECT ref_id FROM file_refs WHERE ref_kind = 'schedule')`,
    )
    .all();
  for (const row of rows) {
    let schedule: WorkflowScheduleRecord;
    try {
      schedule = readWorkflowScheduleRow(row);
    } catch {
      continue; // It is switched off when it falls due.
    }
    writeFileRefs(database, schedule, (fileId) => isKnown.get(fileId) !== undefined);
  }
}

/** Null when there is no such schedule, "active_fire" while one of its fires awaits its end. */
export function updateWorkflowSchedule(
  database: DatabaseSync,
  { workflowId, scheduleId, input, nextFireAt, updatedAt }: WorkflowScheduleUpdate,
): PreviewedWorkflowSchedule | "active_fire" | null {
  // The check for an active fire and the write belong together, or a fire could begin between
  // them.
  return transaction(database, () => {
    const current = getWorkflowSchedule(database, workflowId, scheduleId);
    if (!current) return null;
    if (findActiveWorkflowScheduleFire(database, current.id)) return "active_fire";
    const { id, createdByUserId, createdAt } = current;
    // The stored fields follow the input, so the input can't replace them. Without a next fire in
    // the update the column becomes null, even if the schedule had one before.
    const schedule = withPreview(
      normalizeWorkflowScheduleRecord({
        ...input,
        id,
        workflowId: current.workflowId,
        createdByUserId,
        nextFireAt,
        createdAt,
        updatedAt,
      }),
    );
    database
      .prepare(
        `UPDATE workflow_schedules
          SET name = ?, enabled = ?, resolved_target = ?, entrypoint_id = ?, timezone = ?,
            trigger_json = ?, param_values_json = ?, next_fire_at = ?, updated_at = ?
          WHERE schedule_id = ?`,
      )
      .run(...changeableColumns(schedule), id);
    holdFiles(database, schedule);
    return schedule;
  });
}

/** Its fires go with it; the records of their runs stay. */
export function deleteWorkflowSchedule(
  database: DatabaseSync,
  workflowId: string,
  scheduleId: string,
): "deleted" | "not_found" | "active_fire" {
  const workflow = requireNonEmptyText(workflowId, "Workflow id");
  const id = requireNonEmptyText(scheduleId, "Workflow schedule id");
  return transaction(database, () => {
    // Asks only whether the row exists and doesn't parse it, so a schedule that can't be read any
    // more can still be deleted.
    const isStored = database
      .prepare("SELECT 1 FROM workflow_schedules WHERE workflow_id = ? AND schedule_id = ?")
      .get(workflow, id);
    if (!isStored) return "not_found";
    if (findActiveWorkflowScheduleFire(database, id)) return "active_fire";
    // The references have no foreign key to the schedule, so deleting the row would leave them
    // behind. The fires do have one and need no statement of their own.
    releaseFileRefs(database, { workflowId: workflow, kinds: ["schedule"], refId: id });
    database.prepare("DELETE FROM workflow_schedules WHERE schedule_id = ?").run(id);
    return "deleted";
  });
}

/** For a project that is no longer registered; active fires go too. */
export function deleteWorkflowScheduleProjectState(
  database: DatabaseSync,
  workflowId: string,
): void {
  const id = requireNonEmptyText(workflowId, "Workflow id");
  transaction(database, () => {
    // Without a ref id this covers the schedules of the whole workflow.
    releaseFileRefs(database, { workflowId: id, kinds: ["schedule"] });
    // Fires stand before the schedules they point to. The names are put into the SQL as text
    // because a table name can't be bound as a parameter; the id is bound.
    for (const table of [
      "workflow_schedule_fires",
      "workflow_schedules",
      "workflow_kv_revisions",
    ]) {
      database.prepare(`DELETE FROM ${table} WHERE workflow_id = ?`).run(id);
    }
  });
}

function withPreview(schedule: WorkflowScheduleRecord): PreviewedWorkflowSchedule {
  return { ...schedule, preview: previewWorkflowSchedule(schedule) };
}

/**
 * The order must match the first nine columns of both the insert and the update; the insert adds
 * four more for its thirteen placeholders. A missing next fire becomes null, since undefined can't
 * be bound, and enabled becomes 1 or 0 because reading compares it with 1.
 */
function changeableColumns(schedule: WorkflowScheduleRecord): SQLInputValue[] {
  return [
    schedule.name,
    schedule.enabled ? 1 : 0,
    schedule.resolvedTarget,
    schedule.entrypointId,
    schedule.timezone,
    JSON.stringify(schedule.trigger),
    JSON.stringify(schedule.paramValues),
    schedule.nextFireAt ?? null,
    schedule.updatedAt,
  ];
}
