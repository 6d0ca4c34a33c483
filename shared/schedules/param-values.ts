/** Whether fixed parameter values suit the parameters that an entrypoint declares. */
import { tryParseJson } from "@orvanta/shared/json";
import {
  isMultiParam,
  parseDateParts,
  parseDateRange,
  parseDateTimeParts,
  parseTimeParts,
  type WorkflowParamControl,
  type WorkflowParamDefinition,
} from "@orvanta/shared/workflow-params";
import { scheduleError } from "./errors.ts";
import { assertJsonValue } from "./fields.ts";

/**
 * The keys also decide which controls count as date controls, and the texts appear in error
 * messages. A new key needs a case in `isValidScheduleDateValue` as well.
 */
const DATE_FORMATS = {
  date: "YYYY-MM-DD",
  time: "HH:mm:ss",
  datetime: "YYYY-MM-DDTHH:mm:ss",
  "date-range": "YYYY-MM-DD/YYYY-MM-DD",
} as const;

type ScheduleDateControl = keyof typeof DATE_FORMATS;

/** What a schedule may say for yes and no. An empty text is neither: it is no value. */
const ACCEPTED_BOOLEAN_TEXTS = ["true", "false", "1", "0", "yes", "no", "on", "off"];

/**
 * Throws at the first problem and returns nothing, so the values themselves are neither converted
 * nor filled in with defaults. Unknown names are refused before a single value is looked at.
 */
export function validateWorkflowScheduleParamValues(
  paramValues: Record<string, unknown>,
  params: readonly WorkflowParamDefinition[],
  field = "schedule.paramValues",
): void {
  // A set makes the test an exact match of names, so a value called "constructor" is unknown
  // unless a parameter declares it.
  const declared = new Set(params.map((param) => param.name));
  const unknown = Object.keys(paramValues).filter((name) => !declared.has(name));
  if (unknown.length > 0) {
    const names = unknown.join(", ");
    throw scheduleError("unknownParams", `${field} contains unknown parameter(s): ${names}.`, {
      field,
      names,
    });
  }
  for (const param of params) {
    // A given empty value means none; it does not bring the default back.
    const value = Object.hasOwn(paramValues, param.name)
      ? paramValues[param.name]
      : param.defaultValue;
    validateParam(param, value, `${field}.${param.name}`);
  }
}

/**
 * The order decides which error is reported: a missing value first, then a wrong type, then an
 * option that is not on the list.
 */
function validateParam(param: WorkflowParamDefinition, value: unknown, field: string): void {
  const values = readScheduleParamValues(param, value);
  // An empty list counts as missing too, where the parameter takes several values. An optional
  // parameter without a value passes, as both loops have nothing to do.
  if (values.length === 0 && param.required === true) {
    throw scheduleError("fieldRequired", `${field} is required.`, { field });
  }
  for (const single of values) {
    validateScheduleParamValue(param, single, field);
  }
  // An empty list of options is not the same as none: it passes this line, and then any value is
  // refused.
  if (!param.options) return;
  for (const single of values) {
    // Options are compared as text, so 1 matches "1" and true matches "true". Objects go through
    // JSON, since `String` would make "[object Object]" of them.
    const text = typeof single === "object" ? JSON.stringify(single) : String(single);
    if (!param.options.some((option) => option.value === text)) {
      throw scheduleError("unsupportedOption", `${field} contains unsupported option "${text}".`, {
        field,
        value: text,
      });
    }
  }
}

/** The values to check: none for an empty one, and the elements of a list where the parameter takes several. */
export function readScheduleParamValues(param: WorkflowParamDefinition, value: unknown): unknown[] {
  if (value === undefined || value === null || value === "") return [];
  // A parameter that takes one value gets a list as a single value, which the scalar check then
  // refuses.
  if (!isMultiParam(param)) return [value];
  // A list may also come as JSON text: "[1, 2]" gives the two values 1 and 2. The text "3" is no
  // list and stays one value.
  const list = typeof value === "string" ? tryParseJson(value) : value;
  return Array.isArray(list) ? list : [value];
}

/**
 * Checks one element as returned by `readScheduleParamValues`. An empty text must not get here for
 * a number, as it would pass as 0.
 */
export function validateScheduleParamValue(
  param: WorkflowParamDefinition,
  value: unknown,
  field: string,
): void {
  switch (param.type) {
    case "file":
      return assertJsonValue(value, field);
    case "number":
      if (!isScheduleNumberValue(value)) {
        throw scheduleError("fieldNumber", `${field} must be a number.`, { field });
      }
      return;
    case "boolean":
      if (!isScheduleBooleanValue(value)) {
        throw scheduleError("fieldBoolean", `${field} must be a boolean.`, { field });
      }
      return;
    // Covers text parameters and those without a type. The control matters only here: a number
    // with a date control is checked as a number.
    default:
      if (!["string", "number", "boolean"].includes(typeof value)) {
        throw scheduleError("fieldScalar", `${field} must be a string-compatible scalar value.`, {
          field,
        });
      }
      if (isScheduleDateControl(param.control)) {
        assertDateValue(param.control, value, field);
      }
  }
}

function assertDateValue(control: ScheduleDateControl, value: unknown, field: string): void {
  // The scalar check before this lets numbers through, so 20240101 is refused here because it is
  // not a text.
  if (typeof value === "string" && isValidScheduleDateValue(control, value)) return;
  const format = scheduleDateFormat(control);
  if (control === "date-range") {
    throw scheduleError(
      "fieldDateRange",
      `${field} must use ${format} with a non-decreasing range.`,
      { field, format },
    );
  }
  throw scheduleError("fieldDateFormat", `${field} must use ${format}.`, { field, format });
}

/**
 * The type is tested first because `Number(true)` is 1 and `Number(null)` is 0, which would let
 * both pass. `Number` wants the whole text to be numeric, so "12px" fails, where `parseFloat`
 * would read 12.
 */
function isScheduleNumberValue(value: unknown): boolean {
  return (typeof value === "number" || typeof value === "string") && Number.isFinite(Number(value));
}

export function isScheduleBooleanValue(value: unknown): boolean {
  // Case and outer spaces do not matter: " YES " becomes "yes" and passes.
  if (typeof value === "string") return ACCEPTED_BOOLEAN_TEXTS.includes(value.trim().toLowerCase());
  return typeof value === "boolean" || value === 0 || value === 1;
}

export function isScheduleDateControl(
  control: WorkflowParamControl | undefined,
): control is ScheduleDateControl {
  // `Object.hasOwn` keeps inherited names such as "toString" from counting as date controls.
  return control !== undefined && Object.hasOwn(DATE_FORMATS, control);
}

export function scheduleDateFormat(control: ScheduleDateControl): string {
  return DATE_FORMATS[control];
}

export function isValidScheduleDateValue(control: ScheduleDateControl, value: string): boolean {
  switch (control) {
    case "date":
      return isValidDate(value);
    case "time":
      return isValidTime(value);
    case "datetime":
      return parseDateTimeParts(value) !== undefined;
    case "date-range": {
      const range = parseDateRange(value);
      // A range of a single day is valid, so equal ends pass.
      return range !== undefined && range.from <= range.to;
    }
  }
}

export function isValidDate(text: string): boolean {
  return parseDateParts(text) !== undefined;
}

export function isValidTime(text: string): boolean {
  return parseTimeParts(text) !== undefined;
}
