import { forceExitLater } from "./interrupts.ts";

/**
 * Fails with what would end the process in the middle of a run, without a word to whoever reads its
 * output: an error that the project's code let go by, or a wait for something that can no longer happen.
 */
export function watchForBreakdown(): Promise<never> {
  return new Promise((_, reject) => {
    process.once("beforeExit", () =>
      reject(new Error("The workflow waits for something that can no longer happen.")),
    );
    process.on("uncaughtException", (error) => {
      // A report has no room for the place in the code, and no node names it here.
      console.error("[workflow] Nobody caught this error:", error);
      process.exitCode = 1;
      forceExitLater(1);
      reject(error);
    });
  });
}
