/** Builds the page of the desktop application when its sources changed since the last build. */
import path from "node:path";
import { isOutdated, root } from "./is-outdated.ts";

const SOURCES = [
  "desktop/ui/**/*",
  "desktop/vite.config.ts",
  "shared/**/*.ts",
  "package-lock.json",
];

/** Prints nothing: what the application prints may be read by a program. */
export async function buildPage(): Promise<void> {
  if (!isOutdated("desktop/dist/ui/index.html", SOURCES)) return;
  const { build } = await import("vite");
  await build({ configFile: path.join(root, "desktop", "vite.config.ts"), logLevel: "error" });
}

if (import.meta.main) await buildPage();
