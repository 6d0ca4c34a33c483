import {
  parseWorkflowScheduleInput,
  parseWorkflowScheduleTrigger,
} from "@orvanta/shared/schedules";
import {
  parseJson,
  readJsonRecordColumn,
  readOptionalTextColumn,
  readTextColumn,
  requireNonEmptyText,
  requireValidDate,
  type Row,
} from "./columns.ts";
import type { WorkflowScheduleRecord } from "./types.ts";

/** Checks a schedule, whether it comes from a caller or from the database. */
export function normalizeWorkflowScheduleRecord(
  record: WorkflowScheduleRecord,
): WorkflowScheduleRecord {
  const { name, enabled, resolvedTarget, entrypointId, timezone, trigger, paramValues } = record;
  const input = parseWorkflowScheduleInput({
    name,
    enabled,
    resolvedTarget,
    entrypointId,
    timezone,
    trigger,
    paramValues,
  });
  const nextFireAt =
    record.nextFireAt && toTimeText(record.nextFireAt, "Workflow schedule next fire");
  return {
    id: requireNonEmptyText(record.id, "Workflow schedule id"),
    workflowId: requireNonEmptyText(record.workflowId, "Workflow id"),
    ...input,
    createdByUserId: requireNonEmptyText(record.createdByUserId, "Workflow schedule creator"),
    ...(input.enabled && nextFireAt && { nextFireAt }),
    createdAt: toTimeText(record.createdAt, "Workflow schedule creation time"),
    updatedAt: toTimeText(record.updatedAt, "Workflow schedule update time"),
  };
}

/** Fails for a row that is not valid any more, as when the platform has dropped its time zone. */
export function readWorkflowScheduleRow(row: Row): WorkflowScheduleRecord {
  const timezone = readTextColumn(row, "timezone");
  return normalizeWorkflowScheduleRecord({
    id: readTextColumn(row, "schedule_id"),
    workflowId: readTextColumn(row, "workflow_id"),
    name: readTextColumn(row, "name"),
    enabled: row.enabled === 1,
    resolvedTarget: readTextColumn(row, "resolved_target"),
    entrypointId: readTextColumn(row, "entrypoint_id"),
    timezone,
    trigger: parseWorkflowScheduleTrigger(
      parseJson(row.trigger_json),
      "stored workflow schedule trigger",
      timezone,
    ),
    paramValues: readJsonRecordColumn(row, "param_values_json"),
    createdByUserId: readTextColumn(row, "created_by_user_id"),
    nextFireAt: readOptionalTextColumn(row, "next_fire_at"),
    createdAt: readTextColumn(row, "created_at"),
    updatedAt: readTextColumn(row, "updated_at"),
  });
}

/** The one form in which times are stored, so that their texts order as the times do. */
export function toTimeText(value: Date | string | undefined, label: string): string {
  return requireValidDate(value, label).toISOString();
}
