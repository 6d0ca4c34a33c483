import { execFileSync, spawnSync } from "node:child_process";
import { mkdirSync, writeFileSync } from "node:fs";
import path from "node:path";

/** Writes texts into a folder, which need not exist yet. Other values are written as JSON. */
export function writeFiles(folder: string, files: Record<string, unknown>): string {
  for (const [name, content] of Object.entries(files)) {
    const file = path.join(folder, name);
    mkdirSync(path.dirname(file), { recursive: true });
    writeFileSync(file, typeof content === "string" ? content : JSON.stringify(content));
  }
  return folder;
}

/** For tests that list an archive. */
export const hasTar = !spawnSync("tar", ["--version"]).error;

/** What the system's own program finds in an archive. */
export function listArchive(archive: string): string[] {
  // Some take what stands before a colon, such as the letter of a drive, for another machine.
  const { dir: cwd, base } = path.parse(archive);
  const names = execFileSync("tar", ["-tzf", base], { cwd, encoding: "utf8" });
  return names.trim().split(/\r?\n/).sort();
}
