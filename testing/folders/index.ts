/** Temporary folders for tests and benchmarks. */
import { mkdirSync, mkdtempSync, readdirSync, rmSync, symlinkSync, writeFileSync } from "node:fs";
import { tmpdir } from "node:os";
import path from "node:path";

/**
 * A folder that holds the given files, by their paths in it. It is removed at the end of the test, or
 * of the file of tests whose `after` is given.
 */
export function createTemporaryFolder(
  context: { after(remove: () => void): void },
  files: Record<string, string | Uint8Array> = {},
): string {
  const folder = createFolder();
  context.after(() => removeFolder(folder));
  for (const [name, content] of Object.entries(files)) {
    const file = path.join(folder, name);
    mkdirSync(path.dirname(file), { recursive: true });
    writeFileSync(file, content);
  }
  return folder;
}

/** Windows lets only some users make links. */
export const canLink = process.platform !== "win32" || tryToLink();

function tryToLink(): boolean {
  const folder = createFolder();
  try {
    symlinkSync("target", path.join(folder, "link"));
    return readdirSync(folder).length > 0;
  } catch {
    return false;
  } finally {
    removeFolder(folder);
  }
}

export async function withTemporaryFolder<Result>(
  use: (folder: string) => Promise<Result>,
): Promise<Result> {
  const folder = createFolder();
  try {
    return await use(folder);
  } finally {
    removeFolder(folder);
  }
}

function createFolder(): string {
  return mkdtempSync(path.join(tmpdir(), "orvanta-test-"));
}

/** A process that has just been ended may still write into the folder. */
function removeFolder(folder: string): void {
  rmSync(folder, { recursive: true, force: true, maxRetries: 5, retryDelay: 200 });
}
