/** Builds the page of the desktop application when its sources changed since the last build. */
import { globSync, statSync } from "node:fs";
import path from "node:path";

const root = path.resolve(import.meta.dirname, "..");
const built = path.join(root, "desktop", "dist", "ui", "index.html");
const SOURCES = [
  "desktop/ui/**/*",
  "desktop/vite.config.ts",
  "shared/**/*.ts",
  "package-lock.json",
];

function isOutdated(): boolean {
  const builtAt = statSync(built, { throwIfNoEntry: false })?.mtimeMs;
  if (builtAt === undefined) return true;
  const files = globSync(SOURCES, { cwd: root, exclude: ["**/node_modules"] });
  return files.some((file) => statSync(path.join(root, file)).mtimeMs > builtAt);
}

/** Prints nothing: what the application prints may be read by a program. */
export async function buildPage(): Promise<void> {
  if (!isOutdated()) return;
  const { build } = await import("vite");
  await build({ configFile: path.join(root, "desktop", "vite.config.ts"), logLevel: "error" });
}

if (import.meta.main) await buildPage();
