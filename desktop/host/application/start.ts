import { existsSync } from "node:fs";
import path from "node:path";
import type { DesktopShell } from "../../shell/index.ts";
import type { BuiltinProjectSettings } from "../builtin-projects/index.ts";
import type { UpdateSettings } from "../updates/index.ts";
import type { DesktopHost } from "./desktop-host.ts";
import { BACKGROUND_ARGUMENT } from "./login-item.ts";
import { MainWindow } from "./main-window.ts";
import type { HostPlace } from "./start-host.ts";
import { chooseUserDataDirectory, loadDesktopEnv } from "./user-data.ts";

export interface StartOptions {
  shell: DesktopShell;
  /** The host's own main script. */
  mainScript: string;
  args: string[];
  env: NodeJS.ProcessEnv;
  /** Builds what changed since the last start, when the application runs from its sources. */
  build?(): Promise<unknown>;
  updates?: UpdateSettings;
  builtinProjects?: BuiltinProjectSettings;
}

/** Checks the database, prints one line and quits. */
const SMOKE_VARIABLE = "ORVANTA_DESKTOP_SMOKE";
/** Names a server that builds the page while it is being written. */
const PAGE_SERVER_VARIABLE = "ORVANTA_DESKTOP_PAGE_SERVER_URL";

/**
 * Starts the application, unless it runs already: then the running one shows its window and this
 * process ends. A start that fails says why, in one line and in the window, and ends with it; it never
 * leaves a process behind that holds the user's data unseen.
 */
export async function startApplication(options: StartOptions): Promise<DesktopHost | undefined> {
  const { shell, env, args } = options;
  const isSmokeCheck = env[SMOKE_VARIABLE] === "1" || args.includes("--smoke");
  let place: HostPlace | undefined;
  try {
    // What the user's shell sets may also name the place of their data.
    if (args.includes(BACKGROUND_ARGUMENT)) await shell.loginItem.completeEnvironment(env);
    place = choosePlace(options);
    if (await shell.claimInstance(place.userDataDirectory)) {
      if (!isSmokeCheck) return await openApplication(place, options);
      const { checkDatabase } = await import("./start-host.ts");
      await checkDatabase(place);
    } else if (!place.isPackaged) {
      const { warnOfFormerState } = await import("./former-state.ts");
      warnOfFormerState(place);
    }
    await shell.quit();
  } catch (error) {
    const { createStartFailurePage, describeStartFailure } = await import("./start-failure.ts");
    const reason = describeStartFailure(error, place?.userDataDirectory);
    process.stderr.write(`Orvanta could not start: ${reason.replace(/\s*\n\s*/g, " ")}\n`);
    if (place && !isSmokeCheck) {
      const page = createStartFailurePage(reason, error, shell.preferredLanguages);
      await place.window.showInstead(page).catch(() => {}); // There may be no display.
    }
    await shell.quit(1);
  }
  return undefined;
}

function choosePlace({ shell, env, mainScript, ...settings }: StartOptions): HostPlace {
  const { updates, builtinProjects } = settings;
  const scriptFolder = path.dirname(mainScript);
  const appPath = path.resolve(scriptFolder, "..", "..");
  const isPackaged = existsSync(path.join(appPath, "out", "build-info.json"));
  const userDataDirectory = chooseUserDataDirectory({ shell, env, isPackaged });
  loadDesktopEnv(appPath, env);
  const window = new MainWindow({
    shell,
    pageFolder: path.join(appPath, "desktop", "dist", "ui"),
    pageServer: isPackaged ? undefined : env[PAGE_SERVER_VARIABLE]?.trim(),
  });
  const places = { userDataDirectory, appPath, scriptFolder };
  return { shell, window, env, isPackaged, ...places, updates, builtinProjects };
}

async function openApplication(
  place: HostPlace,
  { args, build }: StartOptions,
): Promise<DesktopHost> {
  const { shell, window } = place;
  shell.on("second-instance", () => window.show());
  shell.on("activate", () => window.show());
  await shell.ready();
  // The window's browser takes longer to start than all the rest, which is loaded meanwhile.
  const opened = args.includes(BACKGROUND_ARGUMENT) ? undefined : window.open();
  const hostStarted = async () => {
    await build?.();
    const { startHost } = await import("./start-host.ts");
    return startHost(place);
  };
  const [host] = await Promise.all([hostStarted(), opened]);
  return host;
}
