import type { BuiltinProjectCatalogEntry } from "./catalog.ts";
import { fetchBuiltinRelease, type BuiltinProjectFeed } from "./feed.ts";
import type { BuiltinProjectId, BuiltinProjectRelease } from "./types.ts";

/** What is installed is opened only after the feed was asked, which may never answer. */
const FEED_PATIENCE_MS = 10_000;

/** How the last look at the feed went. */
type IndexCheck = { status: "idle" | "checking" | "ready" } | { status: "failed"; error: unknown };

/** What the feed offers of each project, as far as it was read since the start. */
export class OfferedReleases {
  readonly #feed: BuiltinProjectFeed;
  readonly #signal: AbortSignal;
  readonly #releases = new Map<BuiltinProjectId, BuiltinProjectRelease>();
  readonly #checks = new Map<BuiltinProjectId, IndexCheck>();
  #fetchCount = 0;
  /** The number of the latest look that was answered. */
  readonly #answered = new Map<BuiltinProjectId, number>();

  constructor(feed: BuiltinProjectFeed, signal: AbortSignal) {
    this.#feed = feed;
    this.#signal = signal;
  }

  /** The release that was read last; a later check that fails leaves it. */
  get(id: BuiltinProjectId): BuiltinProjectRelease | undefined {
    return this.#releases.get(id);
  }

  readCheck(id: BuiltinProjectId): IndexCheck {
    return this.#checks.get(id) ?? { status: "idle" };
  }

  beginCheck(id: BuiltinProjectId): void {
    this.#checks.set(id, { status: "checking" });
  }

  async fetch(entry: BuiltinProjectCatalogEntry): Promise<BuiltinProjectRelease> {
    const number = (this.#fetchCount += 1);
    // Looks may overlap. The answer to an earlier one is out of date once a later one has come.
    const note = (check: IndexCheck, release?: BuiltinProjectRelease) => {
      if (number < (this.#answered.get(entry.id) ?? 0)) return;
      this.#answered.set(entry.id, number);
      this.#checks.set(entry.id, check);
      if (release) this.#releases.set(entry.id, release);
    };
    const signal = AbortSignal.any([this.#signal, AbortSignal.timeout(FEED_PATIENCE_MS)]);
    try {
      const release = await fetchBuiltinRelease(this.#feed, entry, signal);
      note({ status: "ready" }, release);
      return release;
    } catch (error) {
      note({ status: "failed", error });
      throw error;
    }
  }
}
