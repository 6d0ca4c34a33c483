import type { LocalRunRecord } from "../store/index.ts";
import { createMissingEndEvent } from "./killed-run.ts";
import { LiveRunState, type LiveLocalRun } from "./live-run.ts";
import { RunJournal } from "./run-journal.ts";
import type { LocalProjectRuntimeEvent, LocalRunResult, ProcessHost, RunHost } from "./types.ts";

interface Follower {
  journalFolder: string;
  tellPage(payload: LocalProjectRuntimeEvent): void;
  onForgotten(): void;
}

/** Stands between the process of a run and the page: what is told is kept before it is shown. */
export class FollowedRun {
  /** The application as the process of the run meets it. */
  readonly host: ProcessHost;
  /** Settles when the run has ended. */
  result: Promise<LocalRunResult> | undefined;
  readonly #state: LiveRunState;
  readonly #journal: RunJournal;
  readonly #follower: Follower;
  /** What came in the same moment is passed on together. */
  #arrived: LocalProjectRuntimeEvent[] = [];
  #isListed = false;

  constructor(host: RunHost, start: LiveLocalRun, follower: Follower) {
    const { options, toolRequests, store } = host;
    this.host = { options, toolRequests, store, send: (_event, payload) => this.#take(payload) };
    this.#state = new LiveRunState(start);
    this.#journal = new RunJournal(follower.journalFolder, start);
    this.#follower = follower;
  }

  read(): LiveLocalRun {
    this.#passOn();
    return this.#state.read();
  }

  /** Brings its record in the database up to date, for those who read it there. */
  save(): Promise<void> {
    const { store } = this.host;
    return store.withLocalRunFileReferenceWrite((database) => {
      const { projectId, runRecord } = this.read();
      database.upsertLiveLocalRunRecord(projectId, runRecord);
    });
  }

  /** For a run whose process was killed: says in its place how it has ended. */
  tellEnd(run: LocalRunRecord): void {
    const { projectId, runRecord } = this.read();
    const { workflowName, clientRequestId: requestId, conversationId } = runRecord;
    const event = createMissingEndEvent({ ...run, workflowName });
    this.#take({ projectId, requestId, conversationId, event });
  }

  /** To be called once all that the run has told stands in the database. */
  forget(): void {
    this.#journal.remove();
    this.#follower.onForgotten();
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
      this.#follower.tellPage(payload);
    }
    if (this.#isListed) return;
    this.#isListed = true;
    this.save().catch((error: unknown) => {
      console.warn("[live-runs] a run that goes on can't be listed.", error);
    });
  }
}
