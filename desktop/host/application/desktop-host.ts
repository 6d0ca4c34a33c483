import type { DesktopShell, ShellTray, ShellWindow } from "../../shell/index.ts";
import {
  answerOperation,
  createPreload,
  createSystemLanguagesArgument,
  HOST_EVENT_NAMES,
  type HostEvents,
  type HostHandlers,
} from "../bridge/index.ts";
import type { DesktopConfig } from "../configuration/index.ts";
import type { DesktopBuildInfo } from "../runtime-paths/index.ts";
import { ToolRequests } from "../tool/index.ts";
import { resolveOrvantaDesktopIconPath, resolveOrvantaTrayIconPath } from "./brand-images.ts";
import { HostStore } from "./local-store.ts";
import { HostSchedules } from "./local-schedules.ts";
import { createDevelopmentPageServer, createPageServer } from "./page-files.ts";

export interface DesktopHostOptions {
  shell: DesktopShell;
  userDataDirectory: string;
  /** The one configuration record; it is changed in place. */
  config: DesktopConfig;
  buildInfo: DesktopBuildInfo;
  isPackaged: boolean;
  /** The application's own folder. */
  appPath: string;
  /** The folder of the host's own script. */
  scriptFolder: string;
  pageFolder: string;
  env: NodeJS.ProcessEnv;
}

/** Names a server that builds the page while it is being written. */
export const PAGE_SERVER_VARIABLE = "ORVANTA_DESKTOP_PAGE_SERVER_URL";

/** The running application: its window, its tray and the services that they and the page share. */
export class DesktopHost {
  readonly options: DesktopHostOptions;
  readonly store: HostStore;
  readonly toolRequests = new ToolRequests();
  readonly schedules = new HostSchedules(this);
  #mainWindow: ShellWindow | undefined;
  #statusTray: ShellTray | undefined;
  #handlers: HostHandlers | undefined;

  constructor(options: DesktopHostOptions) {
    this.options = options;
    this.store = new HostStore(options.userDataDirectory);
  }

  get mainWindow(): ShellWindow | undefined {
    return this.#mainWindow;
  }

  /** Called once, before the first window. */
  registerHandlers(handlers: HostHandlers): void {
    this.#handlers = handlers;
  }

  /** Tells the page; without a window the event is dropped. */
  send<Event extends keyof HostEvents>(event: Event, payload: HostEvents[Event]): void {
    this.#mainWindow?.send(event, payload);
  }

  /** Brings the window to the front, or opens one. */
  showMainWindow(): void {
    if (!this.#mainWindow) {
      this.#mainWindow = this.#createWindow();
      return;
    }
    this.#mainWindow.show().catch(() => {
      // The user closed it at this very moment.
    });
  }

  #createWindow(): ShellWindow {
    const { shell, env, isPackaged, pageFolder } = this.options;
    const handlers = this.#handlers;
    if (!handlers) throw new Error("The host's operations are not registered yet.");
    const pageServer = isPackaged ? undefined : env[PAGE_SERVER_VARIABLE]?.trim();
    const window = shell.createWindow({
      title: shell.name,
      width: 1440,
      height: 900,
      minWidth: 960,
      minHeight: 640,
      background: { light: "#f7f8f7", dark: "#0b0b0c" },
      servePage: pageServer
        ? createDevelopmentPageServer(pageServer)
        : createPageServer(pageFolder),
      preload: createPreload({
        operations: Object.keys(handlers),
        events: HOST_EVENT_NAMES,
        platform: process.platform,
      }),
      startArguments: [createSystemLanguagesArgument(shell.preferredLanguages)],
      operations(operation, args, sender) {
        if (operation === "moveWindowBy") return moveWindow(sender, args);
        return answerOperation(handlers, operation, args);
      },
    });
    window.onClosed(() => {
      if (this.#mainWindow === window) this.#mainWindow = undefined;
    });
    return window;
  }

  createStatusTray(): void {
    const { shell, appPath, scriptFolder } = this.options;
    if (this.#statusTray) return;
    const places = { dirname: scriptFolder, appPath };
    const appIcon = resolveOrvantaDesktopIconPath(places);
    const trayIcon = resolveOrvantaTrayIconPath(places);
    const isMac = process.platform === "darwin";
    const icon = isMac ? (trayIcon ?? appIcon) : (appIcon ?? trayIcon);
    if (!icon) return;
    const show = () => this.showMainWindow();
    this.#statusTray = shell.createTray({
      icon,
      isTemplate: isMac && icon === trayIcon,
      tooltip: shell.name,
      menu: [
        { label: `显示 ${shell.name}`, onClick: show },
        "separator",
        { label: `退出 ${shell.name}`, onClick: () => void shell.quit() },
      ],
      onClick: show,
    });
  }

  destroyStatusTray(): void {
    this.#statusTray?.destroy();
    this.#statusTray = undefined;
  }
}

/** Follows the user who drags a title bar that the page draws itself; only macOS has such windows. */
async function moveWindow(window: ShellWindow, [delta]: unknown[]): Promise<void> {
  const { x, y } = (delta ?? {}) as { x?: unknown; y?: unknown };
  const [dx, dy] = [x, y].map((value) => (Number.isFinite(value) ? (value as number) : 0));
  if (process.platform === "darwin" && (dx || dy)) await window.moveBy(dx!, dy!);
}
