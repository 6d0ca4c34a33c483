/** The files of a folder in the forms in which they leave the host, always sorted by path. */
import { lstatSync, readFileSync } from "node:fs";
import { readdir } from "node:fs/promises";
import path from "node:path";
import { pauseWhenDue } from "@orvanta/shared/project-files";
import { normalizeSlash } from "@orvanta/shared/project-paths";
import { TEXT_FILE_LIMIT_BYTES, type WorkflowSourceFile } from "@orvanta/shared/source-files";
import type { LocalFileEntry, LocalProjectFileSnapshot, PageFiles } from "../types.ts";
import { inspectLocalProjectFile, listProjectFiles, type ListedFile } from "./listing.ts";

const { compare } = new Intl.Collator();

/** Of data, which runs may leave by the thousand, so much text goes to the page before somebody opens it. */
const MOST_DATA_BYTES = 5_000_000;

/** A project as the page edits it. Texts that the page has already are left out, unless they have changed. */
export async function readLocalProjectFileSnapshot(
  projectFiles: readonly ListedFile[],
  { entries: known, openPath }: PageFiles = { entries: [] },
): Promise<LocalProjectFileSnapshot> {
  const knownEntries = new Map(known.map((entry) => [entry.path, entry]));
  const snapshot: LocalProjectFileSnapshot = { files: [], entries: [] };
  let dataBytes = 0;

  const listFile = (file: ListedFile, isData: boolean): LocalFileEntry | undefined => {
    const { path, size, changedAt } = file;
    const knownEntry = knownEntries.get(path);
    if (knownEntry?.changedAt === changedAt && knownEntry.size === size) return knownEntry;
    const isWanted = !isData || path === openPath || knownEntry?.preview === "text";
    if (!isWanted && dataBytes + size > MOST_DATA_BYTES) return listUnreadFile(file);
    const { content } = file;
    if (!content) return undefined;
    if (content.preview === "text") snapshot.files.push({ path, content: content.text, size });
    return { path, size, ...(file.isSettled && { changedAt }), preview: content.preview };
  };
  for (const file of sortByPath(projectFiles)) {
    const isData = file.path.includes("/") && !/\.[cm]?[jt]sx?$/.test(file.path);
    const entry = listFile(file, isData);
    if (!entry) continue;
    snapshot.entries.push(entry);
    if (isData && entry.preview === "text") dataBytes += file.size;
    await pauseWhenDue();
  }
  return snapshot;
}

/** A workspace folder, which may be large: its files are read one by one when they are opened. */
export async function readLocalWorkspaceFolderFileEntries(
  folder: string,
): Promise<LocalFileEntry[]> {
  const files = await listProjectFiles(folder, { isProject: false });
  return sortByPath(files).map(listUnreadFile);
}

function listUnreadFile({ path, size }: ListedFile): LocalFileEntry {
  return { path, size, preview: size > TEXT_FILE_LIMIT_BYTES ? "too_large" : "unknown" };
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
