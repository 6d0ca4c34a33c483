/** A shell without a desktop, for tests: pickers answer what the test says, windows hold no page. */
import path from "node:path";
import { openExternally } from "./open-externally.ts";
import { createQuitter } from "./quit.ts";
import { createShellEvents, type ShellEventSource } from "./shell-events.ts";
import type {
  DesktopShell,
  ShellReplacement,
  ShellRequestHandler,
  ShellResponse,
  ShellTrayOptions,
  ShellWindow,
  ShellWindowOptions,
} from "./shell.ts";

/** A window without a page: a test calls its operations and reads what was sent to it. */
export interface ScriptedWindow extends ShellWindow {
  options: ShellWindowOptions;
  /** Every event that was sent to the page. */
  sent: { event: string; payload: unknown }[];
  call(operation: string, ...args: unknown[]): Promise<unknown>;
}

/** The shell of the tests: nothing is shown, and the test says what the user does. */
export interface ScriptedShell extends DesktopShell {
  windows: ScriptedWindow[];
  /** What the next pickers answer, in order; an empty list counts as closed by the user. */
  picks: string[][];
  clipboardContent: { texts: Record<string, string>; image?: Buffer };
  openedAddresses: string[];
  openedDirectories: string[];
  /** What takes the place of the application, once it has ended for that. */
  replacement: ShellReplacement | undefined;
  tray: ShellTrayOptions | undefined;
  /** Set once the application has ended. */
  exitCode: number | undefined;
  emit: ShellEventSource["emit"];
  request(url: string): Promise<ShellResponse>;
}

function createScriptedWindow(options: ShellWindowOptions): ScriptedWindow {
  // A promise settles once, so each listener runs once however often the window is closed, and one
  // added after closing still runs. Listeners run a microtask after `close()` has set `isClosed`,
  // but before whoever awaits `close()` goes on.
  const closed = Promise.withResolvers<void>();
  let isClosed = false;
  const window: ScriptedWindow = {
    options,
    sent: [],
    // A getter, since a plain property would keep the false of the moment the object was made.
    get isClosed() {
      return isClosed;
    },
    opened: Promise.resolve(),
    loaded: Promise.resolve(),
    async call(operation, ...args) {
      const { operations } = await options.page;
      try {
        // The await keeps a rejected promise inside the try; without it the original error would
        // reach the test.
        return await operations(operation, args, window);
      } catch (error) {
        // No more of it reaches a page.
        throw new Error(error instanceof Error ? error.message : String(error));
      }
    },
    async show() {},
    send(event, payload) {
      if (!isClosed) window.sent.push({ event, payload });
    },
    async moveBy() {},
    async close() {
      isClosed = true;
      closed.resolve();
    },
    onClosed(listener) {
      void closed.promise.then(listener);
    },
    async evaluate() {
      throw new Error("A scripted window has no page.");
    },
    async screenshot() {
      throw new Error("A scripted window has no page.");
    },
    async command() {
      throw new Error("A scripted window has no page.");
    },
  };
  return window;
}

export function createScriptedShell(options: {
  home: string;
  languages?: string[];
}): ScriptedShell {
  const events = createShellEvents();
  const schemes = new Map<string, ShellRequestHandler>();
  const loginItems = new Set<string>();
  const { beforeQuit, quit } = createQuitter(
    async () => {
      // `map` calls `close()` on all windows before the first listener takes one out of the list.
      // The last one still emits `all-windows-closed`; a listener that quits then gets the promise
      // of the quit under way.
      await Promise.all(shell.windows.map((window) => window.close()));
    },
    (exitCode) => {
      // Only noted: the test's process goes on.
      shell.exitCode = exitCode;
    },
  );

  const shell: ScriptedShell = {
    name: "orvanta",
    directories: {
      home: options.home,
      documents: path.join(options.home, "Documents"),
      appData: path.join(options.home, ".config"),
    },
    preferredLanguages: options.languages ?? ["zh-CN"],
    windows: [],
    picks: [],
    clipboardContent: { texts: {} },
    openedAddresses: [],
    openedDirectories: [],
    replacement: undefined,
    tray: undefined,
    exitCode: undefined,
    emit: events.emit,
    on: events.on,
    beforeQuit,
    quit,
    async request(url) {
      const handler = schemes.get(url.slice(0, url.indexOf(":")));
      if (!handler) throw new Error(`Nothing answers "${url}".`);
      return handler({ method: "GET", url, headers: {} });
    },
    clipboard: {
      async formats() {
        return Object.keys(shell.clipboardContent.texts);
      },
      async readText(format) {
        return shell.clipboardContent.texts[format] ?? "";
      },
      async readImage() {
        return shell.clipboardContent.image;
      },
    },
    loginItem: {
      async isEnabled(args) {
        // Lists are compared as JSON text, so order counts: ["a","b"] isn't ["b","a"]. Switching
        // off forgets every list, whatever arguments come with it.
        return loginItems.has(JSON.stringify(args));
      },
      async setEnabled(enabled, args) {
        if (enabled) loginItems.add(JSON.stringify(args));
        else loginItems.clear();
      },
      async completeEnvironment() {},
    },
    async claimInstance() {
      return true;
    },
    readOwnedSince: () => undefined,
    async ready() {},
    createWindow(windowOptions) {
      const window = createScriptedWindow(windowOptions);
      shell.windows.push(window);
      // Registered before the caller gets the window, so the list is already shorter, and
      // `all-windows-closed` already emitted, when the caller's own listeners run.
      window.onClosed(() => {
        shell.windows.splice(shell.windows.indexOf(window), 1);
        if (shell.windows.length === 0) events.emit("all-windows-closed");
      });
      return window;
    },
    handleScheme(scheme, handler) {
      schemes.set(scheme, handler);
    },
    schemeAddress: (url) => url,
    createTray(tray) {
      shell.tray = tray;
      return {
        async destroy() {
          shell.tray = undefined;
        },
      };
    },
    async pickDirectory() {
      // Both pickers take from the same queue, and a pick is used up by being given. From
      // [["a","b"],[]] a directory picker answers "a" and a file picker after it an empty list. An
      // exhausted queue counts as closed too.
      return shell.picks.shift()?.[0];
    },
    async pickFiles() {
      return shell.picks.shift() ?? [];
    },
    async openDirectory(directory) {
      shell.openedDirectories.push(directory);
    },
    openExternally(address) {
      // The real check of schemes runs, and only the hand-over is replaced: an ftp address answers
      // false and leaves no entry, and an accepted one is noted in the normal form that `URL`
      // gives it.
      return openExternally(address, async (opened) => void shell.openedAddresses.push(opened));
    },
    async prepareReplacement(replacement) {
      // Preparing alone changes nothing; `replacement` is set when the answered function is
      // called.
      return () => void (shell.replacement = replacement);
    },
  };
  return shell;
}
