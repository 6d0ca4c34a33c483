/** The files of a folder in the forms in which they leave the host, always sorted by path. */
import { lstatSync, readFileSync } from "node:fs";
import { readdir } from "node:fs/promises";
import path from "node:path";
import { pauseWhenDue } from "@orvanta/shared/project-files";
import { normalizeSlash } from "@orvanta/shared/project-paths";
import { TEXT_FILE_LIMIT_BYTES, type WorkflowSourceFile } from "@orvanta/shared/source-files";
import type { LocalFileEntry, LocalProjectFileSnapshot } from "../types.ts";
import { inspectLocalProjectFile, listProjectFiles, type ListedFile } from "./listing.ts";

const { compare } = new Intl.Collator();

/** A project as the page edits it. */
export async function readLocalProjectFileSnapshot(
  projectFiles: readonly ListedFile[],
): Promise<LocalProjectFileSnapshot> {
  const snapshot: LocalProjectFileSnapshot = { files: [], entries: [] };
  for (const file of sortByPath(projectFiles)) {
    const { path, size, content } = file;
    if (!content) continue;
    snapshot.entries.push({ path, size, preview: content.preview });
    if (content.preview === "text") snapshot.files.push({ path, content: content.text, size });
    await pauseWhenDue();
  }
  return snapshot;
}

/** A workspace folder, which may be large: its files are read one by one when they are opened. */
export async function readLocalWorkspaceFolderFileEntries(
  folder: string,
): Promise<LocalFileEntry[]> {
  const files = await listProjectFiles(folder, { isProject: false });
  return sortByPath(files).map(({ path, size }) => ({
    path,
    size,
    preview: size > TEXT_FILE_LIMIT_BYTES ? "too_large" : "unknown",
  }));
}

/** Everything that a folder holds, for a folder that was downloaded as a whole. */
export async function readWorkflowSourceFilesForTransfer(
  folder: string,
): Promise<WorkflowSourceFile[]> {
  const files: WorkflowSourceFile[] = [];
  for (const entry of await readdir(folder, { recursive: true, withFileTypes: true })) {
    if (!entry.isFile()) continue;
    const absolutePath = path.join(entry.parentPath, entry.name);
    const relativePath = normalizeSlash(path.relative(folder, absolutePath));
    const content = inspectLocalProjectFile(absolutePath, lstatSync(absolutePath).size);
    files.push(
      content.preview === "text"
        ? { path: relativePath, content: content.text }
        : { path: relativePath, content: readFileSync(absolutePath, "base64"), encoding: "base64" },
    );
    await pauseWhenDue();
  }
  return sortByPath(files);
}

function sortByPath<File extends { path: string }>(files: readonly File[]): File[] {
  return files.toSorted((a, b) => compare(a.path, b.path));
}
