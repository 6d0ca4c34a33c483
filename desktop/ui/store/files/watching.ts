/**
 * Which files on this disk the host watches for the page: those of one project, or one file of a folder.
 * The host takes the requests in the order in which they are sent, so the last one holds.
 */
import type {
  LocalProjectFilesResult,
  LocalWorkspaceFolderFileResult,
  LocalWorkspaceFolderFilesResult,
  PageFiles,
} from "../../../host/local-projects/types.ts";

type Watched = { projectId: string } | { folderId: string; filePath: string };

let watched: Watched | undefined;

export function watchLocalProjectFiles(
  projectId: string,
  pageFiles?: PageFiles,
): Promise<LocalProjectFilesResult> {
  watchInstead({ projectId });
  return window.orvantaDesktop.watchLocalProjectFiles(projectId, pageFiles);
}

/** Answers the file as it is now. */
export async function watchLocalWorkspaceFolderFile(
  folderId: string,
  filePath: string,
): Promise<LocalWorkspaceFolderFileResult> {
  const file = { folderId, filePath };
  watchInstead(file);
  try {
    return await window.orvantaDesktop.watchLocalWorkspaceFolderFile(folderId, filePath);
  } catch (error) {
    if (watched === file) watched = undefined;
    throw error;
  }
}

export function isWatchingFolderFile(folderId: string, filePath: string): boolean {
  return (
    watched !== undefined &&
    "folderId" in watched &&
    watched.folderId === folderId &&
    watched.filePath === filePath
  );
}

/** A folder's files are listed without their texts. */
export function readLocalWorkspaceFolderFileIndex(
  folderId: string,
): Promise<LocalWorkspaceFolderFilesResult> {
  watchInstead(undefined);
  return window.orvantaDesktop.readLocalWorkspaceFolderFiles(folderId);
}

export function stopWatching(): void {
  watchInstead(undefined);
}

function watchInstead(next: Watched | undefined): void {
  const left = watched;
  watched = next;
  leave(left, next)?.catch(() => {
    // Whatever can't be left is gone.
  });
}

function leave(left: Watched | undefined, next: Watched | undefined): Promise<void> | undefined {
  if (!left) return undefined;
  if ("projectId" in left) {
    const isSame = next && "projectId" in next && next.projectId === left.projectId;
    return isSame ? undefined : window.orvantaDesktop.unwatchLocalProjectFiles(left.projectId);
  }
  // The host itself leaves one file of a folder for another.
  if (next && "folderId" in next) return undefined;
  return window.orvantaDesktop.unwatchLocalWorkspaceFolderFile(left.folderId, left.filePath);
}
