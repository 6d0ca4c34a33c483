import { spawn } from "node:child_process";

const EXTERNAL_SCHEMES = new Set(["http:", "https:", "mailto:"]);

/** The system's own program that opens an address or a folder with what the user has chosen for it. */
function openerCommand(target: string): [program: string, args: string[]] {
  if (process.platform === "darwin") return ["open", [target]];
  if (process.platform === "win32") {
    return ["rundll32.exe", ["url.dll,FileProtocolHandler", target]];
  }
  return ["xdg-open", [target]];
}

/** Hands the target to the system as one argument, without a shell in between. */
export function openWithSystem(target: string): Promise<void> {
  return start(...openerCommand(target));
}

/** Gives an address to the user's own browser, which starts where it doesn't run. An empty page has none. */
export function openInProgram(program: string, address: string): void {
  const isAddress = /^(https?|mailto|file):/.test(address);
  start(program, isAddress ? [address] : []).catch((error: unknown) => {
    console.warn(`[desktop-shell] "${address}" can't be opened in ${program}:`, error);
  });
}

function start(program: string, args: string[]): Promise<void> {
  return new Promise((resolve, reject) => {
    const child = spawn(program, args, { stdio: "ignore", detached: true });
    child.once("error", reject);
    child.once("spawn", () => {
      child.unref();
      resolve();
    });
  });
}

export function openExternally(address: string, open = openWithSystem): boolean {
  const url = URL.parse(address);
  if (!url || !EXTERNAL_SCHEMES.has(url.protocol)) return false;
  open(url.href).catch((error: unknown) => {
    console.warn(`[desktop-shell] "${url.protocol}" addresses can't be opened here:`, error);
  });
  return true;
}
