import type { LocalProjectEvents } from "../operations.ts";
import { readShownProjectFiles } from "../read-project.ts";
import { isSameProject } from "../registry/index.ts";
import type {
  LocalProjectFilesResult,
  LocalWorkspaceFolderFileResult,
  PageFiles,
} from "../types.ts";
import { readLocalWorkspaceFolderFile } from "../workspace-folders.ts";
import { createLocalWorkspaceFolderFileWatcher } from "./folder-file-watcher.ts";
import type { LocalFileWatcher } from "./folder-watcher.ts";
import { createLocalProjectWatcher } from "./project-watcher.ts";
import { describeWatchFailure, isWatchLimit } from "./watch-failure.ts";

/** What the watchers need of the application. */
export interface FileWatcherHost {
  /** Tells the page. */
  send<Event extends keyof LocalProjectEvents>(
    event: Event,
    payload: LocalProjectEvents[Event],
  ): void;
}

interface ProjectWatcher {
  started: Promise<LocalFileWatcher>;
  /** Whether the watching itself has failed, and has told nothing of the folder's return since. */
  hasFailed: boolean;
}

/** What the page looks at of the files on this disk: any number of projects, and one file of a folder. */
export class HostFileWatchers {
  readonly #host: FileWatcherHost;
  readonly #projects = new Map<string, ProjectWatcher>();
  #folderFile: { folderId: string; filePath: string; watcher: LocalFileWatcher } | undefined;
  #lastFolderOperation: Promise<unknown> = Promise.resolve();

  constructor(host: FileWatcherHost) {
    this.#host = host;
  }

  async watchLocalProjectFiles(
    projectId: string,
    pageFiles?: PageFiles,
  ): Promise<LocalProjectFilesResult> {
    const watchedId = this.#findWatchedId(projectId);
    if (this.#projects.get(watchedId)?.hasFailed) await this.unwatchLocalProjectFiles(projectId);
    // On record before it has started, so that a second request finds it.
    const watcher = this.#projects.get(watchedId) ?? this.#startProjectWatcher(projectId);
    await watcher.started.catch(async (error: unknown) => {
      // Where the folder is gone, this says it in plain words.
      const { project } = await readShownProjectFiles(projectId);
      if (project.problem) return; // A board's own package may tell what to watch.
      if (!isWatchLimit(error)) throw error;
      const failure = { projectId, changedPath: "", ...describeWatchFailure(error) };
      this.#host.send("onLocalProjectFilesChanged", failure);
    });
    return readShownProjectFiles(projectId, pageFiles);
  }

  async unwatchLocalProjectFiles(projectId: string): Promise<void> {
    const watchedId = this.#findWatchedId(projectId);
    const watcher = this.#projects.get(watchedId);
    this.#projects.delete(watchedId);
    const started = await watcher?.started.catch(() => undefined); // Whoever asked for it was told.
    await started?.close();
  }

  /** The id that the project had when its watcher was started. */
  #findWatchedId(projectId: string): string {
    const watchedIds = [...this.#projects.keys()];
    return watchedIds.find((id) => isSameProject(id, projectId)) ?? projectId;
  }

  #startProjectWatcher(projectId: string): ProjectWatcher {
    const started = createLocalProjectWatcher(projectId, (event) => {
      if (event.changedPath === "") watcher.hasFailed = !event.ok;
      this.#host.send("onLocalProjectFilesChanged", event);
    });
    const watcher: ProjectWatcher = { started, hasFailed: false };
    this.#projects.set(projectId, watcher);
    started.catch(() => {
      if (this.#projects.get(projectId) === watcher) this.#projects.delete(projectId);
    });
    return watcher;
  }

  watchLocalWorkspaceFolderFile(
    folderId: string,
    filePath: string,
  ): Promise<LocalWorkspaceFolderFileResult> {
    return this.#inFolderTurn(async () => {
      const found = await readLocalWorkspaceFolderFile(folderId, filePath);
      const { path } = found.entry;
      const current = this.#folderFile;
      if (current?.folderId === folderId && current.filePath === path) return found;

      await this.#leaveFolderFile();
      const watcher = await createLocalWorkspaceFolderFileWatcher(folderId, path, (event) => {
        this.#host.send("onLocalWorkspaceFolderFileChanged", event);
        if (!event.ok) void this.closeLocalWorkspaceFolderWatcher(folderId, path);
      }).catch((error: unknown) => {
        if (!isWatchLimit(error)) throw error;
        const failure = { folderId, changedPath: path, ...describeWatchFailure(error) };
        this.#host.send("onLocalWorkspaceFolderFileChanged", failure);
      });
      if (!watcher) return found;
      this.#folderFile = { folderId, filePath: path, watcher };
      try {
        // It may have changed before the watcher was there.
        return await readLocalWorkspaceFolderFile(folderId, path);
      } catch (error) {
        await this.#leaveFolderFile();
        throw error;
      }
    });
  }

  /** Leaves the watched file if it is the given one, or of the given folder. */
  closeLocalWorkspaceFolderWatcher(folderId: string, filePath?: string): Promise<void> {
    return this.#inFolderTurn(async () => {
      const current = this.#folderFile;
      if (current?.folderId !== folderId) return;
      if (filePath === undefined || filePath === current.filePath) await this.#leaveFolderFile();
    });
  }

  async close(): Promise<void> {
    await Promise.all([
      ...[...this.#projects.keys()].map((projectId) => this.unwatchLocalProjectFiles(projectId)),
      this.#inFolderTurn(() => this.#leaveFolderFile()),
    ]);
  }

  async #leaveFolderFile(): Promise<void> {
    const current = this.#folderFile;
    this.#folderFile = undefined;
    await current?.watcher.close();
  }

  /** Requests for the one file overlap when the user goes from file to file. */
  #inFolderTurn<Result>(operation: () => Promise<Result>): Promise<Result> {
    const result = this.#lastFolderOperation.then(operation);
    this.#lastFolderOperation = result.catch(() => {}); // The caller hears of it.
    return result;
  }
}
