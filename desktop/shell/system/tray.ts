import type { ShellTray, ShellTrayOptions } from "../shell.ts";
import { createLinuxTray } from "./linux-tray.ts";
import { createMacTray, createWindowsTray } from "./script-tray.ts";

/** Shows the icon as soon as the system's tray answers; a machine without one shows nothing. */
export function createTray(options: ShellTrayOptions, platform = process.platform): ShellTray {
  if (platform === "darwin") return createMacTray(options);
  if (platform === "win32") return createWindowsTray(options);
  return createLinuxTray(options);
}
