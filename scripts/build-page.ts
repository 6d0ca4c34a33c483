/** Builds the page of the desktop application when its sources changed since the last build. */
import { existsSync, globSync } from "node:fs";
import { rm } from "node:fs/promises";
import path from "node:path";
import { isProcessRunning } from "@orvanta/shared/project-files";
import { renamePath } from "@orvanta/shared/rename";
import { importNative } from "./import-native.ts";
import { isOutdated, noteSources, PACKAGES, root, writeSources } from "./is-outdated.ts";

const SOURCES = [
  "desktop/ui",
  "desktop/vite.config.ts",
  "shared",
  "examples",
  "runtime/package.json",
  PACKAGES,
];

const folder = path.join(root, "desktop", "dist", "ui");

export const isPageOutdated = () => isOutdated(folder, SOURCES);

/** Prints nothing: what the application prints may be read by a program. */
export async function buildPage(): Promise<void> {
  if (!isPageOutdated()) return;
  if (/[#?]/.test(root)) {
    throw new Error(
      `The window can't be built in "${root}": move Orvanta to where no folder has "#" or "?" in its name.`,
    );
  }
  const { build } = await importNative(import("vite"));
  const sources = noteSources(SOURCES);
  // A window that opens meanwhile gets the old page, not half of the new one.
  const fresh = `${folder}-${process.pid}`;
  await removeAbandonedBuilds();
  try {
    await build({
      configFile: path.join(root, "desktop", "vite.config.ts"),
      logLevel: "error",
      build: { outDir: fresh },
    });
    writeSources(fresh, sources);
    // Tests that start at once all come here. The first page may be open by now, and needs its files.
    if (!isPageOutdated()) return;
    await rm(folder, { recursive: true, force: true, maxRetries: 3 });
    await renamePath(fresh, folder).catch((error: unknown) => {
      // Where it exists, somebody else has built the same page meanwhile.
      if (!existsSync(folder)) throw error;
    });
  } finally {
    await rm(fresh, { recursive: true, force: true, maxRetries: 3 });
  }
}

/** Whoever quits the application while it builds ends the build as well. */
async function removeAbandonedBuilds(): Promise<void> {
  const parent = path.dirname(folder);
  for (const name of globSync("ui-*", { cwd: parent })) {
    if (isProcessRunning(Number(name.slice("ui-".length)))) continue;
    await rm(path.join(parent, name), { recursive: true, force: true, maxRetries: 3 });
  }
}

if (import.meta.main) {
  await buildPage().catch(({ message }: Error) => {
    console.error(message);
    process.exitCode = 1;
  });
}
