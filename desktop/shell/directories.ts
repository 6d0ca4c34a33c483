import { execFileSync } from "node:child_process";
import { readFileSync, rmSync } from "node:fs";
import os from "node:os";
import path from "node:path";
import type { ShellDirectories } from "./shell.ts";

const WINDOWS_FOLDERS_KEY = String.raw`HKCU\Software\Microsoft\Windows\CurrentVersion\Explorer\Shell Folders`;

/** The user's own folder for documents, as the desktop settings of Linux name it. */
function readLinuxDocuments(home: string): string {
  try {
    const answer = execFileSync("xdg-user-dir", ["DOCUMENTS"], {
      encoding: "utf8",
      stdio: ["ignore", "pipe", "ignore"],
    }).trim();
    if (answer && answer !== home) return answer;
  } catch {
    // Machines without the tool use the usual name.
  }
  return path.join(home, "Documents");
}

/** The same on Windows, where it may have moved into a cloud folder. */
function readWindowsDocuments(home: string): string {
  // What `reg` prints has lost the letters that the console doesn't know; its file has all of them.
  const file = path.join(os.tmpdir(), `orvanta-${crypto.randomUUID()}.reg`);
  try {
    execFileSync("reg", ["export", WINDOWS_FOLDERS_KEY, file], {
      stdio: "ignore",
      windowsHide: true,
    });
    const quoted = /^"Personal"=(".+")\r?$/m.exec(readFileSync(file, "utf16le"))?.[1];
    if (quoted) return JSON.parse(quoted) as string;
  } catch {
    // A machine that hides its registry uses the usual name.
  } finally {
    rmSync(file, { force: true });
  }
  return path.join(home, "Documents");
}

export function resolveDirectories(
  env = process.env,
  platform = process.platform,
): ShellDirectories {
  const home = env["HOME"] || os.homedir();
  const places: Record<string, string> = {
    darwin: path.join(home, "Library", "Application Support"),
    win32: env["APPDATA"] || path.join(home, "AppData", "Roaming"),
  };
  return {
    home,
    appData: places[platform] ?? (env["XDG_CONFIG_HOME"] || path.join(home, ".config")),
    get documents() {
      if (platform === "linux") return readLinuxDocuments(home);
      if (platform === "win32") return readWindowsDocuments(home);
      return path.join(home, "Documents");
    },
  };
}
