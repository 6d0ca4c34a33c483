/** Which files a project or workspace folder holds. */
import { isUtf8 } from "node:buffer";
import { lstatSync, readdirSync, readFileSync, type Dirent, type Stats } from "node:fs";
import path from "node:path";
import { isTemporaryFile, pauseWhenDue, removeIfAbandoned } from "@orvanta/shared/project-files";
import {
  isWorkflowRuntimeSourcePath,
  shouldExcludeLocalFileBrowserDirectory,
  shouldExcludePackagePath,
  shouldSkipRuntimeSourcePath,
} from "@orvanta/shared/project-paths";
import { TEXT_FILE_LIMIT_BYTES } from "@orvanta/shared/source-files";

/** The longest step in which a file system counts time. */
const TIME_STEP_MS = 2000;

type FileContent =
  { preview: "text"; text: string } | { preview: "binary" } | { preview: "too_large" };

/**
 * A file as one operation sees it. It is read when its content is first asked for, and never again:
 * pass the files on to whatever else needs them.
 */
export class ListedFile {
  /** Relative to the folder, with "/" between the segments. */
  readonly path: string;
  readonly absolutePath: string;
  readonly size: number;
  /** In milliseconds, as the time of the last change of anything about the file. Some disks keep only the first. */
  readonly modifiedAt: number;
  readonly changedAt: number;
  /** Whether a run of the project may load the file. */
  readonly isRuntimeSource: boolean;
  #content: FileContent | undefined;

  constructor(relativePath: string, absolutePath: string, stats: Stats, isRuntimeSource: boolean) {
    this.path = relativePath;
    this.absolutePath = absolutePath;
    this.size = stats.size;
    this.modifiedAt = stats.mtimeMs;
    this.changedAt = Math.max(stats.mtimeMs, stats.ctimeMs);
    this.isRuntimeSource = isRuntimeSource;
  }

  /** Whether it looks different when it changes again. */
  get isSettled(): boolean {
    return this.changedAt < Date.now() - TIME_STEP_MS;
  }

  /**
   * Nothing where the file has vanished since it was listed. One that the user may not read is like one that
   * can't be shown: it keeps nobody from the others.
   */
  get content(): FileContent | undefined {
    try {
      return (this.#content ??= inspectLocalProjectFile(this.absolutePath, this.size));
    } catch (error) {
      if (isMissing(error)) return undefined;
      if (isForbidden(error)) return (this.#content = { preview: "binary" });
      throw error;
    }
  }
}

/**
 * The same files after some were written, without another walk. Nothing where one of those is new: only a walk
 * tells whether it belongs to the project.
 */
export function relistWrittenFiles(
  files: readonly ListedFile[],
  writtenPaths: readonly string[],
): ListedFile[] | undefined {
  const written = new Set(writtenPaths);
  const known = files.filter((file) => written.has(file.path));
  if (known.length < written.size) return undefined;
  return files.flatMap((file) => {
    if (!written.has(file.path)) return file;
    const stats = lstatSync(file.absolutePath, { throwIfNoEntry: false });
    return stats ? new ListedFile(file.path, file.absolutePath, stats, file.isRuntimeSource) : []; // Another program was faster.
  });
}

/** Files above the limit are not read. A text keeps the byte order mark that it may begin with. */
export function inspectLocalProjectFile(file: string, size: number): FileContent {
  if (size > TEXT_FILE_LIMIT_BYTES) return { preview: "too_large" };
  const bytes = readFileSync(file); // Made into a text only where it is one: pictures are slow to misread.
  const isText = isUtf8(bytes) && !bytes.includes(0);
  return isText ? { preview: "text", text: bytes.toString() } : { preview: "binary" };
}

/**
 * Every regular file that belongs to a project. Links are neither listed nor followed, and what
 * vanishes during the walk was never there. Half-written files that killed processes have left go, unless
 * the folder is no project: there they may be another program's.
 */
export async function listProjectFiles(
  folder: string,
  { isProject = true } = {},
): Promise<ListedFile[]> {
  const files: ListedFile[] = [];

  const listDirectory = async (directory: string, holdsSources: boolean): Promise<void> => {
    await pauseWhenDue();
    const absoluteDirectory = path.join(folder, directory);
    const entries = readDirectory(absoluteDirectory, directory === "");
    // Packages that Python has installed there for this machine, whatever the folder is called.
    if (directory !== "" && entries.some(({ name }) => name === "pyvenv.cfg")) return;
    for (const entry of entries) {
      const { name } = entry; // The rules on paths hold for each segment, and those above are tested.
      const relativePath = directory === "" ? name : `${directory}/${name}`;
      if (entry.isDirectory()) {
        if (shouldExcludeLocalFileBrowserDirectory(name)) continue;
        await listDirectory(relativePath, holdsSources && !shouldSkipRuntimeSourcePath(name, true));
      } else if (entry.isFile() && isTemporaryFile(name)) {
        if (isProject) removeIfAbandoned(path.join(absoluteDirectory, name));
      } else if (entry.isFile() && !shouldExcludePackagePath(name)) {
        const absolutePath = absoluteDirectory + path.sep + name;
        const stats = lstatSync(absolutePath, { throwIfNoEntry: false });
        if (!stats) continue;
        const isSource = holdsSources && isWorkflowRuntimeSourcePath(name);
        files.push(new ListedFile(relativePath, absolutePath, stats, isSource));
      }
    }
  };
  await listDirectory("", true);
  return files;
}

function readDirectory(directory: string, isTop: boolean): Dirent[] {
  try {
    return readdirSync(directory, { withFileTypes: true });
  } catch (error) {
    if (isMissing(error) || (isForbidden(error) && !isTop)) return [];
    throw error;
  }
}

function isMissing(error: unknown): boolean {
  return (error as NodeJS.ErrnoException).code === "ENOENT";
}

function isForbidden(error: unknown): boolean {
  return ["EACCES", "EPERM"].includes((error as NodeJS.ErrnoException).code ?? "");
}
