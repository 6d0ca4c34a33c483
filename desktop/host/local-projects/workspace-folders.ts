/** Ordinary folders that the user opens beside the projects. */
import { randomUUID } from "node:crypto";
import { lstat } from "node:fs/promises";
import path from "node:path";
import { isRecord } from "@orvanta/shared/json";
import { generateProjectCardColorPair } from "@orvanta/shared/project-card";
import {
  assertFolderIsThere,
  assertPathHasNoSymbolicLinks,
} from "@orvanta/shared/project-package/folder";
import { normalizeWorkflowFilePath, shouldExcludePackagePath } from "@orvanta/shared/project-paths";
import { assertSafeWorkflowId } from "@orvanta/shared/workflow-ids";
import {
  createWorkspacePathComparisonKey,
  resolveCanonicalWorkspaceDirectory,
} from "./canonical-directory.ts";
import { inspectLocalProjectFile } from "./files/listing.ts";
import { readLocalWorkspaceFolderFileEntries } from "./files/snapshot.ts";
import { writeTextFiles } from "./files/write.ts";
import { compareLocalProjectsByUpdatedAt, readRegistry, updateRegistry } from "./registry/index.ts";
import { inTurn } from "./turns.ts";
import type {
  EditedTextFile,
  LocalTextFile,
  LocalWorkspaceFolderFileResult,
  LocalWorkspaceFolderFilesResult,
  LocalWorkspaceFolderSummary,
} from "./types.ts";

/** Those that were not removed. One that can't be found now is listed as unavailable. */
export async function listLocalWorkspaceFolders(): Promise<LocalWorkspaceFolderSummary[]> {
  // A removed folder keeps its record with removedAt set, which is how registering can find it
  // again.
  const registered = (await listRegisteredLocalWorkspaceFolders()).filter(
    (folder) => folder.removedAt === undefined,
  );
  // A directory that can't be found yields an unavailable entry instead of an error, so one lost
  // folder doesn't spoil the list.
  return Promise.all(registered.map(refreshFolder));
}

/** Every folder on record, removed ones included; none is looked at. */
export async function listRegisteredLocalWorkspaceFolders(): Promise<
  LocalWorkspaceFolderSummary[]
> {
  // The values are copied into a new array, because sort works in place.
  return [...(await readRegistry()).folders.values()].sort(compareLocalProjectsByUpdatedAt);
}

/** A folder that was removed comes back with its id, name and colours. */
export async function registerLocalWorkspaceFolder(
  directory: string,
): Promise<LocalWorkspaceFolderFilesResult> {
  const folderPath = await resolveCanonicalWorkspaceDirectory(directory);
  // Lookup and entry happen within one update, so both see the same state of the registry.
  const folder = await updateRegistry(({ folders }) => {
    const previous = findFolderByPath(folders.values(), folderPath);
    const now = new Date().toISOString();
    // Built field by field and not spread from the previous record: removedAt is thereby dropped,
    // which is what brings a removed folder back. The id, name, colours and importedAt are taken
    // over, while updatedAt is new.
    const registered: LocalWorkspaceFolderSummary = {
      id: previous?.id ?? randomUUID(),
      name: previous?.name ?? path.basename(folderPath),
      folderPath,
      dirty: false,
      importedAt: previous?.importedAt ?? now,
      updatedAt: now,
      appCard: previous?.appCard ?? drawColors(),
      available: true,
    };
    folders.set(registered.id, registered);
    return registered;
  });
  // Nothing is read here, so both lists are empty even for a full folder.
  return { folder, files: [], entries: [] };
}

/**
 * The way to a folder for all that need its directory to be there. It throws for an id that is
 * unknown or removed, and for a directory that can't be found now; otherwise folderPath is where
 * the path leads at this moment.
 */
export async function readLocalWorkspaceFolder(
  folderId: string,
): Promise<LocalWorkspaceFolderSummary> {
  const folder = await refreshFolder(await resolveFolder(folderId));
  if (!folder.available) {
    throw new Error(`Local workspace folder "${folder.name}" path is unavailable.`);
  }
  return folder;
}

/** Names and sizes alone: the page opens one file at a time. */
export async function readLocalWorkspaceFolderFiles(
  folderId: string,
): Promise<LocalWorkspaceFolderFilesResult> {
  const folder = await readLocalWorkspaceFolder(folderId);
  const entries = await readLocalWorkspaceFolderFileEntries(folder.folderPath);
  return { folder, files: [], entries };
}

/**
 * Gives the content of one file if it is text. For other files only the entry is returned, whose
 * preview tells why there is no content.
 */
export async function readLocalWorkspaceFolderFile(
  folderId: string,
  filePath: string,
): Promise<LocalWorkspaceFolderFileResult> {
  const folder = await readLocalWorkspaceFolder(folderId);
  const relativePath = normalizeIncludedPath(filePath);
  // Has to look at the whole path: lstat below doesn't follow a link in the last part, but it does
  // in the directories before it.
  await assertPathHasNoSymbolicLinks(folder.folderPath, relativePath);
  const file = path.join(folder.folderPath, relativePath);
  const status = await lstat(file);
  // A directory passes the checks above and is refused here.
  if (!status.isFile()) throw new Error(`Workspace file path ${relativePath} is not a file.`);

  const { size } = status;
  const content = inspectLocalProjectFile(file, size);
  // When the preview isn't "text", false is spread, which adds nothing, so the result has no
  // "file" property at all.
  return {
    folder,
    entry: { path: relativePath, size, preview: content.preview },
    ...(content.preview === "text" && {
      file: { path: relativePath, content: content.text, size },
    }),
  };
}

