/** Schedules and their fires in words. */
import { i18n, translateOrvantaI18nDescriptor, type MessageKey } from "@orvanta/shared/i18n";
import type { WorkflowScheduleTrigger } from "@orvanta/shared/schedules";
import type {
  WorkflowScheduleFire,
  WorkflowScheduleFireStatus,
} from "../../../host/store/types.ts";
import { formatDateTimeText, formatDesktopDateTime } from "../../kit/dates/index.ts";
import type { Tone } from "../../kit/theme/index.ts";
import { getWorkflowScheduleFireReasonI18n } from "./fire-reasons.ts";

/**
 * The order carries meaning, since a day's number less one is its index, and each name is also the
 * last part of a message key.
 */
export const WEEKDAYS = [
  "monday",
  "tuesday",
  "wednesday",
  "thursday",
  "friday",
  "saturday",
  "sunday",
] as const;

/** Of a day from 1 to 7. */
export function formatWeekday(day: number): string {
  // Day 1 gives "monday" and 7 gives "sunday". For 0 or 8 there is no name, and the number itself
  // is shown.
  const name = WEEKDAYS[day - 1];
  return name ? i18n.t(`schedule.weekday.${name}`) : String(day);
}

export function formatWorkflowScheduleTrigger(trigger: WorkflowScheduleTrigger): string {
  // Narrowing by `kind` comes first, because the fields read below belong to the interval kind.
  if (trigger.kind === "cron") return `Cron ${trigger.expression}`;
  const { weekdays, windows, intervalMinutes } = trigger;
  // Days 1 and 7 with the window 09:00 to 12:00 and 60 minutes read "Mon, Sun 09:00-12:00, every
  // 60 minutes" in English.
  return i18n.t("schedule.triggerSummary", {
    weekdays: weekdays.map(formatWeekday).join(i18n.t("listSeparator")),
    windows: windows.map(({ start, end }) => `${start}-${end}`).join(" / "),
    minutes: intervalMinutes,
  });
}

/** In the schedule's own time zone, where this system knows it. A text that is no date stays as it is. */
export function formatScheduleDate(value: string, timeZone?: string): string {
  // If the first formatter yields nothing, the second is given the text without the zone.
  return formatDesktopDateTime(value, { timeZone }) ?? formatDateTimeText(value);
}

/**
 * The Record type makes the compiler demand a message and a tone for each status that is added to
 * the union.
 */
const FIRE_STATUSES: Record<WorkflowScheduleFireStatus, [MessageKey<"common">, Tone]> = {
  pending: ["schedule.fireStatus.pending", "warning"],
  running: ["schedule.fireStatus.running", "warning"],
  waiting_for_input: ["schedule.fireStatus.waitingForInput", "warning"],
  success: ["schedule.fireStatus.success", "success"],
  failed: ["schedule.fireStatus.failed", "danger"],
  skipped_overlap: ["schedule.fireStatus.skippedOverlap", "danger"],
  skipped_missed: ["schedule.fireStatus.skippedMissed", "danger"],
  skipped_authorization: ["schedule.fireStatus.skippedAuthorization", "danger"],
  skipped_invalid_target: ["schedule.fireStatus.skippedInvalidTarget", "danger"],
};

/** Nothing for a status that nobody here knows. */
export function formatFireStatus(status: WorkflowScheduleFireStatus): string | undefined {
  // The empty fallback keeps the destructuring from throwing when a status has no entry at run
  // time.
  const [key] = FIRE_STATUSES[status] ?? [];
  return key && i18n.t(key);
}

export function fireTone(status: WorkflowScheduleFireStatus): Tone {
  // A status without an entry gets the tone of a failure.
  return FIRE_STATUSES[status]?.[1] ?? "danger";
}

/** The run that it started, or why there is none. */
export function formatFireReference(
  fire: Pick<WorkflowScheduleFire, "runId" | "reason"> | undefined,
  fallback: string,
): string {
  // The run id wins even when a reason is present. An empty id or reason counts as none.
  if (fire?.runId) return fire.runId;
  if (!fire?.reason) return fallback;
  return translateOrvantaI18nDescriptor(
    getWorkflowScheduleFireReasonI18n(fire.reason),
    fire.reason,
  );
}
