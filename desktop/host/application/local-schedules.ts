/*
 * Ties the scheduler for local workflows to the host: its store, its way of running projects, the
 * page and the system's sleep. The scheduler is created first and started afterwards; `stop` ends
 * both it and the power listeners. A due schedule goes through the callbacks into an ordinary
 * project run, and changes go to the page as events. The page's requests look the scheduler up
 * each time, so they fail with an error of their own while there is none.
 */
import type { HostHandlers } from "../bridge/index.ts";
import { findCurrentProjectId } from "../local-projects/index.ts";
import { runLocalProject } from "../runs/index.ts";
import {
  executeLocalWorkflowSchedule,
  LocalWorkflowScheduler,
  prepareLocalWorkflowScheduleRun,
  scheduleOperationError,
  type ScheduledRunHost,
} from "../schedules/index.ts";
import type { LocalRunRecord } from "../store/index.ts";
import { inspectLocalProjectStructure } from "../tool/index.ts";
import type { DesktopHost } from "./desktop-host.ts";

/** The host's scheduler from start-up to shutdown. It sleeps and wakes with the system. */
export class HostSchedules {
  readonly #host: DesktopHost;
  #scheduler: LocalWorkflowScheduler | undefined;
  #powerListeners: (() => void)[] = [];

  constructor(host: DesktopHost) {
    this.#host = host;
  }

  createLocalWorkflowScheduler(): void {
    const host = this.#host;
    const { store, options } = host;
    const runs: ScheduledRunHost = {
      inspectLocalProjectStructure: (project) => inspectLocalProjectStructure(host, project),
      async runLocalProject(...run) {
        // A run whose result couldn't be stored must not pass for a good one: its other fields are
        // dropped and only the failure is returned, as `stderr`.
        const { storageFailure, ...result } = await runLocalProject(host, ...run);
        return storageFailure ? { stderr: storageFailure } : result;
      },
    };
    const scheduler = new LocalWorkflowScheduler({
      store: store.getLocalDesktopStore(),
      prepareRun: (workflowId, input) => prepareLocalWorkflowScheduleRun(runs, workflowId, input),
      executeRun: (execution) => executeLocalWorkflowSchedule(runs, execution),
      getRun: (workflowId, runId) =>
        store.getLocalDesktopStore().getLocalRunRecord(workflowId, runId),
      onChange: (workflowId) => host.send("onLocalWorkflowSchedulesChanged", { workflowId }),
    });
    this.#scheduler = scheduler;
    // Each registration returns the function that removes it, which `stop` needs later.
    this.#powerListeners = [
      options.shell.on("suspend", () => scheduler.suspend()),
      options.shell.on("resume", () => {
        // Nobody awaits a listener, so a failure has to be caught here or it would be an unhandled
        // rejection.
        scheduler.resumeAfterSuspend().catch((error: unknown) => {
          console.warn("[local-workflow-scheduler] resume failed.", error);
        });
      }),
    ];
  }

  getLocalWorkflowScheduler(): LocalWorkflowScheduler {
    if (this.#scheduler) return this.#scheduler;
    throw scheduleOperationError(
      "schedulerUnavailable",
      "Local workflow scheduler is not initialized.",
    );
  }

  /** To be called with every run that was stored: an answered or cancelled one may be a schedule's. */
  reconcileLocalWorkflowScheduleRun(run: LocalRunRecord): void {
    // Runs may also be stored while no scheduler exists; they are then passed over without an
    // error.
    this.#scheduler?.reconcileRun(run);
  }

  start(): void {
    this.#scheduler?.start().catch((error: unknown) => {
      console.warn("[local-workflow-scheduler] startup failed.", error);
    });
  }

  /** Waits for the runs of schedules that are under way. */
  async stop(): Promise<void> {
    // Comes first, so that sleep or waking can't reach a scheduler that is stopping.
    for (const removeListener of this.#powerListeners) removeListener();
    try {
      await this.#scheduler?.stop();
    } finally {
      // Cleared only after the wait, so runs that finish meanwhile can still be reconciled, and
      // cleared even if stopping fails.
      this.#scheduler = undefined;
    }
  }
}

export function createScheduleHandlers({ schedules }: DesktopHost) {
  // Looked up per request, because the handlers may be created before the scheduler and outlive
  // it.
  const scheduler = () => schedules.getLocalWorkflowScheduler();
  return {
    listLocalWorkflowSchedules: (workflowId) => scheduler().listSchedules(workflowId),
    // A project whose package has got an id goes on under it before anything is stored for it.
    createLocalWorkflowSchedule: async (projectId, input) =>
      scheduler().createSchedule({ workflowId: await findCurrentProjectId(projectId), input }),
    updateLocalWorkflowSchedule: async (projectId, scheduleId, input) =>
      scheduler().updateSchedule({
        workflowId: await findCurrentProjectId(projectId),
        scheduleId,
        input,
      }),
    deleteLocalWorkflowSchedule: (workflowId, scheduleId) =>
      scheduler().deleteSchedule(workflowId, scheduleId),
    runLocalWorkflowSchedule: (workflowId, scheduleId) =>
      scheduler().runNow(workflowId, scheduleId),
    listLocalWorkflowScheduleFires: (workflowId, scheduleId, limit) =>
      scheduler().listFires(workflowId, scheduleId, limit),
  } satisfies Partial<HostHandlers>;
}
