import type { ShellEventSource } from "./shell-events.ts";

export interface Quitter {
  beforeQuit(shutdown: () => Promise<void>): void;
  quit(exitCode?: number): Promise<void>;
}

/**
 * The one way out of the application. The first call runs the shutdown and then the release of what
 * the shell holds; later calls wait for the same end. A shutdown that fails doesn't keep the
 * application from ending.
 */
export function createQuitter(
  release: () => Promise<void>,
  exit: (exitCode: number) => void,
): Quitter {
  let shutdown = async (): Promise<void> => {};
  let quitting: Promise<void> | undefined;

  async function end(exitCode: number): Promise<void> {
    for (const step of [shutdown, release]) {
      try {
        await step();
      } catch (error) {
        console.warn("[desktop-shell] a step of the shutdown failed:", error);
      }
    }
    exit(exitCode);
  }

  return {
    beforeQuit(callback) {
      shutdown = callback;
    },
    quit(exitCode = 0) {
      return (quitting ??= end(exitCode));
    },
  };
}

const QUIT_SIGNALS = ["SIGINT", "SIGTERM", "SIGHUP"] as const;
/** One Ctrl+C may come from the terminal as well as through npm. */
const SAME_SIGNAL_MS = 300;
/** Windows ends a process by force some 10 seconds after its console was closed. */
const CLOSED_CONSOLE_MS = 7000;

/** Ctrl+C, and the system, end the application, unless somebody listens who does that in their own way. */
export function quitOnSignals(emit: ShellEventSource["emit"], quit: Quitter["quit"]): void {
  let lastSignalAt = -Infinity;
  for (const signal of QUIT_SIGNALS) {
    process.on(signal, () => {
      const isRepeated = performance.now() - lastSignalAt < SAME_SIGNAL_MS;
      lastSignalAt = performance.now();
      if (isRepeated) return;
      const isTerminalClosed = signal === "SIGHUP";
      if (!emit(isTerminalClosed ? "terminal-closed" : "quit-requested")) void quit();
      else if (isTerminalClosed && process.platform === "win32") {
        setTimeout(() => void quit(), CLOSED_CONSOLE_MS);
      }
    });
  }
}
