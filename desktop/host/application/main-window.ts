import path from "node:path";
import type { DesktopShell, ShellPage, ShellWindow } from "../../shell/index.ts";
import {
  answerOperation,
  createPreload,
  createSystemLanguagesArgument,
  HOST_EVENT_NAMES,
  type HostEvents,
  type HostHandlers,
} from "../bridge/index.ts";
import { createDevelopmentPageServer, createPageServer } from "./page-files.ts";
import { readStartPage } from "./start-page.ts";

interface MainWindowOptions {
  shell: DesktopShell;
  /** Holds the built page. */
  pageFolder: string;
  /** A server that builds the page while it is being written. */
  pageServer?: string;
}

/** A page that dies again within this time would do so without end. */
const CRASH_PAUSE_MS = 60_000;

/** The application's window. It opens at once; its page comes as soon as the host can answer it. */
export class MainWindow {
  readonly #options: MainWindowOptions;
  readonly #page = Promise.withResolvers<ShellPage>();
  #window: ShellWindow | undefined;
  #tellClosed = (): void => {};
  #tellPageGone = (): void => {};
  /** The Orvanta Server that the page talks to. */
  serverAddress = "";

  constructor(options: MainWindowOptions) {
    this.#options = options;
  }

  /** None once the user has closed it, until it is shown again. */
  get current(): ShellWindow | undefined {
    return this.#window?.isClosed ? undefined : this.#window;
  }

  /** Told whenever no window is left. */
  onClosed(listener: () => void): void {
    this.#tellClosed = listener;
  }

  /** Told when the page has ended, or begins anew: it gives back nothing that it held. */
  onPageGone(listener: () => void): void {
    this.#tellPageGone = listener;
  }

  /** Called once, when the host is ready. */
  registerHandlers(handlers: HostHandlers): void {
    this.#page.resolve(this.#createPage(handlers));
  }

  /** Shows this page in place of the application's own, and settles when the user has closed it. */
  async showInstead(page: ShellPage): Promise<void> {
    this.#page.resolve(page);
    if (!this.current) await this.open();
    await new Promise<void>((resolve) => this.#window!.onClosed(resolve));
  }

  /** Tells the page; without a window the event is dropped. */
  send<Event extends keyof HostEvents>(event: Event, payload: HostEvents[Event]): void {
    this.current?.send(event, payload);
  }

  /** Brings the window to the front, or opens one. */
  show(): void {
    if (this.current) {
      this.current.show().catch(() => {
        // The user closes it at this very moment.
      });
    } else {
      this.open().catch((error: unknown) => console.warn("[main-window] can't be shown.", error));
    }
  }

  /** Fails when the machine can't show a window. */
  async open(): Promise<void> {
    const { shell, pageFolder } = this.#options;
    this.#window = shell.createWindow({
      title: shell.name,
      width: 1440,
      height: 900,
      minWidth: 960,
      minHeight: 640,
      background: { light: "#f1efeb", dark: "#11100d" },
      startPage: readStartPage(path.resolve(pageFolder, "../../ui")),
      page: this.#page.promise,
    });
    this.#window.onClosed(() => {
      if (this.current) return;
      this.#tellPageGone();
      this.#tellClosed();
    });
    await this.#window.opened;
  }

  #createPage(handlers: HostHandlers): ShellPage {
    const { shell, pageFolder, pageServer } = this.#options;
    const serve = pageServer
      ? createDevelopmentPageServer(pageServer)
      : createPageServer(pageFolder);
    let crashedAt = -Infinity;
    let hasCrashedAgain = false;
    return {
      onCrashed() {
        hasCrashedAgain = Date.now() - crashedAt < CRASH_PAUSE_MS;
        crashedAt = Date.now();
      },
      servePage: async (request) => {
        if (new URL(request.url).pathname === "/") {
          this.#tellPageGone();
          if (hasCrashedAgain) {
            hasCrashedAgain = false;
            const { createPageEndDocument } = await import("./start-failure.ts");
            return createPageEndDocument(shell.preferredLanguages);
          }
        }
        return serve(request);
      },
      preload: createPreload({
        operations: Object.keys(handlers),
        events: HOST_EVENT_NAMES,
        platform: process.platform,
      }),
      readServerAddress: () => this.serverAddress,
      startArguments: [createSystemLanguagesArgument(shell.preferredLanguages)],
      operations(operation, args, sender) {
        if (operation === "moveWindowBy") return moveWindow(sender, args);
        return answerOperation(handlers, operation, args);
      },
    };
  }
}

/** Follows the user who drags a title bar that the page draws itself; only macOS has such windows. */
async function moveWindow(window: ShellWindow, [delta]: unknown[]): Promise<void> {
  const { x, y } = (delta ?? {}) as { x?: unknown; y?: unknown };
  const [dx, dy] = [x, y].map((value) => (Number.isFinite(value) ? (value as number) : 0));
  if (process.platform === "darwin" && (dx || dy)) await window.moveBy(dx!, dy!);
}
