import type { DesktopHost } from "./desktop-host.ts";

/**
 * Ends everything that the host runs, in order. A step that fails is named and doesn't keep the
 * others from their turn; the database closes last, because the others may still write to it.
 */
export async function shutdownApp(host: DesktopHost): Promise<void> {
  // Runs hear of it first and end while the other steps take their turns.
  const runsEnded = host.toolRequests.cancelAllOrvantaCli();
  const steps: [name: string, step: () => unknown][] = [
    ["desktop-updates", () => host.updates.stop()],
    ["builtin-projects", () => host.builtinProjects.close()],
    ["local-workflow-scheduler", () => host.schedules.stop()],
    ["local-projects", () => host.fileWatchers.close()],
    ["boards", () => host.boards.close()],
    ["terminals", () => host.terminals.killAll()],
    ["tray", () => host.destroyStatusTray()],
    ["local-runs", () => runsEnded],
    ["local-desktop-store", () => host.store.closeLocalDesktopStore()],
  ];
  for (const [name, step] of steps) {
    try {
      await step();
    } catch (error) {
      console.warn(`[${name}] shutdown failed.`, error);
    }
  }
}
