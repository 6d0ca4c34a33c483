/** Readers of single fields. `field` is the path that a refusal names, such as "schedule.trigger.kind". */
import { isRecord, readTrimmedString } from "@orvanta/shared/json";
import { scheduleError } from "./errors.ts";

/**
 * Answers the same object, not a copy, so whoever changes the result changes the input.
 */
export function readRecord(value: unknown, field: string): Record<string, unknown> {
  if (!isRecord(value)) {
    throw scheduleError("fieldObject", `${field} must be an object.`, { field });
  }
  return value;
}

/**
 * What comes back is the trimmed text, and a text of nothing but spaces counts as empty.
 */
export function readString(value: unknown, field: string): string {
  const text = readTrimmedString(value);
  if (text === undefined) {
    throw scheduleError("fieldNonEmptyString", `${field} must be a non-empty string.`, { field });
  }
  return text;
}

/**
 * The limit applies after trimming, so spaces around a text never make it too long.
 */
export function readBoundedString(value: unknown, field: string, max: number): string {
  const text = readString(value, field);
  if (text.length > max) {
    throw scheduleError("fieldMaxLength", `${field} must not exceed ${max} characters.`, {
      field,
      max,
    });
  }
  return text;
}

/**
 * Only undefined counts as absent; null and "" are refused like any bad text.
 */
export function readOptionalBoundedString(
  value: unknown,
  field: string,
  max: number,
): string | undefined {
  return value === undefined ? undefined : readBoundedString(value, field, max);
}

export function assertOnlyFields(
  record: Record<string, unknown>,
  field: string,
  allowed: readonly string[],
): void {
  // Names count, not values: an unknown field is refused even when it holds undefined.
  if (!Object.keys(record).every((name) => allowed.includes(name))) {
    throw scheduleError("unsupportedFields", `${field} contains unsupported fields.`, { field });
  }
}

/**
 * Leaves the refusal to the caller, who knows the field and the range. Compare the result with
 * undefined, since 0 is a valid answer where the range includes it.
 */
export function readInteger(value: unknown, min: number, max: number): number | undefined {
  return Number.isInteger(value) && (value as number) >= min && (value as number) <= max
    ? (value as number)
    : undefined;
}

/** A time of day as "HH:mm". */
export function readScheduleTime(value: unknown, field: string): string {
  const text = readString(value, field);
  // Both hours and minutes need two digits, and the last time is 23:59: "9:00" and "24:00" are
  // refused.
  if (!/^(?:[01]\d|2[0-3]):[0-5]\d$/.test(text)) {
    throw scheduleError("timeFormat", `${field} must use HH:mm.`, { field });
  }
  return text;
}

/**
 * Takes a checked time: "09:30" gives 9 * 60 + 30 = 570, while "9:30" would give NaN.
 */
export function timeToMinutes(time: string): number {
  return Number(time.slice(0, 2)) * 60 + Number(time.slice(3));
}

/** Refuses what JSON text cannot hold as it is, naming the place: `schedule.paramValues.files[2]`. */
export function assertJsonValue(value: unknown, field: string): void {
  assertJson(value, field, new Set());
}

/**
 * `ancestors` holds the containers on the way down to this value; meeting one of them again means
 * a cycle.
 */
function assertJson(value: unknown, field: string, ancestors: Set<object>): void {
  if (value === null || typeof value === "string" || typeof value === "boolean") return;
  // NaN and the infinities fall through to the refusal, as do undefined, bigints and functions.
  if (Number.isFinite(value)) return;
  if (!isPlainContainer(value) || ancestors.has(value)) {
    throw scheduleError("jsonSerializable", `${field} must be JSON-serializable.`, { field });
  }
  ancestors.add(value);
  if (Array.isArray(value)) {
    // By index, so that a hole in the list is met as an absent value.
    for (let index = 0; index < value.length; index += 1) {
      assertJson(value[index], `${field}[${index}]`, ancestors);
    }
  } else {
    for (const [name, member] of Object.entries(value)) {
      assertJson(member, `${field}.${name}`, ancestors);
    }
  }
  // Without this, an object that stands in two sibling places would be taken for a cycle.
  ancestors.delete(value);
}

/**
 * Instances of classes, such as a Date or a Map, have another prototype and are refused, and so is
 * an object without any.
 */
function isPlainContainer(value: unknown): value is object {
  return (
    Array.isArray(value) || (isRecord(value) && Object.getPrototypeOf(value) === Object.prototype)
  );
}
