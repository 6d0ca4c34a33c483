import { getCurrentProjectId } from "../local-projects/index.ts";
import { LiveRunState, type LiveLocalRun } from "./live-run.ts";
import { RunJournal } from "./run-journal.ts";
import type { LocalProjectRuntimeEvent, LocalRunResult, RunHost } from "./types.ts";

/** Stands between the process of a run and the page: what is told is kept before it is shown. */
export class FollowedRun {
  /** The application as the process of the run meets it. */
  readonly host: RunHost;
  /** Settles when the run stands in the database. */
  result: Promise<LocalRunResult> | undefined;
  readonly #state: LiveRunState;
  readonly #journal: RunJournal;
  readonly #tellPage: (payload: LocalProjectRuntimeEvent) => void;
  /** What came in the same moment is passed on together. */
  #arrived: LocalProjectRuntimeEvent[] = [];
  #isListed = false;

  constructor(
    host: RunHost,
    start: LiveLocalRun,
    options: { journalFolder: string; tellPage(payload: LocalProjectRuntimeEvent): void },
  ) {
    const { toolRequests, store, schedules, liveRuns } = host;
    const send: RunHost["send"] = (_event, payload) => this.#take(payload);
    this.host = { options: host.options, toolRequests, store, schedules, liveRuns, send };
    this.#state = new LiveRunState(start);
    this.#journal = new RunJournal(options.journalFolder, start);
    this.#tellPage = options.tellPage;
  }

  read(): LiveLocalRun {
    this.#passOn();
    return this.#state.read();
  }

  /** Brings its record in the database up to date, for those who read it there. */
  save(): Promise<void> {
    const { store } = this.host;
    return store.withLocalRunFileReferenceWrite(() => {
      const { projectId, runRecord } = this.read();
      const workflowId = getCurrentProjectId(projectId);
      store.getLocalDesktopStore().upsertLiveLocalRunRecord(workflowId, runRecord);
    });
  }

  /** To be called once all that the run has told stands in the database. */
  forget(): void {
    this.#journal.remove();
  }

  #take(payload: LocalProjectRuntimeEvent): void {
    if (this.#arrived.length === 0) queueMicrotask(() => this.#passOn());
    this.#arrived.push(payload);
  }

  #passOn(): void {
    const payloads = this.#arrived;
    if (payloads.length === 0) return;
    this.#arrived = [];
    this.#journal.add(
      payloads.map(({ event }) => event),
      () => this.#state.read(),
    );
    for (const payload of payloads) {
      this.#state.add(payload.event);
      this.#tellPage(payload);
    }
    if (this.#isListed) return;
    this.#isListed = true;
    this.save().catch((error: unknown) => {
      console.warn("[live-runs] a run that goes on can't be listed.", error);
    });
  }
}
