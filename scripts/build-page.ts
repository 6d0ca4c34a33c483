/** Builds the page of the desktop application when its sources changed since the last build. */
import { existsSync } from "node:fs";
import { rm } from "node:fs/promises";
import path from "node:path";
import { renamePath } from "@orvanta/shared/rename";
import { importNative } from "./import-native.ts";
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
  const { build } = await importNative(import("vite"));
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
    await rm(folder, { recursive: true, force: true, maxRetries: 3 });
    await renamePath(fresh, folder).catch((error: unknown) => {
      // Where it exists, somebody else has built the same page meanwhile.
      if (!existsSync(folder)) throw error;
    });
  } finally {
    await rm(fresh, { recursive: true, force: true, maxRetries: 3 });
  }
}

if (import.meta.main) await buildPage();
