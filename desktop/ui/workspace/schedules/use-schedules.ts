import { i18n, translateOrvantaError } from "@orvanta/shared/i18n";
import { useEffect, useMemo, useState } from "react";
import type { WorkflowScheduleFire, WorkflowScheduleRecord } from "../../../host/store/types.ts";
import type { ProjectSource } from "../../model/projects/index.ts";
import type { WorkflowScheduleRepository } from "./schedule-repository.ts";

interface SchedulesState {
  /** As they were last read. Absent until then. */
  schedules?: WorkflowScheduleRecord[];
  /** The last fire of each schedule that has any; before those that it keeps from running, one that waits. */
  latestFires: Record<string, WorkflowScheduleFire | undefined>;
  isRefreshing: boolean;
  /** Why they can't be read. It stays until they can be: a server that is gone is asked again and again. */
  error?: string;
  warning?: string;
  /** Why the last change has failed, until they are read again. */
  changeError?: string;
}

interface Schedules extends Omit<SchedulesState, "changeError"> {
  /** Settles when what is there now has been read. */
  refresh(): Promise<void>;
  showError(message: string | undefined): void;
}

/** A server doesn't tell when something has changed. */
const SERVER_POLL_MS = 10_000;

/** As many as anybody may ask for. */
const SEARCHED_FIRES = 200;

/** The schedules as they are kept, read again whenever one of them has changed. */
export function useSchedules(
  workflowId: string,
  source: ProjectSource,
  repository: WorkflowScheduleRepository,
): Schedules {
  const [state, setState] = useState<SchedulesState>({ latestFires: {}, isRefreshing: true });

  const refresh = useMemo(() => {
    const load = async () => {
      setState((current) => ({ ...current, changeError: undefined, isRefreshing: true }));
      const change = await readSchedules(repository);
      setState((current) => ({ ...current, ...change(current), isRefreshing: false }));
    };
    return oneAtATime(load);
  }, [repository]);

  useEffect(() => {
    void refresh();
    if (source === "server") {
      const timer = setInterval(() => void refresh(), SERVER_POLL_MS);
      return () => clearInterval(timer);
    }
    return window.orvantaDesktop.onLocalWorkflowSchedulesChanged((changed) => {
      if (changed.workflowId === workflowId) void refresh();
    });
  }, [workflowId, source, refresh]);

  const showError = (changeError: string | undefined) =>
    setState((current) => ({ ...current, changeError }));
  const { changeError, ...shown } = state;
  return { ...shown, error: changeError ?? shown.error, refresh, showError };
}

/** A fire tells of several changes. Whoever asks while one load goes on waits for the next one, which is shared. */
function oneAtATime(load: () => Promise<void>): () => Promise<void> {
  let running: Promise<void> | undefined;
  let next: Promise<void> | undefined;
  const start = () => {
    next = undefined;
    running = load().finally(() => (running = undefined));
    return running;
  };
  return () => (running ? (next ??= running.then(start)) : start());
}

/** Answers what becomes of the state: what could not be read stays as it was. */
async function readSchedules(
  repository: WorkflowScheduleRepository,
): Promise<(current: SchedulesState) => Partial<SchedulesState>> {
  let schedules: WorkflowScheduleRecord[];
  try {
    schedules = await repository.list();
  } catch (failure) {
    const error = translateOrvantaError(failure, i18n.t("schedule.loadFailed"));
    return () => ({ error, warning: undefined });
  }
  const fires = await Promise.allSettled(schedules.map(({ id }) => readLatestFire(repository, id)));
  const failures = fires.filter(({ status }) => status === "rejected").length;
  return ({ latestFires }) => ({
    schedules,
    error: undefined,
    latestFires: Object.fromEntries(
      schedules.map(({ id }, place) => {
        const found = fires[place]!;
        return [id, found.status === "fulfilled" ? found.value : latestFires[id]];
      }),
    ),
    warning:
      failures > 0 ? i18n.t("schedule.recentFireLoadWarning", { count: failures }) : undefined,
  });
}

/** Where an earlier run still waits for its user, every later fire is skipped. */
async function readLatestFire(
  repository: WorkflowScheduleRepository,
  scheduleId: string,
): Promise<WorkflowScheduleFire | undefined> {
  const [latest] = await repository.listFires(scheduleId, 1);
  if (latest?.status !== "skipped_overlap") return latest;
  const fires = await repository.listFires(scheduleId, SEARCHED_FIRES);
  return fires.find(({ status }) => status === "waiting_for_input") ?? latest;
}
