import { existsSync } from "node:fs";
import path from "node:path";
import type { DesktopShell } from "../../shell/index.ts";
import { readConfig } from "../configuration/index.ts";
import { finishInterruptedProjectChanges } from "../local-projects/index.ts";
import { readDesktopBuildInfo } from "../runtime-paths/index.ts";
import { loadDatabaseSync } from "../store/index.ts";
import { DesktopHost } from "./desktop-host.ts";
import { BACKGROUND_ARGUMENT, createHostHandlers } from "./handlers.ts";
import { moveStoredProject } from "./server-project-handlers.ts";
import { shutdownApp } from "./shutdown.ts";
import { chooseUserDataDirectory, loadDesktopEnv, SMOKE_VARIABLE } from "./user-data.ts";

export interface StartOptions {
  shell: DesktopShell;
  /** The host's own main script. */
  mainScript: string;
  args: string[];
  env: NodeJS.ProcessEnv;
}

/**
 * Starts the application, unless it runs already: then the running one shows its window and this
 * process ends. A start that fails says why in one line and ends, too; it never leaves a process
 * behind that holds the user's data.
 */
export async function startApplication(options: StartOptions): Promise<DesktopHost | undefined> {
  const { shell, args, env } = options;
  try {
    const host = await openHost(options);
    if (!host) {
      await shell.quit();
      return undefined;
    }
    if (env[SMOKE_VARIABLE] === "1" || args.includes("--smoke")) {
      await checkDatabase(host);
      await shell.quit();
      return undefined;
    }
    await startServices(host, args);
    return host;
  } catch (error) {
    const reason = error instanceof Error ? error.message : String(error);
    process.stderr.write(`Orvanta could not start: ${reason.replace(/\s*\n\s*/g, " ")}\n`);
    await shell.quit(1);
    return undefined;
  }
}

/** The application with its configuration; none when another instance owns the user's data. */
async function openHost(options: StartOptions): Promise<DesktopHost | undefined> {
  const { shell, mainScript, env } = options;
  const scriptFolder = path.dirname(mainScript);
  const appPath = path.resolve(scriptFolder, "..", "..");
  const isPackaged = existsSync(path.join(appPath, "out", "build-info.json"));
  const userDataDirectory = chooseUserDataDirectory({ shell, env, isPackaged, repoRoot: appPath });
  if (!(await shell.claimInstance(userDataDirectory))) return undefined;

  loadDesktopEnv(appPath, env);
  return new DesktopHost({
    shell,
    userDataDirectory,
    config: readConfig({ userDataDirectory, env, isPackaged }),
    buildInfo: readDesktopBuildInfo({ isPackaged, appPath, repoRoot: appPath }),
    isPackaged,
    appPath,
    scriptFolder,
    pageFolder: path.join(appPath, "desktop", "dist", "ui"),
    env,
  });
}

/** Opens the database, finishes pending clean-ups and prints one line that says so. */
async function checkDatabase({ store, options }: DesktopHost): Promise<void> {
  loadDatabaseSync();
  await store.getMigrationFileCleanupCoordinator().cleanup("all");
  const sqliteSchemaVersion = store.getLocalDesktopStore().getSchemaVersion();
  store.closeLocalDesktopStore();
  const data = { status: "ok", mode: options.config.mode, sqliteSchemaVersion };
  process.stdout.write(`${JSON.stringify({ errCode: 0, errMessage: "", data })}\n`);
}

async function startServices(host: DesktopHost, args: string[]): Promise<void> {
  const { shell } = host.options;
  shell.beforeQuit(() => shutdownApp(host));
  shell.on("second-instance", () => host.showMainWindow());
  shell.on("activate", () => host.showMainWindow());

  loadDatabaseSync();
  await Promise.all([
    shell.ready(),
    finishInterruptedProjectChanges((...ids) => moveStoredProject(host, ...ids)),
  ]);
  const store = host.store.getLocalDesktopStore();
  store.recoverInterruptedLocalRuns(new Date().toISOString(), { includeScheduledRuns: true });
  host.schedules.createLocalWorkflowScheduler();
  host.registerHandlers(createHostHandlers(host));
  host.createStatusTray();
  if (!args.includes(BACKGROUND_ARGUMENT)) host.showMainWindow();
  host.schedules.start();
}
