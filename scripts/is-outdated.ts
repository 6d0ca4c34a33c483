import { globSync, statSync } from "node:fs";
import path from "node:path";

export const root = path.resolve(import.meta.dirname, "..");

/** Whether one of the sources changed since a file was built from them. Both are relative to the root. */
export function isOutdated(builtFile: string, sources: string[]): boolean {
  const builtAt = statSync(path.join(root, builtFile), { throwIfNoEntry: false })?.mtimeMs;
  if (builtAt === undefined) return true;
  const files = globSync(sources, { cwd: root, exclude: ["**/node_modules", "**/*.test.ts"] });
  return files.some((file) => statSync(path.join(root, file)).mtimeMs > builtAt);
}
