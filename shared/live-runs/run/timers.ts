/*
 * Keeps a run's timers as one entry per `timerId`, always answering with a new list, and closes
 * the entries still running once the run has ended.
 */
import { measureDuration } from "../../records/index.ts";
import type { RunTimer } from "../types.ts";

export function upsertRuntimeTimerEvent(timers: RunTimer[], timer: RunTimer): RunTimer[] {
  const place = timers.findIndex(({ timerId }) => timerId === timer.timerId);
  // Later fields win and missing ones keep their earlier value, but a field present as undefined
  // overwrites it.
  return place < 0 ? [...timers, timer] : timers.with(place, { ...timers[place], ...timer });
}

export function finalizeRunningTimers(timers: RunTimer[], endedAt: string): RunTimer[] {
  return timers.map((timer) =>
    timer.status === "running"
      ? {
          ...timer,
          status: "cleared",
          endedAt,
          durationMs: measureDuration(timer.startedAt, endedAt, timer.durationMs),
          message: timer.message ?? "Workflow finished before this timer was ended.",
        }
      : timer,
  );
}
