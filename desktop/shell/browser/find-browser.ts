import { execFileSync } from "node:child_process";
import { accessSync, constants, statSync } from "node:fs";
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

/** By the names under which macOS knows them. */
const MAC_APPLICATIONS = {
  "com.google.chrome": "Google Chrome",
  "com.microsoft.edgemac": "Microsoft Edge",
  "com.brave.browser": "Brave Browser",
  "org.chromium.chromium": "Chromium",
};

const WINDOWS_PROGRAMS = [
  String.raw`Google\Chrome\Application\chrome.exe`,
  String.raw`Microsoft\Edge\Application\msedge.exe`,
  String.raw`BraveSoftware\Brave-Browser\Application\brave.exe`,
  String.raw`Chromium\Application\chrome.exe`,
];

function candidates(env: NodeJS.ProcessEnv, platform: NodeJS.Platform): string[] {
  if (platform === "darwin") {
    const folders = ["/Applications", path.join(env["HOME"] ?? "", "Applications")];
    const findIn = (name: string) =>
      folders.map((folder) => resolveMacProgram(path.join(folder, `${name}.app`)));
    // macOS can't tell the window's browser from the user's own: better if that is another program.
    const usual = readMacDefaultBrowser();
    const applications = Object.entries(MAC_APPLICATIONS);
    const others = applications.filter(([id]) => id !== usual);
    return [...others, ...applications].flatMap(([, name]) => findIn(name));
  }
  if (platform === "win32") {
    return [env["PROGRAMFILES"], env["PROGRAMFILES(X86)"], env["LOCALAPPDATA"]]
      .filter((folder) => folder !== undefined)
      .flatMap((folder) => WINDOWS_PROGRAMS.map((program) => path.win32.join(folder, program)));
  }
  const folders = (env["PATH"] ?? "").split(path.delimiter).filter(Boolean);
  return COMMANDS.flatMap((command) => folders.map((folder) => path.join(folder, command)));
}

/** The program within an application, which is a folder there. */
function resolveMacProgram(application: string): string {
  return path.join(application, "Contents", "MacOS", path.basename(application, ".app"));
}

/** Who opens the user's links; nothing where that is the system's own browser. */
function readMacDefaultBrowser(): string | undefined {
  const domain = "com.apple.LaunchServices/com.apple.launchservices.secure";
  try {
    const handlers = execFileSync("defaults", ["read", domain, "LSHandlers"], {
      encoding: "utf8",
      // Whoever has never chosen a browser has no such list, and needn't hear of that.
      stdio: ["ignore", "pipe", "ignore"],
    });
    // One block in braces for each scheme or kind of file. Blocks of versions may stand within.
    const blocks = handlers.replace(/= *\{[^}]*\};/g, "").match(/\{[^{}]*\}/g) ?? [];
    const block = blocks.find((text) => /LSHandlerURLScheme = "?https"?;/.test(text));
    return block?.match(/LSHandlerRoleAll = "?([\w.-]+)"?;/)?.[1]?.toLowerCase();
  } catch {
    return undefined;
  }
}

function isExecutable(file: string): boolean {
  try {
    accessSync(file, constants.X_OK);
    return statSync(file).isFile();
  } catch {
    return false;
  }
}

/** The browser that shows the application's windows. */
export function findBrowser(env = process.env, platform = process.platform): string {
  const chosen = env[BROWSER_SETTING]?.trim();
  if (chosen) {
    const program = chosen.endsWith(".app") ? resolveMacProgram(chosen) : chosen;
    if (isExecutable(program)) return program;
    throw new Error(`${BROWSER_SETTING} names "${chosen}", which is no program that can be run.`);
  }
  const found = candidates(env, platform).find(isExecutable);
  if (found) return found;
  throw new Error(
    "No browser was found to show Orvanta's window. Install Google Chrome, Chromium, Microsoft Edge " +
      `or Brave, or set ${BROWSER_SETTING} to the path of one.`,
  );
}
