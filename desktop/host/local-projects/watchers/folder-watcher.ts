import { lstatSync, type Stats } from "node:fs";
import path from "node:path";
import { watchTree, type TreeWatcher } from "./watch-tree.ts";

/** A file counts as written when its size was the same at so many looks, which takes 160 ms. */
const STABLE_LOOKS = 4;
const LOOK_MS = 40;

/** Changes count as over when there was none for this long. */
const QUIET_MS = 120;

/** How often it is looked whether a folder that is gone has come back. */
const RETURN_LOOK_MS = 1000;

/** What a started watcher gives its owner. */
export interface LocalFileWatcher {
  /** Nothing is told any more once this was called. */
  close(): Promise<void>;
}

interface FolderWatcherOptions {
  /** Paths below the folder, with "/" separators. An ignored directory is never looked into. */
  ignores(relativePath: string): boolean;
  /**
   * Told of each burst of changes when it is over, the last change last; one burst at a time. The folder itself has
   * an empty path when it is gone, replaced or back.
   */
  onChanges(relativePaths: string[]): Promise<void>;
  onError(error: unknown): void;
  /** While changes go on without a pause, they are told after so long; without it, when they are over. */
  longestWaitMs?: number;
}

interface Unsettled {
  size: number | undefined;
  /** How often the file was found to have this size. */
  looks: number;
}

/** Watches a folder with all that it holds, and leaves half-written files alone. */
export class FolderWatcher implements LocalFileWatcher {
  readonly #folder: string;
  readonly #options: FolderWatcherOptions;
  readonly #unsettled = new Map<string, Unsettled>();
  readonly #changed = new Set<string>();
  /** Since when there has been something to tell. */
  #waitingSince: number | undefined;
  #watcher: TreeWatcher;
  #settleTimer: NodeJS.Timeout | undefined;
  #quietTimer: NodeJS.Timeout | undefined;
  #returnTimer: NodeJS.Timeout | undefined;
  #lastBurst: Promise<void> = Promise.resolve();
  #isClosed = false;

  constructor(folder: string, options: FolderWatcherOptions) {
    this.#folder = folder;
    this.#options = options;
    this.#watcher = this.#watch();
  }

  get isClosed(): boolean {
    return this.#isClosed;
  }

  /** Settles when every change will be told, and closes the watcher when that can't be. */
  async start(): Promise<this> {
    try {
      await this.#watcher.started;
      return this;
    } catch (error) {
      await this.close();
      throw error;
    }
  }

  /** Looks afresh for what is not ignored any more. Settles when every change of that will be told. */
  async restart(): Promise<void> {
    if (this.#isClosed) return;
    const previous = this.#watcher;
    try {
      this.#watcher = this.#watch();
      await this.#watcher.started;
    } catch (error) {
      this.#options.onError(error);
    }
    await previous.close();
  }

  async close(): Promise<void> {
    this.#isClosed = true;
    clearInterval(this.#settleTimer);
    clearTimeout(this.#quietTimer);
    clearInterval(this.#returnTimer);
    await this.#watcher.close();
  }

  #watch(): TreeWatcher {
    const { ignores, onError } = this.#options;
    return watchTree(this.#folder, { ignores, onError, onChange: (file) => this.#settle(file) });
  }

  #settle(file: string): void {
    const status = this.#look(file);
    // A link belongs to no listing, and what changes behind it changes elsewhere.
    if (this.#isClosed || status?.isSymbolicLink()) return;
    this.#waitingSince ??= performance.now();
    this.#unsettled.set(file, { size: status?.size, looks: 0 });
    this.#settleTimer ??= setInterval(() => this.#lookAgain(), LOOK_MS);
  }

  #lookAgain(): void {
    const { longestWaitMs = Infinity } = this.#options;
    const isOverdue = performance.now() - (this.#waitingSince ?? Infinity) >= longestWaitMs;
    for (const [file, seen] of this.#unsettled) {
      const size = this.#look(file)?.size;
      seen.looks = size === seen.size ? seen.looks + 1 : 0;
      seen.size = size;
      if (seen.looks < STABLE_LOOKS && !isOverdue) continue;
      this.#unsettled.delete(file);
      this.#report(file, isOverdue ? 0 : QUIET_MS);
    }
    if (this.#unsettled.size > 0) return;
    clearInterval(this.#settleTimer);
    this.#settleTimer = undefined;
  }

  #report(file: string, quietMs: number): void {
    this.#changed.delete(file);
    this.#changed.add(file);
    clearTimeout(this.#quietTimer);
    this.#quietTimer = setTimeout(() => {
      this.#lastBurst = this.#lastBurst.then(() => this.#tellChanges());
    }, quietMs);
  }

  /** While one burst is dealt with, others gather and go out together. */
  async #tellChanges(): Promise<void> {
    if (this.#isClosed || this.#changed.size === 0) return;
    const files = [...this.#changed];
    this.#changed.clear();
    this.#waitingSince = this.#unsettled.size > 0 ? performance.now() : undefined;
    if (files.includes("")) await this.#followNextFolder();
    await this.#options.onChanges(files);
  }

  /** Backups and checkouts put another folder in the place of this one, at once or after a while. */
  async #followNextFolder(): Promise<void> {
    clearInterval(this.#returnTimer);
    if (this.#look("")) return this.restart();
    this.#returnTimer = setInterval(() => {
      if (!this.#look("")) return;
      clearInterval(this.#returnTimer);
      this.#settle("");
    }, RETURN_LOOK_MS);
  }

  /** Nothing for what is gone, or can't be looked at. */
  #look(file: string): Stats | undefined {
    try {
      return lstatSync(path.join(this.#folder, file), { throwIfNoEntry: false });
    } catch {
      return undefined;
    }
  }
}
