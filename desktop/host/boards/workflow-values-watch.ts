import { mkdir } from "node:fs/promises";
import { setTimeout as sleep } from "node:timers/promises";
import { FolderWatcher, type LocalFileWatcher } from "../local-projects/index.ts";

/** After each of them, a lost watch is tried again. */
const RECOVERY_DELAYS_MS = [250, 500, 750];
/** Then so long nothing is tried. */
const BACKGROUND_RECOVERY_DELAY_MS = 30_000;

/** A workflow that stores values without a pause is heard of so often. */
const LONGEST_WAIT_MS = 3000;

interface WorkflowValuesWatchOptions {
  findFolder(): Promise<string>;
  /** Told once of each burst of changes, and after a time in which changes may have been missed. */
  onChange(): void;
}

/** Watches the values that the workflows of one project store, and goes on after a failure. */
export class WorkflowValuesWatch {
  /** Settles when every change will be told; fails while the watch is lost. */
  ready: Promise<void>;
  readonly #options: WorkflowValuesWatchOptions;
  #watcher: LocalFileWatcher | undefined;
  #isClosed = false;
  #isRecovering = false;
  #timer: NodeJS.Timeout | undefined;

  constructor(options: WorkflowValuesWatchOptions) {
    this.#options = options;
    this.ready = this.#open();
    this.ready.catch(() => {}); // Whoever waits for it hears of it.
  }

  async close(): Promise<void> {
    this.#isClosed = true;
    clearTimeout(this.#timer);
    await this.#watcher?.close();
  }

  async #open(): Promise<void> {
    const folder = await this.#options.findFolder();
    // A workflow that has never stored anything may do so now.
    await mkdir(folder, { recursive: true });
    const watcher = await new FolderWatcher(folder, {
      ignores: (file) => /\.(?:lock|tmp|meta\.json)$/.test(file),
      onChanges: async (files) => {
        // The folder itself is gone, and nothing will be heard of the next one.
        if (files.includes("")) this.#recover();
        else if (files.some((file) => file.endsWith(".json"))) this.#tell();
      },
      onError: () => this.#recover(),
      longestWaitMs: LONGEST_WAIT_MS,
    }).start();
    if (this.#isClosed) await watcher.close();
    else this.#watcher = watcher;
  }

  #tell(): void {
    if (this.#isClosed) return;
    try {
      this.#options.onChange();
    } catch {
      // The next change is told again.
    }
  }

  #recover(): void {
    if (this.#isClosed || this.#isRecovering) return;
    this.#isRecovering = true;
    this.ready = this.#reopen().finally(() => {
      this.#isRecovering = false;
    });
    this.ready.catch(() => {
      if (this.#isClosed) return;
      this.#timer = setTimeout(() => this.#recover(), BACKGROUND_RECOVERY_DELAY_MS).unref();
    });
  }

  async #reopen(): Promise<void> {
    await this.#watcher?.close().catch(() => {}); // It is lost anyway.
    this.#watcher = undefined;
    let failure: unknown;
    for (const delay of RECOVERY_DELAYS_MS) {
      await sleep(delay);
      if (this.#isClosed) return;
      try {
        await this.#open();
        this.#tell();
        return;
      } catch (error) {
        failure = error;
      }
    }
    throw failure;
  }
}
