import { spawn } from "node:child_process";

/** Asks the system to show a page. Nobody waits for the outcome: the address stands on the terminal too. */
export function openExternalBrowser(address: string): void {
  const [command, ...args] = createOpenCommand(process.platform, address);
  if (!command) return;
  const child = spawn(command, args, { detached: true, stdio: "ignore", windowsHide: true });
  child.on("error", () => {}); // There is no opener.
  child.unref();
}

/** The address comes from the server, so for anything but a web page there is no command. */
export function createOpenCommand(platform: NodeJS.Platform, address: string): string[] {
  const url = URL.parse(address);
  if (!url || !["http:", "https:"].includes(url.protocol)) return [];
  if (platform === "darwin") return ["open", url.href];
  if (platform !== "win32") return ["xdg-open", url.href];
  // The interpreter would read these characters as its own.
  return ["cmd", "/c", "start", "", url.href.replace(/[&|<>^()%!"]/g, "^$&")];
}
