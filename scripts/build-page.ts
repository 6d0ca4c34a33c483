/** Builds the page of the desktop application when its sources changed since the last build. */
import { rename, rm } from "node:fs/promises";
import path from "node:path";
import { isOutdated, root } from "./is-outdated.ts";

const SOURCES = [
  "desktop/ui/**/*",
  "desktop/vite.config.ts",
  "shared/**/*.ts",
  "examples/**/*",
  "package-lock.json",
];

/** Prints nothing: what the application prints may be read by a program. */
export async function buildPage(): Promise<void> {
  if (!isOutdated("desktop/dist/ui/index.html", SOURCES)) return;
  const { build } = await import("vite");
  const folder = path.join(root, "desktop", "dist", "ui");
  // A window that opens meanwhile gets the old page, not half of the new one.
  const fresh = `${folder}-${process.pid}`;
  try {
    await build({
      configFile: path.join(root, "desktop", "vite.config.ts"),
      logLevel: "error",
      build: { outDir: fresh },
    });
    // Tests that start at once all come here. The first page may be open by now, and needs its files.
    if (!isOutdated("desktop/dist/ui/index.html", SOURCES)) return;
    await rm(folder, { recursive: true, force: true });
    await rename(fresh, folder).catch((error: NodeJS.ErrnoException) => {
      // Somebody else has built the same page meanwhile.
      if (error.code !== "ENOTEMPTY" && error.code !== "EEXIST") throw error;
    });
  } finally {
    await rm(fresh, { recursive: true, force: true });
  }
}

if (import.meta.main) await buildPage();
