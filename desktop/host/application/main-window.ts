import path from "node:path";
import type { DesktopShell, ShellPage, ShellWindow } from "../../shell/index.ts";
import type { HostEvents } from "../bridge/index.ts";
import { readStartPage } from "./start-page.ts";

interface MainWindowOptions {
  shell: DesktopShell;
  /** Holds the built page. */
  pageFolder: string;
  /** A server that builds the page while it is being written. */
  pageServer?: string;
}

/** The application's window. It opens at once; its page comes as soon as the host can answer it. */
export class MainWindow {
  readonly options: MainWindowOptions;
  readonly #page = Promise.withResolvers<ShellPage>();
  #window: ShellWindow | undefined;
  #tellClosed = (): void => {};
  /** For the page itself, which begins anew. */
  tellPageGone = (): void => {};
  /** The Orvanta Server that the page talks to. */
  serverAddress = "";

  constructor(options: MainWindowOptions) {
    this.options = options;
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
    this.tellPageGone = listener;
  }

  /** Called once, when the host is ready to answer the page. */
  showPage(page: ShellPage): void {
    this.#page.resolve(page);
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
    const { shell, pageFolder } = this.options;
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
      this.tellPageGone();
      this.#tellClosed();
    });
    await this.#window.opened;
  }
}
