/** What the user has typed, and how it meets what the disk holds. */
import { compareStrings } from "@orvanta/shared/i18n/page";
import type {
  LocalFileEntry,
  LocalProjectFileSnapshot,
} from "../../../host/local-projects/types.ts";
import type { BufferedFile, FileBuffers } from "./types.ts";

export function createFileContentMap(files: readonly BufferedFile[]): Record<string, string> {
  return Object.fromEntries(files.map(({ path, content }) => [path, content]));
}

/** A file may be called as what every object has, such as "constructor". */
export function readFileContent(
  contents: Record<string, string>,
  path: string,
): string | undefined {
  return Object.hasOwn(contents, path) ? contents[path] : undefined;
}

/** A text that was never saved differs from everything. */
export function computeDirtyFilePaths(
  files: readonly BufferedFile[],
  savedFileContents: Record<string, string>,
): string[] {
  return files
    .filter(({ path, content }) => content !== readFileContent(savedFileContents, path))
    .map(({ path }) => path);
}

/**
 * What a key stroke changes; nothing where the file is not loaded or has this text already. Whoever takes back
 * all that they have typed gets what another program has written meanwhile.
 */
export function changeFileContent(
  buffers: FileBuffers,
  path: string,
  typed: string,
): Partial<FileBuffers> | undefined {
  const { files, savedFileContents, overtakenFileContents, dirtyFilePaths } = buffers;
  const index = files.findIndex((file) => file.path === path);
  const file = files[index];
  if (!file || file.content === typed) return undefined;
  const saved = readFileContent(savedFileContents, path);
  const isTakenBack = saved !== undefined && typed === readFileContent(overtakenFileContents, path);
  const content = isTakenBack ? saved : typed;
  const changed = files.with(index, { ...file, content });
  const isDirty = content !== saved;
  // Views subscribe to the list, which hardly ever changes while somebody types.
  if (isDirty === dirtyFilePaths.includes(path)) return { files: changed, dirtyFilePaths };
  return {
    files: changed,
    overtakenFileContents: removeFileContentMapKey(overtakenFileContents, path),
    dirtyFilePaths: computeDirtyFilePaths(changed, savedFileContents),
  };
}

/** What the user began with, where they have changed the file since it was read or saved. */
export function readBaseText(
  { savedFileContents, overtakenFileContents }: FileBuffers,
  path: string,
): string | undefined {
  return readFileContent(overtakenFileContents, path) ?? readFileContent(savedFileContents, path);
}

interface DiskFiles {
  /** Of the texts among the entries, those that are missing here are the same as before. */
  files: readonly BufferedFile[];
  /** Made from the files where absent. */
  entries?: LocalFileEntry[];
}

/**
 * The files as the disk holds them now, but for what the user has typed: a text that differs from the
 * one that they began with stays, also where its file is gone. After a save, `sent` names the texts that
 * went out, so that only what was typed since counts.
 */
export function takeDiskFiles(
  { files: buffered, savedFileContents, overtakenFileContents }: FileBuffers,
  disk: DiskFiles,
  sent: Record<string, string> = {},
): FileBuffers {
  const known = { ...savedFileContents, ...overtakenFileContents, ...sent };
  const typed = new Map(
    buffered
      .filter(({ path, content }) => content !== readFileContent(known, path))
      .map((file) => [file.path, file] as const),
  );
  const diskFiles = addKnownTexts(disk, savedFileContents);
  const saved = createFileContentMap(diskFiles);
  const overtaken = [...typed.values()].flatMap(({ path, content }) => {
    const base = readFileContent(known, path);
    const current = readFileContent(saved, path);
    return base === undefined || base === current || content === current ? [] : [[path, base]];
  });
  const current = diskFiles.map((file) => {
    const buffer = typed.get(file.path);
    typed.delete(file.path);
    return buffer ? { ...file, content: buffer.content } : file;
  });
  const vanished = [...typed.values()];
  const files = vanished.length > 0 ? sortByPath([...current, ...vanished]) : current;
  return {
    files,
    fileEntries: addMissingEntries(disk.entries ?? createProjectFileEntries(disk.files), vanished),
    // Another record means to the editor that something was saved.
    savedFileContents: isSameRecord(saved, savedFileContents) ? savedFileContents : saved,
    overtakenFileContents: Object.fromEntries(overtaken),
    dirtyFilePaths: computeDirtyFilePaths(files, saved),
  };
}

function isSameRecord(one: Record<string, string>, other: Record<string, string>): boolean {
  const paths = Object.keys(one);
  return (
    paths.length === Object.keys(other).length &&
    paths.every((path) => one[path] === readFileContent(other, path))
  );
}

function addKnownTexts(
  { files, entries }: DiskFiles,
  known: Record<string, string>,
): readonly BufferedFile[] {
  if (!entries) return files;
  const given = new Map(files.map((file) => [file.path, file]));
  return entries.flatMap(({ path, size, preview }) => {
    const content = preview === "text" ? readFileContent(known, path) : undefined;
    return given.get(path) ?? (content === undefined ? [] : { path, size, content });
  });
}

/**
 * Whether the disk holds just what was last saved or read of the files that are meant, as far as they were read. A
 * save comes back as such a change.
 */
export function matchesDiskFiles(
  { savedFileContents, fileEntries }: FileBuffers,
  disk: LocalProjectFileSnapshot,
  isMeant: (path: string) => boolean,
): boolean {
  const knownEntries = fileEntries.filter(({ path }) => isMeant(path));
  const entries = disk.entries.filter(({ path }) => isMeant(path));
  return (
    entries.length === knownEntries.length &&
    disk.files.every(({ path, content }) => {
      const known = readFileContent(savedFileContents, path);
      return known === undefined || known === content || !isMeant(path);
    }) &&
    entries.every(({ path, size, preview }, index) => {
      const known = knownEntries[index]!;
      const isSame = known.path === path && known.size === size;
      return isSame && [preview, "unknown"].includes(known.preview);
    })
  );
}

/** A file that is gone is still listed while it has unsaved text, or nobody would find that again. */
function addMissingEntries(
  entries: LocalFileEntry[],
  vanished: readonly BufferedFile[],
): LocalFileEntry[] {
  const missing = vanished.filter(({ path }) => !entries.some((entry) => entry.path === path));
  if (missing.length === 0) return entries;
  return sortByPath([...entries, ...createProjectFileEntries(missing)]);
}

function createProjectFileEntries(files: readonly BufferedFile[]): LocalFileEntry[] {
  return files.map(({ path, size = 0, encoding }) => ({
    path,
    size,
    preview: encoding === "base64" ? "binary" : "text",
  }));
}

export function removeFileContentMapKey(
  contents: Record<string, string>,
  path: string,
): Record<string, string> {
  if (!Object.hasOwn(contents, path)) return contents;
  const { [path]: _removed, ...others } = contents;
  return others;
}

/** For files and entries: the list with the given one in its place. */
export function upsertByPath<Item extends { path: string }>(
  items: readonly Item[],
  item: Item,
): Item[] {
  return sortByPath([...items.filter(({ path }) => path !== item.path), item]);
}

export function sortByPath<Item extends { path: string }>(items: readonly Item[]): Item[] {
  return items.toSorted((a, b) => compareStrings(a.path, b.path));
}
