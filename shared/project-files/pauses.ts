import { setImmediate } from "node:timers/promises";

const WORK_MS = 10;

let resumedAt = 0;
let nextTurn: Promise<void> | undefined;

/**
 * Small files are looked at, read and written synchronously, as that takes a tenth of the time. Long
 * loops of it await this at every step: after a few milliseconds of such work, whoever does it, the
 * process sees to everything else first.
 */
export async function pauseWhenDue(): Promise<void> {
  while (performance.now() - resumedAt > WORK_MS) {
    nextTurn ??= setImmediate().then(() => {
      resumedAt = performance.now();
      nextTurn = undefined;
    });
    await nextTurn;
  }
}
