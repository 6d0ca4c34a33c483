import { readdirSync, statSync } from "node:fs";
import path from "node:path";
import type { HostPlace } from "./start-host.ts";

/** Only an update, or a developer, changes what lies there: a start builds elsewhere. */
const SOURCES = ["desktop/host", "desktop/shell", "desktop/ui", "shared", "runtime", "cli/src"];

/**
 * The instance that runs doesn't follow when its sources are updated, and fails in odd ways where it loads some
 * of them only afterwards.
 */
export function warnOfFormerState({ shell, appPath, userDataDirectory }: HostPlace): void {
  const since = shell.readOwnedSince(userDataDirectory);
  if (since === undefined) return;
  if (!SOURCES.some((folder) => hasChanged(path.join(appPath, folder), since))) return;
  process.stderr.write(
    "Orvanta still runs in the state before its update. Quit it (Ctrl+C where it was started, " +
      "or the menu in the tray), then start it again.\n",
  );
}

function hasChanged(folder: string, since: number): boolean {
  return readdirSync(folder, { recursive: true, encoding: "utf8" }).some((file) => {
    if (!/(?<!\.test)\.([jt]sx?|css)$/.test(file)) return false;
    const times = statSync(path.join(folder, file), { throwIfNoEntry: false });
    // Either alone may mislead: archives bring times from another zone, and backups touch what they read.
    return times !== undefined && Math.min(times.mtimeMs, times.ctimeMs) > since;
  });
}
