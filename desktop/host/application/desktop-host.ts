/*
 * Builds the running application's services and holds them together in one object that they share.
 * Services that need one another get the host itself and look up the rest when they are called.
 * Events flow from them through `send` to the current window, while the tray's clicks reach the
 * window and the quit request. The order of construction matters, since some services receive the
 * host before it is complete.
 */
import path from "node:path";
import type { DesktopShell, ShellTray, ShellWindow } from "../../shell/index.ts";
import { HostBoards } from "../boards/index.ts";
import type { HostEvents } from "../bridge/index.ts";
import { HostBuiltinProjects, type BuiltinProjectSettings } from "../builtin-projects/index.ts";
import type { DesktopConfig } from "../configuration/index.ts";
import { findStoredFiles, getCurrentProjectId, HostFileWatchers } from "../local-projects/index.ts";
import type { DesktopBuildInfo } from "../runtime-paths/index.ts";
import { LiveRuns } from "../runs/index.ts";
import { HostSchedules } from "../schedules/index.ts";
import { HostStore } from "../store/index.ts";
import { TerminalSessionManager } from "../terminals/index.ts";
import { ToolRequests } from "../tool/index.ts";
import { HostUpdates, type UpdateSettings } from "../updates/index.ts";
import { resolveOrvantaDesktopIconPath, resolveOrvantaTrayIconPath } from "./brand-images.ts";
import type { MainWindow } from "./main-window.ts";
import { QuitRequest } from "./quit-request.ts";

export interface DesktopHostOptions {
  shell: DesktopShell;
  window: MainWindow;
  userDataDirectory: string;
  /** The one configuration record; it is changed in place. */
  config: DesktopConfig;
  buildInfo: DesktopBuildInfo;
  isPackaged: boolean;
  /** The application's own folder. */
  appPath: string;
  /** The folder of the host's own script. */
  scriptFolder: string;
  env: NodeJS.ProcessEnv;
  updates?: UpdateSettings;
  builtinProjects?: BuiltinProjectSettings;
}

/** The running application: its window, its tray and the services that they and the page share. */
export class DesktopHost {
  readonly options: DesktopHostOptions;
  readonly store: HostStore;
  readonly toolRequests = new ToolRequests();
  readonly liveRuns: LiveRuns;
  /**
   * Field initializers run before the constructor's body, when `options` is still undefined. A
   * service made here may keep the host in its constructor, but must not read its options there.
   */
  readonly schedules = new HostSchedules(this);
  readonly fileWatchers = new HostFileWatchers(this);
  readonly updates = new HostUpdates(this);
  readonly boards: HostBoards;
  readonly builtinProjects: HostBuiltinProjects;
  readonly terminals: TerminalSessionManager;
  readonly quitRequest: QuitRequest;
  /** What is half written in the page, for the next one. The files that it names are in use. */
  drafts = "";
  #statusTray: ShellTray | undefined;

  constructor(options: DesktopHostOptions) {
    this.options = options;
    this.quitRequest = new QuitRequest(options);
    this.store = new HostStore(options.userDataDirectory, getCurrentProjectId, {
      // Runs only when the store asks, by which time `liveRuns` below is set. The drafts are
      // searched as plain text, so a file counts as in use wherever its id appears in them.
      isFileInUse: (fileId) => this.liveRuns.usesFile(fileId) || this.drafts.includes(fileId),
      findStoredFiles,
    });
    this.liveRuns = new LiveRuns(options.userDataDirectory);
    this.boards = new HostBoards(this);
    this.builtinProjects = new HostBuiltinProjects(this);
    const toolFolder = path.join(options.appPath, "node_modules", ".bin");
    this.terminals = new TerminalSessionManager(options.env, toolFolder, {
      onTerminalData: (output) => this.send("onTerminalData", output),
      onTerminalExit: (end) => this.send("onTerminalExit", end),
    });
  }

  get mainWindow(): ShellWindow | undefined {
    return this.options.window.current;
  }

  /** Tells the page; without a window the event is dropped. */
  send<Event extends keyof HostEvents>(event: Event, payload: HostEvents[Event]): void {
    this.options.window.send(event, payload);
  }

  /**
   * Calling it again while there is a tray changes nothing.
   */
  createStatusTray(): void {
    const { shell, window, appPath, scriptFolder } = this.options;
    if (this.#statusTray) return;
    const places = { dirname: scriptFolder, appPath };
    const appIcon = resolveOrvantaDesktopIconPath(places);
    const trayIcon = resolveOrvantaTrayIconPath(places);
    const isMac = process.platform === "darwin";
    // Each system falls back to the other image. On a Mac that has only the application's icon,
    // `icon` differs from `trayIcon`, so it isn't drawn as a template, which would keep just its
    // outline.
    const icon = isMac ? (trayIcon ?? appIcon) : (appIcon ?? trayIcon);
    // Without an image there is no tray, but the application goes on.
    if (!icon) return;
    const show = () => window.show();
    // Quitting has to stay the last entry: the tests find it by that place.
    this.#statusTray = shell.createTray({
      icon,
      isTemplate: isMac && icon === trayIcon,
      tooltip: shell.name,
      menu: [
        { label: `显示 ${shell.name}`, onClick: show },
        "separator",
        { label: `退出 ${shell.name}`, onClick: () => this.quitRequest.make() },
      ],
      onClick: show,
    });
  }

  destroyStatusTray(): void {
    // Nobody waits for the removal. The field is cleared at once, so a new tray can be created
    // right after.
    void this.#statusTray?.destroy();
    this.#statusTray = undefined;
  }
}
