/*
 * Picks the first available shell from an ordered list for the platform, with a last resort that
 * is returned without a check.
 */
import { execFile } from "node:child_process";
import { existsSync } from "node:fs";
import { promisify } from "node:util";

/** The user's own shell, or the best that the system has. */
export async function chooseShell(
  env: NodeJS.ProcessEnv,
  platform: NodeJS.Platform = process.platform,
): Promise<string> {
  if (platform !== "win32") {
    const candidates = [env["SHELL"], "/bin/zsh", "/bin/bash"];
    return candidates.find((shell) => shell && existsSync(shell)) ?? "/bin/sh";
  }
  for (const shell of ["pwsh.exe", "powershell.exe", env["ComSpec"]]) {
    if (shell && (await isAvailable(shell))) return shell;
  }
  return "cmd.exe";
}

async function isAvailable(command: string): Promise<boolean> {
  if (/[\\/]/.test(command)) return existsSync(command);
  try {
    // `where` exits with an error when it finds nothing, which rejects the promise and so means
    // "not available".
    await promisify(execFile)("where", [command]);
    return true;
  } catch {
    return false;
  }
}
