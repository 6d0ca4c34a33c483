import { execFileSync } from "node:child_process";
import os from "node:os";
import path from "node:path";
import type { ShellDirectories } from "./shell.ts";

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
      return platform === "linux" ? readLinuxDocuments(home) : path.join(home, "Documents");
    },
  };
}
