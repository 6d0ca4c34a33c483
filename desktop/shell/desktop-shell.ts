import { mkdirSync, mkdtempSync } from "node:fs";
import { access, rm } from "node:fs/promises";
import os from "node:os";
import path from "node:path";
import { findBrowser } from "./browser/find-browser.ts";
import { BrowserWindow } from "./browser/window.ts";
import { resolveDirectories } from "./directories.ts";
import { claimInstance, readOwnedSince, type InstanceLock } from "./instance-lock.ts";
import { readPreferredLanguages } from "./languages.ts";
import { openExternally, openInProgram, openWithSystem } from "./open-externally.ts";
import { createQuitter, quitOnSignals } from "./quit.ts";
import { createShellEvents } from "./shell-events.ts";
import type { DesktopShell, ShellRequestHandler, ShellTray } from "./shell.ts";
import { createClipboard } from "./system/clipboard.ts";
import { createLoginItem } from "./system/login-item.ts";
import { pickDirectory, pickFiles } from "./system/pickers.ts";
import { watchPower } from "./system/power.ts";
import { createTray } from "./system/tray.ts";

export interface DesktopShellOptions {
  name: string;
  /** Shows windows without a display, for machines that have none. */
  headless?: boolean;
}

/**
 * Settles in a page with the first press after a dialog has taken the keyboard, and answers whether it came too soon
 * for anybody to have seen that dialog. Of a press in a frame, the page hears only that the frame has the keyboard.
 */
const PRESS_AFTER_DIALOG = `new Promise((resolve) => addEventListener("blur", (shown) => {
  const tell = (press) => resolve(press.timeStamp - shown.timeStamp < 500);
  addEventListener("pointerdown", tell, { capture: true, once: true });
  addEventListener("blur", (event) => document.hasFocus() && tell(event), { once: true });
}, { once: true }))`;

/** The shell over a real desktop. Its windows are application windows of an installed browser. */
export function createDesktopShell({ name, headless = false }: DesktopShellOptions): DesktopShell {
  // PowerShell 7 leaves its own modules to all that it starts, and Windows' PowerShell can't load them.
  if (process.platform === "win32") delete process.env["PSModulePath"];
  const directories = resolveDirectories();
  const events = createShellEvents();
  const schemes = new Map<string, ShellRequestHandler>();
  const windows = new Set<BrowserWindow>();
  const trays = new Set<ShellTray>();
  let instance: InstanceLock | undefined;
  /** Of the window's browser. The one in the user's data is for their owner alone. */
  let profileDirectory: string | undefined;
  let browser: string | undefined;
  let profileFree: Promise<unknown> | undefined;
  let stopPower: (() => void) | undefined;

  const { beforeQuit, quit: end } = createQuitter(
    async () => {
      await Promise.all([...windows].map((window) => window.close()));
      await Promise.all([...trays].map((tray) => tray.destroy()));
      stopPower?.();
      instance?.release();
      if (!instance && profileDirectory) {
        await rm(profileDirectory, { recursive: true, maxRetries: 5, retryDelay: 200 });
      }
    },
    // What was printed leaves first: a pipe may still hold some of it.
    (exitCode) => process.stdout.write("", () => process.exit(exitCode)),
  );
  const quit: typeof end = (exitCode) => {
    // Whoever starts the application from now on means the next one.
    instance?.stopListening();
    return end(exitCode);
  };
  quitOnSignals(events.emit, quit);

  /** `scheme://host/path` stands at `https://host.scheme.localhost/path`, a site of its own. */
  function findHandler(url: string) {
    const match = /^https:\/\/([^/.]+)\.([^/.]+)\.localhost(\/.*)$/.exec(url);
    const handler = match && schemes.get(match[2]!);
    return handler ? { handler, url: `${match[2]}://${match[1]}${match[3]}` } : undefined;
  }

  /**
   * On Linux, a press into the window hides the dialog behind it, where nobody finds it. So it closes the dialog, as
   * does the end of the page that waits for it; the second press of a double click brings it up again.
   */
  async function showDialog<T>(show: (signal?: AbortSignal) => Promise<T>): Promise<T> {
    if (process.platform !== "linux") return show();
    const dialog = new AbortController();
    for (const window of windows) {
      const press = window.evaluate(PRESS_AFTER_DIALOG).catch(() => false);
      void press.then((isTooSoon) => dialog.abort(isTooSoon));
    }
    const answer = await show(dialog.signal);
    return dialog.signal.reason === true ? showDialog(show) : answer;
  }

  return {
    name,
    directories,
    // macOS is asked through a program, which the window's browser must not wait for.
    get preferredLanguages() {
      return readPreferredLanguages();
    },
    clipboard: createClipboard(),
    loginItem: createLoginItem({ name, directories, program: process.execPath }),
    get windows() {
      return [...windows];
    },
    async claimInstance(directory) {
      instance = await claimInstance(directory, () => events.emit("second-instance"));
      if (instance) profileDirectory = path.join(directory, "browser");
      return instance !== undefined;
    },
    readOwnedSince,
    async ready() {
      browser = findBrowser();
    },
    createWindow(options) {
      // A start that fails says so also while another process shows its window.
      profileDirectory ??= mkdtempSync(path.join(os.tmpdir(), `${name}-`));
      mkdirSync(profileDirectory, { recursive: true, mode: 0o700 });
      const program = (browser ??= findBrowser());
      const window = new BrowserWindow({
        ...options,
        program,
        profileDirectory,
        headless,
        profileFree,
        findHandler,
        openExternally,
        openForeign(address) {
          // macOS knows programs by their bundle alone, and gives this process what the user's browser is to open.
          if (process.platform === "darwin") openInProgram(program, address);
          // Our own addresses lead nowhere outside.
          else if (!URL.parse(address)?.hostname.endsWith(".localhost")) openExternally(address);
        },
      });
      windows.add(window);
      profileFree = window.closed;
      window.onClosed(() => {
        windows.delete(window);
        if (windows.size === 0) events.emit("all-windows-closed");
      });
      return window;
    },
    handleScheme(scheme, handler) {
      schemes.set(scheme, handler);
    },
    schemeAddress(url) {
      return url.replace(/^([^:]+):\/\/([^/]+)/, "https://$2.$1.localhost");
    },
    createTray(options) {
      const tray = createTray(options);
      trays.add(tray);
      return {
        async destroy() {
          await tray.destroy();
          trays.delete(tray);
        },
      };
    },
    pickDirectory: (options) => showDialog((signal) => pickDirectory(options, signal)),
    pickFiles: (options) => showDialog((signal) => pickFiles(options, signal)),
    async openDirectory(directory) {
      // The system's opener starts in the background and can't tell that the folder is gone.
      await access(directory);
      await openWithSystem(directory);
    },
    openExternally,
    async prepareReplacement(replacement) {
      const { prepareReplacement } = await import("./system/replace-application.ts");
      return prepareReplacement({ ...replacement, processId: process.pid });
    },
    on(event, listener) {
      if (event === "suspend" || event === "resume") {
        stopPower ??= watchPower({
          onSuspend: () => events.emit("suspend"),
          onResume: () => events.emit("resume"),
        });
      }
      return events.on(event, listener);
    },
    beforeQuit,
    quit,
  };
}
