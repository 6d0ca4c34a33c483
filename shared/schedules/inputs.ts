/*
 * Turns an untyped value into a checked schedule, or throws at the first rule that it breaks. The
 * fields are read one after another and a new object is built from the results, so callers get the
 * trimmed timezone and the parsed trigger instead of the raw ones. The timezone has to be read
 * before the trigger, whose check takes it. Whether the entrypoint exists and declares these
 * parameters is not looked at here.
 */
import { scheduleError } from "./errors.ts";
import {
  assertJsonValue,
  assertOnlyFields,
  readBoundedString,
  readRecord,
  readString,
} from "./fields.ts";
import {
  WORKFLOW_SCHEDULE_NAME_MAX_LENGTH,
  WORKFLOW_SCHEDULE_PRESET_ID_PATTERN,
} from "./presets.ts";
import { validateWorkflowScheduleTimezone } from "./time-zones.ts";
import { parseWorkflowScheduleTrigger, type WorkflowScheduleTrigger } from "./triggers.ts";

/** What creates or changes a schedule. */
export interface WorkflowScheduleInput {
  name: string;
  enabled: boolean;
  /** The version that runs; a local schedule knows only "dev". */
  resolvedTarget: string;
  entrypointId: string;
  timezone: string;
  trigger: WorkflowScheduleTrigger;
  /** Compared with the entrypoint's parameters when the schedule is saved and whenever it fires. */
  paramValues: Record<string, unknown>;
}

/**
 * `satisfies` refuses a name that the interface lacks, but does not notice a missing one: a field
 * added to the interface has to be added here as well.
 */
const INPUT_FIELDS = [
  "name",
  "enabled",
  "resolvedTarget",
  "entrypointId",
  "timezone",
  "trigger",
  "paramValues",
] as const satisfies (keyof WorkflowScheduleInput)[];

export function parseWorkflowScheduleInput(value: unknown): WorkflowScheduleInput {
  const record = readRecord(value, "schedule");
  assertOnlyFields(record, "schedule", INPUT_FIELDS);

  const name = readBoundedString(record.name, "schedule.name", WORKFLOW_SCHEDULE_NAME_MAX_LENGTH);
  const { enabled } = record;
  if (typeof enabled !== "boolean") {
    throw scheduleError("fieldBoolean", "schedule.enabled must be a boolean.", {
      field: "schedule.enabled",
    });
  }
  const resolvedTarget = readString(record.resolvedTarget, "schedule.resolvedTarget");
  const entrypointId = readString(record.entrypointId, "schedule.entrypointId");
  // The rule for preset ids holds here too: "daily-report" passes, "Daily" and "1st" do not.
  if (!WORKFLOW_SCHEDULE_PRESET_ID_PATTERN.test(entrypointId)) {
    throw scheduleError("entrypointInvalid", "schedule.entrypointId is invalid.");
  }
  const timezone = validateWorkflowScheduleTimezone(
    readString(record.timezone, "schedule.timezone"),
  );
  const trigger = parseWorkflowScheduleTrigger(record.trigger, "schedule.trigger", timezone);
  const paramValues = readRecord(record.paramValues, "schedule.paramValues");
  assertJsonValue(paramValues, "schedule.paramValues");

  return { name, enabled, resolvedTarget, entrypointId, timezone, trigger, paramValues };
}
