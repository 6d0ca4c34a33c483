/*
 * Follows one file through a watcher on its whole workspace folder. The first read yields the
 * entry's own path, which every event then carries. Each burst of changes leads to a fresh look at
 * the disk, so events tell the present state, not the single steps.
 */
import path from "node:path";
import { lstatIfPresent } from "@orvanta/shared/project-package/folder";
import type { LocalWorkspaceFolderFileChangedEvent } from "../types.ts";
import { readLocalWorkspaceFolderFile, touchLocalWorkspaceFolder } from "../workspace-folders.ts";
import { FolderWatcher, type LocalFileWatcher } from "./folder-watcher.ts";
import { describeWatchFailure } from "./watch-failure.ts";

/** Tells the content of one file of a workspace folder whenever it changes, and when it is gone. */
export async function createLocalWorkspaceFolderFileWatcher(
  folderId: string,
  filePath: string,
  onChange: (event: LocalWorkspaceFolderFileChangedEvent) => void,
): Promise<LocalFileWatcher> {
  const { folder, entry } = await readLocalWorkspaceFolderFile(folderId, filePath);
  const changedPath = entry.path;

  const send = (event: LocalWorkspaceFolderFileChangedEvent) => {
    if (!watcher.isClosed) onChange(event);
  };
  const sendFailure = (error: unknown) =>
    send({ folderId, changedPath, ...describeWatchFailure(error) });

  const watcher = new FolderWatcher(folder.folderPath, {
    // Only the file and the directories leading to it pass: for "docs/a.md", "docs" does,
    // "docs/b.md" doesn't. The added slashes keep "doc" from passing as well.
    ignores: (file) => !`${changedPath}/`.startsWith(`${file}/`),
    async onChanges() {
      try {
        const touched = await touchLocalWorkspaceFolder(folderId);
        if (watcher.isClosed) return;
        if (await lstatIfPresent(path.join(touched.folderPath, changedPath))) {
          const result = await readLocalWorkspaceFolderFile(folderId, changedPath);
          send({ folderId, ok: true, changedPath, deleted: false, result });
        } else {
          send({ folderId, ok: true, changedPath, deleted: true, folder: touched });
        }
      } catch (error) {
        // A rejection must not get out: the watcher chains its bursts, and none would be told
        // after it.
        sendFailure(error);
      }
    },
    onError: sendFailure,
  });
  return watcher.start();
}
