/** The entry of the desktop application. */
import { fileURLToPath } from "node:url";
import { createDesktopShell } from "../shell/index.ts";
import { startApplication, type StartOptions } from "./application/index.ts";

/** Ends when the application has started; from then on it runs until the user quits. */
export async function main(build?: StartOptions["build"]): Promise<void> {
  const host = await startApplication({
    shell: createDesktopShell({
      name: "orvanta",
      headless: process.env["ORVANTA_DESKTOP_HEADLESS"] === "1",
    }),
    mainScript: fileURLToPath(import.meta.url),
    args: process.argv.slice(2),
    env: process.env,
    build,
  });
  // Without a window nothing else may keep the process alive.
  if (host) setInterval(() => {}, 2 ** 31 - 1);
}

if (import.meta.main) await main();
