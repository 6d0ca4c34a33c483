/** Starts what stands behind the application's window. */
import { removeAbandonedFolders } from "@orvanta/shared/project-files";
import { readConfig } from "../configuration/index.ts";
import {
  configureLocalProjects,
  configureLocalProjectRegistryNamespace,
  createDevelopmentRegistryNamespace,
  finishInterruptedProjectChanges,
  takeOverDevelopmentRegistry,
} from "../local-projects/index.ts";
import { removeDeletedMemory, restoreLeftRuns } from "../runs/index.ts";
import { readDesktopBuildInfo } from "../runtime-paths/index.ts";
import { createStoredProjects, loadDatabaseSync } from "../store/index.ts";
import { DesktopHost, type DesktopHostOptions } from "./desktop-host.ts";
import { createHostHandlers } from "./handlers.ts";
import { createMainPage } from "./main-page.ts";
import { shutdownApp } from "./shutdown.ts";
import { readUserDataOverride } from "./user-data.ts";

/**
 * What the caller settles before there is a host. `config` and `buildInfo` are left out because
 * `createHost` reads both itself, from `userDataDirectory`, `env`, `isPackaged` and `appPath`.
 */
export type HostPlace = Omit<DesktopHostOptions, "config" | "buildInfo">;

/** Opens the database, finishes pending clean-ups and prints one line that says so. */
export async function checkDatabase(place: HostPlace): Promise<void> {
  const { store, options } = createHost(place);
  await store.getMigrationFileCleanupCoordinator().cleanup("all");
  // The version has to be read before the store is closed. The line below is printed only when
  // neither the clean-up nor the closing has thrown.
  const sqliteSchemaVersion = store.getLocalDesktopStore().getSchemaVersion();
  store.closeLocalDesktopStore();
  const data = { status: "ok", mode: options.config.mode, sqliteSchemaVersion };
  process.stdout.write(`${JSON.stringify({ errCode: 0, errMessage: "", data })}\n`);
}

/**
 * Settles interrupted project changes and left runs first, then gives the page its handlers, and
 * starts schedules and update checks after that. A failure in an awaited step rejects the whole
 * start; the clean-ups that are not awaited don't hold it up.
 */
export async function startHost(place: HostPlace): Promise<DesktopHost> {
  const host = createHost(place);
  // Registered before the first await, so that quitting during the recovery below also goes
  // through `shutdownApp`.
  place.shell.beforeQuit(() => shutdownApp(host));
  await finishInterruptedProjectChanges();
  await host.builtinProjects.initialize();
  // One write turn holds both steps. The journals are restored first, so that the recovery of
  // interrupted runs works on a database that already has what they held.
  await host.store.withMigrationFileReferenceWrite(async (database) => {
    await restoreLeftRuns(host.liveRuns.journalFolder, database);
    database.recoverInterruptedLocalRuns(new Date().toISOString(), { includeScheduledRuns: true });
  });
  void removeDeletedMemory(host);
  host.store.removeAbandonedFiles().catch((error: unknown) => {
    console.warn("[store] abandoned files could not be removed:", error);
  });
  host.schedules.createLocalWorkflowScheduler();
  place.window.onPageGone(() => {
    host.terminals.leavePage();
    host.store.leavePage();
    host.boards
      .leavePage()
      .catch((error: unknown) => console.warn("[boards] can't be left:", error));
  });
  place.window.onClosed(() => {
    host.fileWatchers.close().catch((error: unknown) => {
      console.warn(
        "[local-projects] failed to close file watchers after the window closed:",
        error,
      );
    });
  });
  place.window.showPage(createMainPage(place.window, createHostHandlers(host)));
  place.shell.on("quit-requested", () => host.quitRequest.obeySignal());
  place.shell.on("terminal-closed", () => host.quitRequest.make());
  host.createStatusTray();
  host.schedules.start();
  host.updates.startAutoCheck();
  host.builtinProjects.startIndexCheck();
  removeAbandonedFolders().catch((error: unknown) => {
    console.warn("[host] abandoned folders could not be removed:", error);
  });
  return host;
}

function createHost(place: HostPlace): DesktopHost {
  const { shell, env, isPackaged, appPath, userDataDirectory } = place;
  loadDatabaseSync();
  // When running from sources without a folder chosen by the user, the registry gets a namespace
  // made from `appPath`. A chosen folder or a packaged application skips both calls.
  if (!isPackaged && !readUserDataOverride(env)) {
    takeOverDevelopmentRegistry(userDataDirectory, appPath);
    configureLocalProjectRegistryNamespace(createDevelopmentRegistryNamespace(appPath));
  }
  const host = new DesktopHost({
    ...place,
    config: readConfig({ userDataDirectory, env, isPackaged }),
    buildInfo: readDesktopBuildInfo({ isPackaged, appPath, repoRoot: appPath }),
  });
  configureLocalProjects({
    userData: userDataDirectory,
    // A getter, so that the documents folder is looked up when it is asked for and not while the
    // host is created.
    get documents() {
      return shell.directories.documents;
    },
    storedProjects: createStoredProjects(host),
  });
  return host;
}
