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
