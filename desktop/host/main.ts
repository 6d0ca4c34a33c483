/** The entry of the desktop application. */
import { fileURLToPath } from "node:url";
import { createDesktopShell } from "../shell/index.ts";
import { startApplication } from "./application/index.ts";

await startApplication({
  shell: createDesktopShell({
    name: "orvanta",
    headless: process.env["ORVANTA_DESKTOP_HEADLESS"] === "1",
  }),
  mainScript: fileURLToPath(import.meta.url),
  args: process.argv.slice(2),
  env: process.env,
});
