const FORCED_EXIT_DELAY_MS = 5000;

/**
 * A terminal sends Ctrl+C to every process of the command, and `npx` may pass the same one on a few
 * milliseconds later. It must not count as the second signal, which would cost the run its report.
 */
const SAME_SIGNAL_MS = 200;

/**
 * Aborts the command on the first interrupt or termination signal, and ends the process when it
 * still runs five seconds later. A second signal of the same kind ends it at once.
 */
export function createProcessAbortController(): AbortController {
  const controller = new AbortController();
  const interrupt = () => {
    if (controller.signal.aborted) return;
    forceExitLater(130);
    controller.abort(new Error("Orvanta CLI process was interrupted."));
  };
  for (const signal of ["SIGINT", "SIGTERM"]) {
    const handle = () => {
      interrupt();
      setTimeout(() => process.off(signal, handle), SAME_SIGNAL_MS).unref();
    };
    process.on(signal, handle);
  }
  // Nobody reads the output any more, as behind `| head`.
  process.stdout.on("error", interrupt);
  return controller;
}

/** Ends the process when it still runs five seconds from now; the wait alone keeps none alive. */
export function forceExitLater(exitCode: number): void {
  const forcedExit = setTimeout(() => process.exit(exitCode), FORCED_EXIT_DELAY_MS);
  forcedExit.unref();
  process.once("beforeExit", () => clearTimeout(forcedExit));
}
