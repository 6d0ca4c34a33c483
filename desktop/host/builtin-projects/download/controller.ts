/** Raised in a download that the user has cancelled. */
export class BuiltinProjectDownloadCancelledError extends Error {
  override readonly name = "BuiltinProjectDownloadCancelledError";

  constructor() {
    super("Built-in project download was cancelled.");
  }
}

/** How the user holds up one download, lets it go on or ends it. */
export class BuiltinProjectDownloadController {
  readonly #abort = new AbortController();
  #resumed: PromiseWithResolvers<void> | undefined;

  /** Ends a request that waits for its answer, and one whose answer is being read. */
  get signal(): AbortSignal {
    return this.#abort.signal;
  }

  get isPaused(): boolean {
    return this.#resumed !== undefined;
  }

  pause(): void {
    this.throwIfCancelled();
    this.#resumed ??= Promise.withResolvers();
  }

  resume(): void {
    this.throwIfCancelled();
    this.#release();
  }

  /** The download fails with the reason. */
  cancel(reason: Error = new BuiltinProjectDownloadCancelledError()): void {
    this.#abort.abort(reason);
    this.#release();
  }

  async waitUntilRunnable(): Promise<void> {
    while (this.#resumed) await this.#resumed.promise;
    this.throwIfCancelled();
  }

  throwIfCancelled(): void {
    this.signal.throwIfAborted();
  }

  #release(): void {
    this.#resumed?.resolve();
    this.#resumed = undefined;
  }
}
