/*
 * Owns the one scheduler of the host and connects it to the store, the local runs, the page and
 * the system's sleep. createLocalWorkflowScheduler has to come before start, which otherwise does
 * nothing. Stored runs are handed in through reconcileLocalWorkflowScheduleRun, so that a fire
 * gets the outcome of its run. After stop the scheduler is gone, and asking for it throws.
 */
import type { DesktopShell } from "../../shell/index.ts";
import { runLocalProject, type RunHost } from "../runs/index.ts";
import type { LocalRunRecord } from "../store/index.ts";
import { inspectLocalProjectStructure } from "../tool/index.ts";
import { readDisabledTools } from "./disabled-tools.ts";
import { scheduleOperationError } from "./errors.ts";
import {
  executeLocalWorkflowSchedule,
  prepareLocalWorkflowScheduleRun,
  type ScheduledRunHost,
} from "./scheduled-runs.ts";
import { LocalWorkflowScheduler } from "./scheduler.ts";

/** What schedules need of the application: all that runs do, and the system's sleep. */
export type ScheduleHost = RunHost & {
  readonly options: { shell: Pick<DesktopShell, "on"> };
  /** Tells the page. */
  send(event: "onLocalWorkflowSchedulesChanged", payload: { workflowId: string }): void;
};

/** The host's scheduler from start-up to shutdown. It sleeps and wakes with the system. */
export class HostSchedules {
  readonly #host: ScheduleHost;
  #scheduler: LocalWorkflowScheduler | undefined;
  /**
   * Functions that take the listeners off the shell again; stop calls them.
   */
  #powerListeners: (() => void)[] = [];

  constructor(host: ScheduleHost) {
    this.#host = host;
  }

  /**
   * Only builds and wires the scheduler; nothing is started before start is called.
   */
  createLocalWorkflowScheduler(): void {
    const host = this.#host;
    const { store, options } = host;
    const runs: ScheduledRunHost = {
      inspectLocalProjectStructure: (project) => inspectLocalProjectStructure(host, project),
      // A run that could not be stored is passed on without its record, with the storage failure
      // as its error text. The missing record makes the execution fail, and the fire ends with
      // that text as its reason.
      async runLocalProject(...run) {
        const { storageFailure, ...result } = await runLocalProject(host, ...run);
        return storageFailure ? { stderr: storageFailure } : result;
      },
      readDisabledTools: (projectId, entrypointId) =>
        readDisabledTools(options.userDataDirectory, projectId, entrypointId),
    };
    const scheduler = new LocalWorkflowScheduler({
      store: store.getLocalDesktopStore(),
      withFileReferenceWrite: (write) => store.withLocalRunFileReferenceWrite(write),
      prepareRun: (workflowId, input) => prepareLocalWorkflowScheduleRun(runs, workflowId, input),
      executeRun: (execution) => executeLocalWorkflowSchedule(runs, execution),
      // Lets a fire that ends without an outcome keep its run id only if that run is really in the
      // store.
      getRun: (workflowId, runId) =>
        store.getLocalDesktopStore().getLocalRunRecord(workflowId, runId),
      onChange: (workflowId) => host.send("onLocalWorkflowSchedulesChanged", { workflowId }),
    });
    this.#scheduler = scheduler;
    this.#powerListeners = [
      options.shell.on("suspend", () => scheduler.suspend()),
      options.shell.on("resume", () => {
        // The shell doesn't wait for the promise, so a failure has to be caught here or it would
        // be an unhandled rejection.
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
    // Without a scheduler this does nothing, so callers need not ask whether there is one.
    this.#scheduler?.reconcileRun(run);
  }

  start(): void {
    this.#scheduler?.start().catch((error: unknown) => {
      console.warn("[local-workflow-scheduler] startup failed.", error);
    });
  }

  /** Waits for the runs of schedules that are under way. */
  async stop(): Promise<void> {
    // Removed before the wait below, so that a suspend or resume in the meantime can't reach a
    // scheduler that is stopping.
    for (const removeListener of this.#powerListeners) removeListener();
    try {
      await this.#scheduler?.stop();
    } finally {
      // Dropped only after the wait, so runs that end meanwhile can still be reconciled, and
      // dropped even if stopping fails.
      this.#scheduler = undefined;
    }
  }
}