/**
 * Writes the given files and returns just these, not a listing of the folder. The record is
 * changed only after the writing has succeeded, so a failed save leaves updatedAt as it was.
 */
export async function saveLocalWorkspaceFolderFiles(
  folderId: string,
  files: readonly EditedTextFile[],
): Promise<LocalWorkspaceFolderFilesResult> {
  const registered = await resolveFolder(folderId);
  await assertFolderIsThere(registered.folderPath);
  const folderPath = await resolveCanonicalWorkspaceDirectory(registered.folderPath);
  // Every file is checked before the first is written, so one bad file stops the whole save with
  // the folder unchanged.
  const saved = files.map(readFileToSave);
  // The checked files carry only path, content and size. The base is added back by position, which
  // fits because map keeps the order, and the caller gets the files without it.
  const edited = saved.map((file, index) => ({ ...file, base: files[index]!.base }));
  // The turn is taken under the resolved path, so saves that reach the same directory wait for one
  // another.
  await inTurn(folderPath, () => writeTextFiles(folderPath, edited));

  const updatedAt = new Date().toISOString();
  const folder = await changeFolder(registered, { folderPath, dirty: false, updatedAt });
  return {
    folder,
    files: saved,
    entries: saved.map(({ path, size }) => ({ path, size, preview: "text" })),
  };
}

/** Nothing on disk is touched. */
export async function removeLocalWorkspaceFolderRegistration(
  folderId: string,
): Promise<{ folderId: string }> {
  const folder = await resolveFolder(folderId);
  // The record stays and is only marked. A second removal fails, since resolveFolder no longer
  // finds the folder.
  await changeFolder(folder, { removedAt: new Date().toISOString() });
  return { folderId: folder.id };
}

/** Notes that something in the folder changed just now. */
export async function touchLocalWorkspaceFolder(
  folderId: string,
): Promise<LocalWorkspaceFolderSummary> {
  // Throws when the folder is removed or unavailable, so only one that can be reached gets a new
  // time.
  const folder = await readLocalWorkspaceFolder(folderId);
  return changeFolder(folder, { updatedAt: new Date().toISOString() });
}

/** The folder on record whose path is the given one. */
function findFolderByPath(
  folders: Iterable<LocalWorkspaceFolderSummary>,
  directory: string,
): LocalWorkspaceFolderSummary | undefined {
  const key = createWorkspacePathComparisonKey(directory);
  // Compares keys made from the paths, not the paths as written. Removed folders are searched too
  // if the caller passes them, as registering does.
  return [...folders].find((folder) => createWorkspacePathComparisonKey(folder.folderPath) === key);
}

/**
 * Checks the form of the id before the registry is read. Unknown and removed folders get the same
 * message.
 */
async function resolveFolder(folderId: string): Promise<LocalWorkspaceFolderSummary> {
  const id = assertSafeWorkflowId(folderId, "local workspace folder id");
  const folder = (await readRegistry()).folders.get(id);
  if (!folder || folder.removedAt !== undefined) {
    throw new Error(`Local workspace folder "${id}" is not registered.`);
  }
  return folder;
}

/** Looks whether the folder is there, and where its path leads now. */
async function refreshFolder(
  folder: LocalWorkspaceFolderSummary,
): Promise<LocalWorkspaceFolderSummary> {
  // The empty string stands for any failure to resolve the path, whatever its reason.
  const folderPath = await resolveCanonicalWorkspaceDirectory(folder.folderPath).catch(() => "");
  // Only the returned copy says so; the record is left alone, and the folder is available again
  // once its path resolves.
  if (folderPath === "") return { ...folder, available: false };
  // If the path now leads elsewhere, the new one is put on record, so even listing can write to
  // the registry.
  return folderPath === folder.folderPath ? folder : changeFolder(folder, { folderPath });
}

async function changeFolder(
  folder: LocalWorkspaceFolderSummary,
  change: Partial<LocalWorkspaceFolderSummary>,
): Promise<LocalWorkspaceFolderSummary> {
  await updateRegistry(({ folders }) => {
    // The later spread wins: the caller's copy, then the record as it is now, then the change. A
    // field that another call has altered since the caller read the folder is thus kept, unless
    // the change names it.
    folders.set(folder.id, { ...folder, ...folders.get(folder.id), ...change });
  });
  return { ...folder, ...change };
}

/**
 * Takes an unknown value because the declared type doesn't hold for what arrives at run time. The
 * size counts UTF-8 bytes, so "é" gives 2.
 */
function readFileToSave(file: unknown): LocalTextFile {
  if (!isRecord(file) || typeof file.path !== "string" || typeof file.content !== "string") {
    throw new Error("Local workspace folder files must contain string paths and contents.");
  }
  const { content } = file;
  return { path: normalizeIncludedPath(file.path), content, size: Buffer.byteLength(content) };
}

function normalizeIncludedPath(filePath: string): string {
  // Comes before the exclusion check, so that the rules see one form of a path: "./a.txt" is
  // judged as "a.txt".
  const relativePath = normalizeWorkflowFilePath(filePath);
  if (shouldExcludePackagePath(relativePath)) {
    throw new Error(`Workspace file path ${relativePath} is excluded.`);
  }
  return relativePath;
}

function drawColors(): LocalWorkspaceFolderSummary["appCard"] {
  const { iconColor, iconBackgroundColor } = generateProjectCardColorPair();
  // Names the two colours, so nothing else that the generator may return gets into the registry.
  return { iconColor, iconBackgroundColor };
}
