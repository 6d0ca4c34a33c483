import { accessSync, constants } from "node:fs";
import path from "node:path";

/** Names the browser to use, for those who have it in an unusual place. */
const BROWSER_SETTING = "ORVANTA_BROWSER";

const COMMANDS = [
  "google-chrome",
  "google-chrome-stable",
  "chromium",
  "chromium-browser",
  "microsoft-edge",
  "microsoft-edge-stable",
  "brave-browser",
];

const MAC_APPLICATIONS = ["Google Chrome", "Microsoft Edge", "Brave Browser", "Chromium"];

const WINDOWS_PROGRAMS = [
  String.raw`Google\Chrome\Application\chrome.exe`,
  String.raw`Microsoft\Edge\Application\msedge.exe`,
  String.raw`BraveSoftware\Brave-Browser\Application\brave.exe`,
  String.raw`Chromium\Application\chrome.exe`,
];

function candidates(env: NodeJS.ProcessEnv, platform: NodeJS.Platform): string[] {
  if (platform === "darwin") {
    return ["/Applications", path.join(env["HOME"] ?? "", "Applications")].flatMap((folder) =>
      MAC_APPLICATIONS.map((name) => path.join(folder, `${name}.app/Contents/MacOS/${name}`)),
    );
  }
  if (platform === "win32") {
    return [env["PROGRAMFILES"], env["PROGRAMFILES(X86)"], env["LOCALAPPDATA"]]
      .filter((folder) => folder !== undefined)
      .flatMap((folder) => WINDOWS_PROGRAMS.map((program) => path.win32.join(folder, program)));
  }
  const folders = (env["PATH"] ?? "").split(path.delimiter).filter(Boolean);
  return COMMANDS.flatMap((command) => folders.map((folder) => path.join(folder, command)));
}

function isExecutable(file: string): boolean {
  try {
    accessSync(file, constants.X_OK);
    return true;
  } catch {
    return false;
  }
}

/** The browser that shows the application's windows. */
export function findBrowser(env = process.env, platform = process.platform): string {
  const chosen = env[BROWSER_SETTING]?.trim();
  if (chosen) {
    if (isExecutable(chosen)) return chosen;
    throw new Error(`${BROWSER_SETTING} names "${chosen}", which is no program that can be run.`);
  }
  const found = candidates(env, platform).find(isExecutable);
  if (found) return found;
  throw new Error(
    "No browser was found to show Orvanta's window. Install Google Chrome, Chromium, Microsoft Edge " +
      `or Brave, or set ${BROWSER_SETTING} to the path of one.`,
  );
}
