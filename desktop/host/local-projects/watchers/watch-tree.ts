import { lstatSync, readdirSync, watch, type Dirent, type FSWatcher } from "node:fs";
import path from "node:path";
import { normalizeSlash } from "@orvanta/shared/project-paths";

export interface TreeWatcherOptions {
  /** Paths below the folder, with "/" separators. An ignored directory is never looked into. */
  ignores(relativePath: string): boolean;
  /** Told of what is new, changed or gone, and of the folder itself by an empty path. */
  onChange(relativePath: string): void;
  onError(error: unknown): void;
}

/** Watches a folder with all that it holds, but nothing behind links. */
export function watchTree(folder: string, options: TreeWatcherOptions): { close(): void } {
  if (process.platform === "linux") return new DirectoryTree(folder, options);
  const ignore = (file: string) => options.ignores(normalizeSlash(file));
  return watch(folder, { recursive: true, ignore }, (_event, file) =>
    options.onChange(normalizeSlash(file ?? "")),
  ).on("error", options.onError);
}

/**
 * Linux tells the changes of single directories. Node can follow a whole tree of them, too, but stays
 * with a directory that another one has replaced, as builds and checkouts do.
 */
class DirectoryTree {
  readonly #folder: string;
  readonly #options: TreeWatcherOptions;
  readonly #directories = new Map<string, FSWatcher>();

  constructor(folder: string, options: TreeWatcherOptions) {
    this.#folder = folder;
    this.#options = options;
    try {
      this.#follow("", () => {});
    } catch (error) {
      this.close();
      throw error;
    }
  }

  close(): void {
    for (const watcher of this.#directories.values()) watcher.close();
    this.#directories.clear();
  }

  /** Tells `onEntry` of all that lies in the directory already. */
  #follow(directory: string, onEntry: (file: string) => void): void {
    const absolutePath = path.join(this.#folder, directory);
    let entries: Dirent[];
    try {
      const watcher = watch(absolutePath, (event, name) => this.#onEvent(directory, event, name!));
      this.#directories.set(directory, watcher.on("error", this.#options.onError));
      entries = readdirSync(absolutePath, { withFileTypes: true });
    } catch (error) {
      const isGone = ["ENOENT", "ENOTDIR"].includes((error as NodeJS.ErrnoException).code!);
      if (isGone && directory !== "") return; // Its parent tells of it.
      throw error;
    }
    for (const entry of entries) {
      const file = path.posix.join(directory, entry.name);
      if (this.#options.ignores(file)) continue;
      onEntry(file);
      if (entry.isDirectory()) this.#follow(file, onEntry);
    }
  }

  #onEvent(directory: string, event: string, name: string): void {
    const { ignores, onChange, onError } = this.#options;
    const file = path.posix.join(directory, name);
    const status = lstatSync(path.join(this.#folder, file), { throwIfNoEntry: false });
    // What happens to the directory itself comes under its own name.
    if (!status && name === path.basename(path.join(this.#folder, directory))) {
      return onChange(directory);
    }
    if (ignores(file)) return;
    onChange(file);
    if (event !== "rename") return;
    this.#leave(file);
    if (!status?.isDirectory()) return;
    try {
      this.#follow(file, onChange);
    } catch (error) {
      onError(error);
    }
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
