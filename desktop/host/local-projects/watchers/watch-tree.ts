import { existsSync, lstatSync, readdirSync, watch, type Dirent, type FSWatcher } from "node:fs";
import path from "node:path";
import { pauseWhenDue } from "@orvanta/shared/project-files";
import { normalizeSlash } from "@orvanta/shared/project-paths";

interface TreeWatcherOptions {
  /** Paths below the folder, with "/" separators. An ignored directory is never looked into. */
  ignores(relativePath: string): boolean;
  /** Told of what is new, changed or gone, and of the folder itself by an empty path. */
  onChange(relativePath: string): void;
  onError(error: unknown): void;
}

export interface TreeWatcher {
  /** Settles when all directories are watched, or the watcher was closed. Fails without the folder. */
  started: Promise<void>;
  close(): Promise<void>;
}

/** Watches a folder with all that it holds, but nothing behind links. */
export function watchTree(folder: string, options: TreeWatcherOptions): TreeWatcher {
  if (process.platform === "linux") return new DirectoryTree(folder, options);
  const watcher = watch(folder, { recursive: true }, (_event, name) => {
    const file = normalizeSlash(name ?? "");
    // macOS tells of the folder itself under its own name.
    const isFolder = file === path.basename(folder) && !existsSync(path.join(folder, file));
    if (isFolder) options.onChange("");
    else if (!options.ignores(file)) options.onChange(file);
  }).on("error", options.onError);
  const parentWatcher = process.platform === "win32" ? watchParent(folder, options) : undefined;
  return {
    started: Promise.resolve(),
    async close() {
      watcher.close();
      parentWatcher?.close();
    },
  };
}

/** Windows tells nothing of the folder itself. */
function watchParent(folder: string, { onChange }: TreeWatcherOptions): FSWatcher | undefined {
  try {
    return watch(path.dirname(folder), (event, name) => {
      // It is gone, or another one lies in its place.
      if (event === "rename" && name === path.basename(folder)) onChange("");
    }).on("error", () => {}); // It has gone, too.
  } catch {
    return undefined; // The user may not look there.
  }
}

/**
 * Linux tells the changes of single directories. Node can follow a whole tree of them, too, but stays
 * with a directory that another one has replaced, as builds and checkouts do.
 */
class DirectoryTree implements TreeWatcher {
  readonly started: Promise<void>;
  readonly #folder: string;
  readonly #options: TreeWatcherOptions;
  readonly #directories = new Map<string, FSWatcher>();
  #isClosed = false;

  constructor(folder: string, options: TreeWatcherOptions) {
    this.#folder = folder;
    this.#options = options;
    this.started = this.#follow("", () => {});
  }

  async close(): Promise<void> {
    this.#isClosed = true;
    for (const watcher of this.#directories.values()) {
      watcher.close();
      await pauseWhenDue();
    }
  }

  /** Tells `onEntry` of all that lies in the directory already. */
  async #follow(directory: string, onEntry: (file: string) => void): Promise<void> {
    if (this.#isClosed) return;
    for (const entry of this.#watchDirectory(directory)) {
      const file = path.posix.join(directory, entry.name);
      if (this.#options.ignores(file)) continue;
      onEntry(file);
      if (!entry.isDirectory()) continue;
      await pauseWhenDue(); // There may be thousands of them.
      await this.#follow(file, onEntry);
    }
  }

  #watchDirectory(directory: string): Dirent[] {
    const absolutePath = path.join(this.#folder, directory);
    try {
      const watcher = watch(absolutePath, (event, name) => this.#onEvent(directory, event, name!));
      // A new directory may be found twice: by its event, and on the way through its parent.
      this.#directories.get(directory)?.close();
      this.#directories.set(directory, watcher.on("error", this.#options.onError));
      return readdirSync(absolutePath, { withFileTypes: true });
    } catch (error) {
      const { code } = error as NodeJS.ErrnoException;
      // Its parent tells of one that is gone, and nobody is kept from the others by one that is closed to them.
      const isLeftOut = ["ENOENT", "ENOTDIR", "EACCES", "EPERM"].includes(code!);
      if (isLeftOut && directory !== "") return [];
      throw error;
    }
  }

  #onEvent(directory: string, event: string, name: string): void {
    if (this.#isClosed) return;
    const { ignores, onChange, onError } = this.#options;
    const file = path.posix.join(directory, name);
    const status = lstatSync(path.join(this.#folder, file), { throwIfNoEntry: false });
    // What happens to the directory itself comes under its own name.
    if (name === path.basename(path.join(this.#folder, directory))) {
      if (!status) return onChange(directory);
      // One of its entries may be called the same. Of the others, their parents tell.
      if (directory === "" && event === "rename") onChange("");
    }
    if (ignores(file)) return;
    onChange(file);
    if (event !== "rename") return;
    this.#leave(file);
    if (status?.isDirectory()) this.#follow(file, onChange).catch(onError);
  }

  #leave(file: string): void {
    if (!this.#directories.has(file)) return;
    for (const [directory, watcher] of this.#directories) {
      if (directory !== file && !directory.startsWith(`${file}/`)) continue;
      watcher.close();
      this.#directories.delete(directory);
    }
  }
}
