import { chmodSync, lstatSync, mkdirSync, rmSync, writeFileSync } from "node:fs";
import { open } from "node:fs/promises";
import path from "node:path";
import { normalizeWorkflowFilePaths } from "@orvanta/shared/project-paths";
import { renamePath } from "@orvanta/shared/rename";
import {
  decodeWorkflowSourceFileContent,
  type WorkflowSourceFile,
} from "@orvanta/shared/source-files";
import { isGitFile } from "./git-files.ts";
import { pauseWhenDue } from "./pauses.ts";
import { createTemporaryPath } from "./temporary-files.ts";
import { assertSystemCanHold } from "./windows-names.ts";

/** For what holds passwords and keys. */
export const OWNER_ONLY = 0o600;

interface WriteOptions {
  /** Waits for the disk, which only the host's own records are worth. */
  flush?: boolean;
  /** Who may read and write a new file. One that is there keeps what it has. */
  mode?: number;
}

export async function writeFileAtomically(
  file: string,
  content: string,
  { flush = false, mode: newMode }: WriteOptions = {},
): Promise<void> {
  const temporary = createTemporaryPath(file);
  try {
    const previous = lstatSync(file, { throwIfNoEntry: false });
    // A file that only its owner may read is never open to others, not even for a moment.
    const mode = previous?.isFile() ? previous.mode & 0o777 : newMode;
    writeFileSync(temporary, content, { flag: "wx", mode });
    if (mode !== undefined) chmodSync(temporary, mode);
    if (flush) {
      await using handle = await open(temporary, "r+");
      await handle.sync();
    }
    await renamePath(temporary, file);
  } catch (error) {
    rmSync(temporary, { force: true });
    throw error;
  }
}

export async function writeJsonFileAtomically(file: string, value: unknown): Promise<void> {
  mkdirSync(path.dirname(file), { recursive: true });
  await writeFileAtomically(file, `${JSON.stringify(value, null, 2)}\n`, { flush: true });
}

/** Whether a user's own values stand there. Many systems find a file in any case of letters. */
export function isEnvironmentPath(filePath: string): boolean {
  return /^\.env(?!\.example$)(?:\.|$)/i.test(path.posix.basename(filePath));
}

/**
 * Writes a set of files into a folder that nobody else uses yet. What git would read is left out, unless the
 * files only come together here to be sent on.
 */
export async function writeWorkflowFilesToFolder(
  folder: string,
  files: readonly WorkflowSourceFile[],
  { withGitFiles = false } = {},
): Promise<void> {
  const normalized = normalizeWorkflowFilePaths(files);
  const arriving = withGitFiles ? normalized : normalized.filter((file) => !isGitFile(file));
  assertSystemCanHold(arriving.map((file) => file.path));
  for (const file of arriving) {
    const target = path.join(folder, file.path);
    mkdirSync(path.dirname(target), { recursive: true });
    const mode = isEnvironmentPath(file.path) ? OWNER_ONLY : undefined;
    writeFileSync(target, decodeWorkflowSourceFileContent(file), { mode });
    await pauseWhenDue();
  }
}
