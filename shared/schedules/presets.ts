/*
 * Reads the schedules that a project suggests and returns them in the order declared. The list is
 * taken as a whole: one bad preset throws, and no others are returned. A preset passes through the
 * same timezone and trigger checks as a schedule that is being saved. The id pattern and the name
 * limit are shared with the schedule input, so changing them here changes what saved schedules may
 * hold.
 */
import type { WorkflowProjectType } from "@orvanta/shared/project-types";
import { scheduleError } from "./errors.ts";
import {
  assertJsonValue,
  assertOnlyFields,
  readBoundedString,
  readOptionalBoundedString,
  readRecord,
  readString,
} from "./fields.ts";
import { validateWorkflowScheduleTimezone } from "./time-zones.ts";
import { parseWorkflowScheduleTrigger, type WorkflowScheduleTrigger } from "./triggers.ts";

/** Ids of presets, and of the entrypoints that schedules name. */
export const WORKFLOW_SCHEDULE_PRESET_ID_PATTERN = /^[a-z][a-z0-9_-]{0,63}$/;
/** Of preset titles and schedule names. */
export const WORKFLOW_SCHEDULE_NAME_MAX_LENGTH = 100;
export const WORKFLOW_SCHEDULE_MAX_PRESETS = 20;
const DESCRIPTION_MAX_LENGTH = 500;

/** A schedule that a project suggests in its `package.json`. None is enabled by itself. */
export interface WorkflowSchedulePreset {
  /**
   * Unique within the project's list.
   */
  id: string;
  title: string;
  description?: string;
  entrypointId: string;
  timezone: string;
  trigger: WorkflowScheduleTrigger;
  paramValues: Record<string, unknown>;
}

/**
 * Has to name all fields of the interface, the optional one included; the compiler reports a wrong
 * name here but not a forgotten one.
 */
const PRESET_FIELDS = [
  "id",
  "title",
  "description",
  "entrypointId",
  "timezone",
  "trigger",
  "paramValues",
] as const satisfies (keyof WorkflowSchedulePreset)[];

/** Reads `orvanta.schedulePresets`. Whether the entrypoints exist and take the values is the caller's check. */
export function parseWorkflowSchedulePresets(
  value: unknown,
  projectType: WorkflowProjectType,
): WorkflowSchedulePreset[] {
  // A project of any type may leave the presets out. This has to come before the type check, which
  // refuses even an empty list.
  if (value === undefined) return [];
  if (projectType !== "workflow") {
    throw scheduleError(
      "onlyWorkflowPresets",
      "Only Workflow projects can declare orvanta.schedulePresets.",
    );
  }
  const max = WORKFLOW_SCHEDULE_MAX_PRESETS;
  // The length is tested before any element is read, so an overlong list is refused without work
  // on its content.
  if (!Array.isArray(value) || value.length > max) {
    throw scheduleError(
      "presetsArrayMax",
      `orvanta.schedulePresets must be an array with at most ${max} items.`,
      { max },
    );
  }
  // Made anew for a call and filled by `readPreset`, so ids have to differ within one list, not
  // between projects.
  const seenIds = new Set<string>();
  // `Array.from` also visits the holes of a sparse array, which `map` would skip and leave in the
  // result. The index goes into the field path, so an error in the third preset names
  // "orvanta.schedulePresets[2]".
  return Array.from(value, (element, index) =>
    readPreset(element, `orvanta.schedulePresets[${index}]`, seenIds),
  );
}

function readPreset(value: unknown, field: string, seenIds: Set<string>): WorkflowSchedulePreset {
  const record = readRecord(value, field);
  assertOnlyFields(record, field, PRESET_FIELDS);

  const id = readString(record.id, `${field}.id`);
  if (!WORKFLOW_SCHEDULE_PRESET_ID_PATTERN.test(id)) {
    throw scheduleError("invalidPresetId", `${field}.id is invalid.`, { field: `${field}.id` });
  }
  // Compared exactly as written, which suffices because the pattern allows no capitals. The second
  // of two equal ids is the one that fails.
  if (seenIds.has(id)) {
    throw scheduleError(
      "duplicatePresetId",
      `orvanta.schedulePresets contains duplicate id "${id}".`,
      { id },
    );
  }
  seenIds.add(id);

  const title = readBoundedString(
    record.title,
    `${field}.title`,
    WORKFLOW_SCHEDULE_NAME_MAX_LENGTH,
  );
  const description = readOptionalBoundedString(
    record.description,
    `${field}.description`,
    DESCRIPTION_MAX_LENGTH,
  );
  const entrypointId = readString(record.entrypointId, `${field}.entrypointId`);
  const timezone = validateWorkflowScheduleTimezone(
    readString(record.timezone, `${field}.timezone`),
  );
  const trigger = parseWorkflowScheduleTrigger(record.trigger, `${field}.trigger`, timezone);
  const paramValues = readRecord(record.paramValues, `${field}.paramValues`);
  assertJsonValue(paramValues, `${field}.paramValues`);

  // Without a description the spread adds nothing, so the key is absent instead of present with
  // undefined.
  return {
    id,
    title,
    ...(description !== undefined && { description }),
    entrypointId,
    timezone,
    trigger,
    paramValues,
  };
}
