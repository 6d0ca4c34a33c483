import { i18n, translateOrvantaError } from "@orvanta/shared/i18n";
import {
  previewWorkflowSchedule,
  validateWorkflowScheduleTimezone,
  type WorkflowScheduleInput,
  type WorkflowSchedulePreset,
  type WorkflowScheduleTrigger,
  type WorkflowScheduleWindowTrigger,
} from "@orvanta/shared/schedules";
import type { WorkflowScheduleRecord } from "../../../../host/store/types.ts";
import { toScheduleInput } from "../schedule-repository.ts";

export const DEFAULT_WINDOW = { start: "09:00", end: "18:00" };

/** What each kind of trigger begins with. */
export const DEFAULT_TRIGGERS = {
  "window-interval": {
    kind: "window-interval",
    weekdays: [1, 2, 3, 4, 5],
    windows: [DEFAULT_WINDOW],
    intervalMinutes: 60,
  } satisfies WorkflowScheduleWindowTrigger,
  cron: { kind: "cron", expression: "0 9 * * 1-5" } satisfies WorkflowScheduleTrigger,
};

/** A new one without a preset leaves the entrypoint open, for which the project has a default. */
export function createScheduleDraft(
  schedule: WorkflowScheduleRecord | undefined,
  preset: WorkflowSchedulePreset | undefined,
  resolvedTarget: string,
): WorkflowScheduleInput {
  if (schedule) return toScheduleInput(schedule);
  return {
    name: preset?.title ?? i18n.t("schedule.defaultName"),
    enabled: true,
    resolvedTarget,
    entrypointId: preset?.entrypointId ?? "",
    timezone: preset?.timezone ?? (Intl.DateTimeFormat().resolvedOptions().timeZone || "UTC"),
    trigger: preset?.trigger ?? DEFAULT_TRIGGERS["window-interval"],
    paramValues: preset?.paramValues ?? {},
  };
}

export interface SchedulePreview {
  /** The next runs, as ISO texts. */
  items: string[];
  /** What is wrong with the trigger. */
  error?: string;
  /** What is wrong with its time zone, without which nobody knows more. */
  timezoneError?: string;
}

export function readPreview(input: WorkflowScheduleInput): SchedulePreview {
  const explain = (failure: unknown) =>
    translateOrvantaError(failure, i18n.t("schedule.previewFailed"));
  try {
    validateWorkflowScheduleTimezone(input.timezone);
  } catch (failure) {
    return { items: [], timezoneError: explain(failure) };
  }
  try {
    return { items: previewWorkflowSchedule(input).nextRuns };
  } catch (failure) {
    return { items: [], error: explain(failure) };
  }
}
