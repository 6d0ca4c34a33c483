import type { BuiltinProjectState } from "../types.ts";
import { BuiltinProjectDownloadController } from "./controller.ts";

const SAMPLE_MS = 250;
const PUBLICATION_MS = 500;
/** A host that brings nothing for so long has gone, also where the connection stands. */
const STALL_MS = 60_000;
/** How much of the measured speed the last sample makes up. */
const SAMPLE_WEIGHT = 0.35;

type DownloadProgress = Pick<
  BuiltinProjectState,
  "status" | "progress" | "downloadedBytes" | "totalBytes" | "bytesPerSecond"
>;

/** One archive on its way: how far it has come, and how fast. It fails when nothing more comes. */
export class ActiveBuiltinProjectDownload implements Disposable {
  readonly controller = new BuiltinProjectDownloadController();
  readonly #totalBytes: number;
  readonly #publish: (progress: DownloadProgress) => BuiltinProjectState;
  #downloadedBytes = 0;
  #bytesPerSecond = 0;
  #sample = { bytes: 0, time: performance.now() };
  #published: { progress?: number; time: number } = { time: -Infinity };
  #stall: NodeJS.Timeout | undefined;

  constructor(totalBytes: number, publish: (progress: DownloadProgress) => BuiltinProjectState) {
    this.#totalBytes = totalBytes;
    this.#publish = publish;
    this.#expectMore();
  }

  read(): DownloadProgress {
    const { isPaused } = this.controller;
    return {
      status: isPaused ? "paused" : "downloading",
      progress: calculateDownloadProgress(this.#downloadedBytes, this.#totalBytes),
      downloadedBytes: this.#downloadedBytes,
      totalBytes: this.#totalBytes,
      bytesPerSecond: isPaused ? 0 : Math.round(this.#bytesPerSecond),
    };
  }

  pause(): BuiltinProjectState {
    this.controller.pause();
    return this.#publish(this.read());
  }

  /** The time of the pause says nothing about the speed, which is measured anew. */
  resume(): BuiltinProjectState {
    this.controller.resume();
    this.#bytesPerSecond = 0;
    this.#sample = { bytes: this.#downloadedBytes, time: performance.now() };
    this.#expectMore();
    return this.#publish(this.read());
  }

  /** To be told of every chunk; only what a user would notice is published. */
  noteReceived(bytes: number): void {
    this.#downloadedBytes = bytes;
    this.#expectMore();
    const time = performance.now();
    const isLast = bytes === this.#totalBytes;
    this.#measureSpeed(time, isLast);
    const current = this.read();
    const isNews =
      current.progress !== this.#published.progress ||
      time - this.#published.time >= PUBLICATION_MS;
    if (!isNews && !isLast) return;
    this.#published = { progress: current.progress, time };
    this.#publish(current);
  }

  [Symbol.dispose](): void {
    clearTimeout(this.#stall);
  }

  #expectMore(): void {
    clearTimeout(this.#stall);
    this.#stall = setTimeout(() => {
      if (this.controller.isPaused) return; // It is expected again when the user lets it go on.
      this.controller.cancel(new Error("The download has brought nothing for a minute."));
    }, STALL_MS);
  }

  #measureSpeed(time: number, isLast: boolean): void {
    const elapsed = time - this.#sample.time;
    if (elapsed < SAMPLE_MS && !isLast) return;
    const bytes = this.#downloadedBytes - this.#sample.bytes;
    const current = elapsed > 0 ? (bytes * 1000) / elapsed : 0;
    const before = this.#bytesPerSecond || current;
    this.#bytesPerSecond = before * (1 - SAMPLE_WEIGHT) + current * SAMPLE_WEIGHT;
    this.#sample = { bytes: this.#downloadedBytes, time };
  }
}

function calculateDownloadProgress(downloadedBytes: number, totalBytes: number): number {
  return totalBytes > 0 ? Math.min(Math.floor((downloadedBytes / totalBytes) * 100), 100) : 0;
}
