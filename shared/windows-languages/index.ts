import { execFileSync } from "node:child_process";
import { resolveSupportedLocale } from "../i18n/index.ts";

const USER_PROFILE = String.raw`HKCU\Control Panel\International\User Profile`;

/**
 * The languages in which Windows speaks to the user, most preferred first. There Node.js answers with the format of
 * dates, which says little of the language where we don't speak its own. None where that decides, and on every
 * other system.
 */
export function readWindowsLanguages(
  format = new Intl.DateTimeFormat().resolvedOptions().locale,
): string[] {
  if (process.platform !== "win32" || resolveSupportedLocale(format)) return [];
  try {
    const answer = execFileSync("reg", ["query", USER_PROFILE, "/v", "Languages"], {
      encoding: "utf8",
      stdio: ["ignore", "pipe", "ignore"],
      windowsHide: true,
    });
    const list = /REG_MULTI_SZ\s+(\S.*)/.exec(answer)?.[1] ?? "";
    return list
      .trim()
      .split(String.raw`\0`)
      .filter(Boolean);
  } catch {
    // Installations of old have no such list.
    return [];
  }
}
