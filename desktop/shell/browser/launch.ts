import { spawn } from "node:child_process";
import { existsSync, mkdirSync, readFileSync, realpathSync, rmSync, writeFileSync } from "node:fs";
import path from "node:path";
import type { Readable, Writable } from "node:stream";
import { setTimeout as sleep } from "node:timers/promises";
import { DevtoolsPipe, type DevtoolsEvent } from "./devtools-pipe.ts";

export interface BrowserOptions {
  program: string;
  /** A profile of our own, so that the user's browser and ours never meet. */
  profileDirectory: string;
  startAddress: string;
  /** Whether the browser still knows where the window stood, and how large it was. */
  isPlaceKnown?: boolean;
  width: number;
  height: number;
  headless: boolean;
}

export interface BrowserProcess {
  pipe: DevtoolsPipe;
  /** Settles when the process has ended. */
  exited: Promise<void>;
  /** Ends the process, by force when it does not end by itself. */
  stop(): Promise<void>;
}

/**
 * The browser keeps where a window stood under the address that it began with, up to a "?". Where that has a dot,
 * it doesn't find it again.
 */
export const ADDRESS_START = "data:text/html,<!--?-->";
const PLACE_NAME = "_text/html,<!--";

const STOP_GRACE_MS = 5000;

function createArguments(options: BrowserOptions): string[] {
  return [
    "--remote-debugging-pipe",
    `--user-data-dir=${options.profileDirectory}`,
    // It goes before what the browser knows.
    ...(options.isPlaceKnown && !options.headless
      ? []
      : [`--window-size=${options.width},${options.height}`]),
    "--class=orvanta",
    "--no-first-run",
    "--no-default-browser-check",
    "--hide-crash-restore-bubble",
    "--password-store=basic",
    "--use-mock-keychain",
    "--disable-background-networking",
    "--disable-component-update",
    "--disable-sync",
    "--disable-quic",
    "--disable-extensions",
    // The page's server may stand in the local network, without a certificate. `WindowRequests` keeps
    // frames away from it.
    "--disable-features=Translate,MediaRouter,LocalNetworkAccessChecks",
    "--allow-running-insecure-content",
    // A frame gets the keyboard from the user alone, never while a key or a password is typed beside it.
    "--enable-features=BlockingFocusWithoutUserActivation",
    ...(options.headless ? ["--headless=new"] : []),
    // Edge would start itself anew, and the new process has no pipe.
    ...(process.platform === "win32"
      ? ["--edge-skip-compat-layer-relaunch", "--do-not-de-elevate"]
      : []),
    // A browser refuses to start sandboxed as root, and says so in the window unless it is a test.
    ...(process.getuid?.() === 0 ? ["--no-sandbox", "--test-type"] : []),
    `--app=${options.startAddress}`,
  ];
}

export function launchBrowser(
  options: BrowserOptions,
  onEvent: (event: DevtoolsEvent) => void,
): BrowserProcess {
  const child = spawn(options.program, createArguments(options), {
    stdio: ["ignore", "ignore", "ignore", "pipe", "pipe"],
    // Ctrl+C in the terminal is for the application, which asks about unsaved work. The browser would end.
    detached: process.platform !== "win32",
  });
  const pipe = new DevtoolsPipe(child.stdio[3] as Writable, child.stdio[4] as Readable, onEvent);
  const exited = new Promise<void>((resolve) => {
    child.once("error", () => resolve());
    child.once("exit", () => resolve());
  }).finally(() => pipe.close());

  return {
    pipe,
    exited,
    async stop() {
      pipe.send("Browser.close").catch(() => {
        // It is already ending.
      });
      const timer = new AbortController();
      await Promise.race([
        exited,
        sleep(STOP_GRACE_MS, undefined, { signal: timer.signal }).catch(() => {}),
      ]);
      timer.abort();
      if (child.exitCode === null && child.signalCode === null) child.kill("SIGKILL");
      await exited;
    },
  };
}

/** What the user can do about a browser that ended before it showed a window. */
export function explainEarlyEnd({
  program,
  profileDirectory,
}: Pick<BrowserOptions, "program" | "profileDirectory">): string {
  const isSnap = existsSync(program) && path.basename(realpathSync(program)) === "snap";
  if (isSnap && profileDirectory.includes("/.")) {
    return (
      `${program} is a snap, which can't write into hidden folders such as "${profileDirectory}". Install ` +
      "another browser, or set ORVANTA_DESKTOP_USER_DATA_DIR to a folder in your home that isn't hidden."
    );
  }
  return (
    `${program} ended before it showed a window. Is there a display? ` +
    "Start it by hand to see what else it lacks."
  );
}

/** "Never": a link or an address that a frame goes to would open a connection before we are asked. */
const NETWORK_PREDICTION = 2;

/** Sets what no switch of the browser sets. Answers whether the browser knows the window's place. */
export function prepareProfile(profileDirectory: string): boolean {
  const file = path.join(profileDirectory, "Default", "Preferences");
  let stored: Record<string, object> & { browser?: { app_window_placement?: object } } = {};
  try {
    stored = JSON.parse(readFileSync(file, "utf8")) as typeof stored;
  } catch {
    // A new profile, or one that the browser would begin anew.
  }
  const preferences = {
    ...stored,
    net: { ...stored["net"], network_prediction_options: NETWORK_PREDICTION },
    // It would offer to keep passwords, and keep what is typed into a form without asking.
    credentials_enable_service: false,
    autofill: { ...stored["autofill"], profile_enabled: false },
  };
  mkdirSync(path.dirname(file), { recursive: true });
  writeFileSync(file, JSON.stringify(preferences));
  return PLACE_NAME in (stored.browser?.app_window_placement ?? {});
}

/**
 * Removes the marks by which a browser claims its profile. After a crash, or in a container that
 * got a new host name, they keep every later browser from starting.
 */
export function releaseProfile(profileDirectory: string): void {
  for (const name of ["SingletonLock", "SingletonCookie", "SingletonSocket"]) {
    rmSync(path.join(profileDirectory, name), { force: true });
  }
}
