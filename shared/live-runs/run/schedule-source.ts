import type { LocalRunScheduleSource } from "../types.ts";

/** The schedule of a run, which one that goes on after an answer still belongs to. */
export function readScheduleSourceFromLocalRun({
  source,
  scheduleId,
  scheduleName,
  fireId,
  scheduledFor,
  triggerKind,
}: { [Field in keyof LocalRunScheduleSource]?: unknown }): LocalRunScheduleSource | undefined {
  if (
    source !== "schedule" ||
    typeof scheduleId !== "string" ||
    typeof scheduleName !== "string" ||
    typeof fireId !== "string" ||
    typeof scheduledFor !== "string" ||
    (triggerKind !== "window-interval" && triggerKind !== "cron")
  ) {
    return undefined;
  }
  return { source, scheduleId, scheduleName, fireId, scheduledFor, triggerKind };
}
