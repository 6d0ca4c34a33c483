import path from "node:path";
import { isPendingRunOf, withRunReport } from "@orvanta/shared/live-runs";
import { getCurrentProjectId } from "../local-projects/index.ts";
import type { LocalDesktopStore, LocalRunRecord } from "../store/index.ts";
import { FollowedRun } from "./followed-run.ts";
import type { LiveLocalRun } from "./live-run.ts";
import type { LocalRunResult, RunHost } from "./types.ts";

/** What a page that opens finds of the runs that go on, or wait for an answer in a conversation. */
export interface HandedOverRuns {
  liveRuns: LiveLocalRun[];
  /** The events up to this one are in the runs; the page goes on with those that come later. */
  lastEventOrder: number;
}

/** The runs that go on, whether or not a window is open. */
export class LiveRuns {
  readonly journalFolder: string;
  readonly #followed = new Set<FollowedRun>();
  /** Those that have asked something in a conversation, by run id. Their processes have ended. */
  readonly #waiting = new Map<string, LiveLocalRun>();
  /** The ends of the runs that the present page has found, by request. */
  #handedOver = new Map<string, Promise<LocalRunResult>>();
  #lastEventOrder = 0;

  constructor(userDataDirectory: string) {
    this.journalFolder = path.join(userDataDirectory, "live-runs");
  }

  /** Follows a run through the work, and on until it is forgotten: it may have to wait for the database. */
  follow(
    host: RunHost,
    start: LiveLocalRun,
    work: (run: FollowedRun) => Promise<LocalRunResult>,
  ): Promise<LocalRunResult> {
    let untold = isPendingRunOf(start.runRecord) ? start.runRecord : undefined;
    const run = new FollowedRun(host, start, {
      journalFolder: this.journalFolder,
      tellPage: (payload) => {
        this.#lastEventOrder += 1;
        const news = { ...payload, ...(untold && { start: untold }), order: this.#lastEventOrder };
        untold = undefined;
        host.send("onLocalProjectRuntimeEvent", news);
      },
      onForgotten: () => this.#followed.delete(run),
    });
    this.#followed.add(run);
    run.result = work(run);
    return run.result;
  }

  /** Brings a run that goes on up to date in the database, before somebody reads it there. */
  async save(runId: string): Promise<void> {
    for (const run of this.#followed) {
      if (run.read().runRecord.runId === runId) await run.save();
    }
  }

  isUnderWay(runId: string): boolean {
    return this.findRequestId(runId) !== undefined;
  }

  /** Whether a run that goes on was given the file. The database knows it when the run has ended. */
  usesFile(fileId: string): boolean {
    return [...this.#followed].some((run) => {
      const { args, resolvedUserInputs } = run.read().runRecord;
      return JSON.stringify([args, resolvedUserInputs]).includes(fileId);
    });
  }

  /** By which a run that goes on can be cancelled, whoever has started it. */
  findRequestId(runId: string): string | undefined {
    const running = [...this.#followed].map((run) => run.read());
    return running.find(({ runRecord }) => runRecord.runId === runId)?.requestId;
  }

  /** Whether a run goes on in the conversation, also one that has told nothing yet. */
  isAnswering(conversationId: string): boolean {
    return [...this.#followed].some(
      (run) => run.read().runRecord.conversationId === conversationId,
    );
  }

  /** The run as it was when it asked its question. */
  findWaiting(runId: string): LiveLocalRun | undefined {
    return this.#waiting.get(runId);
  }

  /** To be called with every run that was stored at its end. */
  noteEnd(live: LiveLocalRun, { runId, status }: LocalRunRecord): void {
    if (live.answer && status === "waiting_for_input") this.#waiting.set(runId, live);
    else this.#waiting.delete(runId);
  }

  /** Belongs into one moment with the reading of the stored conversations: nothing may come between. */
  handOver(database: LocalDesktopStore): HandedOverRuns {
    const running: LiveLocalRun[] = [];
    this.#handedOver = new Map();
    for (const run of this.#followed) {
      const live = run.read();
      running.push(live);
      this.#handedOver.set(live.requestId, run.result!);
    }
    const runningIds = new Set(running.map(({ runRecord }) => runRecord.runId));
    const waiting = [...this.#waiting].flatMap(([runId, live]) => {
      if (runningIds.has(runId)) return []; // It has its answer, and goes on.
      const run = database.getLocalRunRecord(live.projectId, runId);
      return run ? { ...live, runRecord: withRunReport(run) } : [];
    });
    // The page that opens knows each project by its present id alone.
    const liveRuns = [...running, ...waiting].map((live) => ({
      ...live,
      projectId: getCurrentProjectId(live.projectId),
    }));
    return { liveRuns, lastEventOrder: this.#lastEventOrder };
  }

  /** How a run ends that was handed over: as the page that has started it would have heard. */
  awaitEnd(requestId: string): Promise<LocalRunResult> {
    const result = this.#handedOver.get(requestId);
    if (!result) throw new Error(`No run goes on for the request "${requestId}".`);
    return result;
  }
}
