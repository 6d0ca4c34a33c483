import type { BuiltinProjectCatalogEntry } from "./catalog.ts";
import { formatError } from "./failures.ts";
import { fetchBuiltinRelease, type BuiltinProjectFeed } from "./feed.ts";
import type { BuiltinProjectId, BuiltinProjectRelease } from "./types.ts";

/** How the last look at the feed went. */
export type IndexCheck =
  { status: "idle" | "checking" | "ready" } | { status: "failed"; detail: string };

/** What the feed offers of each project, as far as it was read since the start. */
export class OfferedReleases {
  readonly #feed: BuiltinProjectFeed;
  readonly #signal: AbortSignal;
  readonly #releases = new Map<BuiltinProjectId, BuiltinProjectRelease>();
  readonly #checks = new Map<BuiltinProjectId, IndexCheck>();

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
    try {
      const release = await fetchBuiltinRelease(this.#feed, entry, this.#signal);
      this.#releases.set(entry.id, release);
      this.#checks.set(entry.id, { status: "ready" });
      return release;
    } catch (error) {
      this.#checks.set(entry.id, { status: "failed", detail: formatError(error) });
      throw error;
    }
  }
}
