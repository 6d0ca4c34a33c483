/** Writes files so that neither a failure nor a crash leaves half of one behind. */
import { randomUUID } from "node:crypto";
import {
  chmodSync,
  lstatSync,
  mkdirSync,
  readFileSync,
  renameSync,
  rmSync,
  writeFileSync,
} from "node:fs";
import { open } from "node:fs/promises";
import path from "node:path";
import { assertExistingPathHasNoSymbolicLinks } from "@orvanta/shared/project-package/folder";
import { normalizeWorkflowFilePath } from "@orvanta/shared/project-paths";
import {
  decodeWorkflowSourceFileContent,
  type WorkflowSourceFile,
} from "@orvanta/shared/source-files";
import { pauseWhenDue } from "./pauses.ts";

const TEMPORARY_FILE_PATTERN = /\.[0-9a-f]{8}(?:-[0-9a-f]{4}){3}-[0-9a-f]{12}\.tmp$/;

/** Whether a file exists only while another is being written. */
export function isTemporaryFile(file: string): boolean {
  return TEMPORARY_FILE_PATTERN.test(file);
}

/** Flushing waits for the disk, which only the host's own records are worth. */
export async function writeFileAtomically(
  file: string,
  content: string,
  { flush = false } = {},
): Promise<void> {
  const temporary = `${file}.${randomUUID()}.tmp`;
  try {
    writeFileSync(temporary, content, { flag: "wx" });
    const previous = lstatSync(file, { throwIfNoEntry: false });
    if (previous?.isFile()) chmodSync(temporary, previous.mode);
    if (flush) {
      await using handle = await open(temporary, "r+");
      await handle.sync();
    }
    renameSync(temporary, file);
  } catch (error) {
    rmSync(temporary, { force: true });
    throw error;
  }
}

export async function writeJsonFileAtomically(file: string, value: unknown): Promise<void> {
  mkdirSync(path.dirname(file), { recursive: true });
  await writeFileAtomically(file, `${JSON.stringify(value, null, 2)}\n`, { flush: true });
}

/**
 * Saves text files of a project or workspace folder. All paths are checked before the first is
 * written. A file that holds its text already stays untouched: the page sends all that it has open.
 */
export async function writeTextFiles(
  folder: string,
  files: readonly { path: string; content: string }[],
): Promise<void> {
  const changed: { path: string; content: string }[] = [];
  for (const { path: givenPath, content } of files) {
    const relativePath = normalizeWorkflowFilePath(givenPath);
    if (!holdsText(path.join(folder, relativePath), content)) {
      changed.push({ path: relativePath, content });
    }
    await pauseWhenDue();
  }
  await assertNoLinks(
    folder,
    changed.map((file) => file.path),
  );
  for (const file of changed) {
    const target = path.join(folder, file.path);
    mkdirSync(path.dirname(target), { recursive: true });
    await writeFileAtomically(target, file.content);
    await pauseWhenDue();
  }
}

/** Writes a set of files into a folder that nobody else uses yet. */
export async function writeWorkflowFilesToFolder(
  folder: string,
  files: readonly WorkflowSourceFile[],
): Promise<void> {
  for (const file of files) {
    const target = path.join(folder, normalizeWorkflowFilePath(file.path));
    mkdirSync(path.dirname(target), { recursive: true });
    writeFileSync(target, decodeWorkflowSourceFileContent(file));
    await pauseWhenDue();
  }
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
