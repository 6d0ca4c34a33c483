import { lstatSync, mkdirSync, readFileSync } from "node:fs";
import path from "node:path";
import { OrvantaLocalizedError } from "@orvanta/shared/i18n";
import { pauseWhenDue, writeFileAtomically } from "@orvanta/shared/project-files";
import {
  assertExistingPathHasNoSymbolicLinks,
  assertFolderIsThere,
} from "@orvanta/shared/project-package/folder";
import { normalizeWorkflowFilePaths } from "@orvanta/shared/project-paths";
import type { EditedTextFile } from "../types.ts";

/**
 * Saves text files of a project or workspace folder. All paths are checked before the first is
 * written. A file that holds its text already stays untouched: the page sends all that it has open. Answers
 * which were written.
 */
export async function writeTextFiles(
  folder: string,
  files: readonly EditedTextFile[],
): Promise<string[]> {
  // One that was moved away is not begun anew with the few files that have changed.
  await assertFolderIsThere(folder);
  const checked = normalizeWorkflowFilePaths(files);
  await assertNoLinks(
    folder,
    checked.map((file) => file.path),
  );
  assertUnchanged(folder, checked);
  const written: string[] = [];
  for (const { path: relativePath, content } of checked) {
    await pauseWhenDue();
    const target = path.join(folder, relativePath);
    if (holdsText(target, content)) continue;
    mkdirSync(path.dirname(target), { recursive: true });
    await writeFileAtomically(target, content);
    written.push(relativePath);
  }
  return written;
}

function assertUnchanged(folder: string, files: readonly EditedTextFile[]): void {
  const changed = files.filter(({ path: relativePath, content, base }) => {
    const file = path.join(folder, relativePath);
    if (base === undefined || !lstatSync(file, { throwIfNoEntry: false })) return false;
    return !holdsText(file, base) && !holdsText(file, content);
  });
  if (changed.length === 0) return;
  const paths = changed.map((file) => file.path).join(", ");
  throw new OrvantaLocalizedError(
    `Another program has changed ${paths}. Undo your own changes to get its text, or save again.`,
    { namespace: "desktop", key: "filesChangedByOthers", values: { files: paths } },
  );
}

function holdsText(file: string, text: string): boolean {
  const status = lstatSync(file, { throwIfNoEntry: false });
  return (
    status?.isFile() === true &&
    status.size === Buffer.byteLength(text) &&
    readFileSync(file, "utf8") === text
  );
}

async function assertNoLinks(folder: string, relativePaths: readonly string[]): Promise<void> {
  const seenDirectories = new Set<string>();
  for (const relativePath of relativePaths) {
    const directory = path.posix.dirname(relativePath);
    const status = lstatSync(path.join(folder, relativePath), { throwIfNoEntry: false });
    // One look at the way to a directory is enough for all its files.
    if (seenDirectories.has(directory) && !status?.isSymbolicLink()) continue;
    await assertExistingPathHasNoSymbolicLinks(folder, relativePath);
    seenDirectories.add(directory);
  }
}
