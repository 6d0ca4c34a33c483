import { isDeepStrictEqual } from "node:util";
import {
  isSafeKanbanPublicAssetPath,
  KANBAN_MANIFEST_FILE,
  type KanbanArtifactConfig,
} from "@orvanta/shared/kanban-project";
import { isTemporaryFile } from "@orvanta/shared/project-files";
import {
  shouldExcludeLocalFileBrowserDirectory,
  shouldExcludePackagePath,
} from "@orvanta/shared/project-paths";
import { readKanbanBoard } from "../kanban-data-sources.ts";
import { readLocalProjectSummary } from "../read-project.ts";
import { getCurrentProjectId, readRegistry, resolveLocalProject } from "../registry/index.ts";
import type { LocalProjectFilesChangedEvent } from "../types.ts";
import { FolderWatcher, type LocalFileWatcher } from "./folder-watcher.ts";
import { describeWatchFailure } from "./watch-failure.ts";

/** Tells the state of a project whenever its files have changed. */
export async function createLocalProjectWatcher(
  projectId: string,
  onChange: (event: LocalProjectFilesChangedEvent) => void,
): Promise<LocalFileWatcher> {
  const project = resolveLocalProject(projectId, await readRegistry());
  const { folderPath, projectType } = project;
  let board = projectType === "kanban" ? await readKanbanBoard(folderPath) : undefined;
  /** The page loads a board anew when this grows. It lives here alone and is not stored. */
  let previewRevision = project.kanbanPreviewRevision ?? 0;
  /** Whether changes could not be told, among which may be one of the board's page. */
  let hasMissedChanges = false;

  const send = (event: LocalProjectFilesChangedEvent) => {
    if (!watcher.isClosed) onChange({ ...event, projectId: getCurrentProjectId(projectId) });
  };

  const readChangedProject = async (changed: string[]) => {
    const result = { project: await readLocalProjectSummary(projectId) };
    if (result.project.projectType !== "kanban") return result;

    // Nothing tells what another folder in its place holds of the page.
    hasMissedChanges ||= changed.includes("");
    const previous = board;
    board = await readKanbanBoard(folderPath);
    if (hasMissedChanges || isBoardChanged(previous, board, changed)) previewRevision += 1;
    hasMissedChanges = false;
    if (previous?.artifactDir !== board.artifactDir) void watcher.restart();
    return {
      ...result,
      project: { ...result.project, kanbanPreviewRevision: previewRevision },
    };
  };

  const watcher = new FolderWatcher(folderPath, {
    ignores: (file) => isIgnored(file, board?.artifactDir),
    async onChanges(changed) {
      const changedPath = changed.at(-1)!;
      try {
        const result = await readChangedProject(changed);
        send({ projectId, ok: true, changedPath, result });
      } catch (error) {
        hasMissedChanges = true;
        send({ projectId, changedPath, ...describeWatchFailure(error) });
      }
    },
    onError: (error) => send({ projectId, changedPath: "", ...describeWatchFailure(error) }),
  });
  return watcher.start();
}

function isBoardChanged(
  previous: KanbanArtifactConfig | undefined,
  board: KanbanArtifactConfig,
  changed: readonly string[],
): boolean {
  return (
    !isDeepStrictEqual(previous, board) ||
    changed.some((file) => file === KANBAN_MANIFEST_FILE || isPageFile(file, board))
  );
}

/** Whether the page may show it: what is half written there is not to end for a README. */
function isPageFile(file: string, { artifactDir, entry }: KanbanArtifactConfig): boolean {
  if (file === artifactDir) return true;
  if (!isArtifact(file, artifactDir)) return false;
  const name = artifactDir === "." ? file : file.slice(artifactDir.length + 1);
  return isSafeKanbanPublicAssetPath(name, entry);
}

/**
 * Whether a file belongs to the board's page. Where the project itself does, its package is apart, and so are
 * its thousands of installed ones.
 */
function isArtifact(file: string, artifactDir: string | undefined): boolean {
  if (artifactDir === undefined || file === "") return false;
  if (artifactDir === ".") {
    return file !== "package.json" && !shouldExcludeLocalFileBrowserDirectory(file);
  }
  return file === artifactDir || file.startsWith(`${artifactDir}/`);
}

/** A board may lie where no project file does, so the way there is watched too. */
function isIgnored(file: string, artifactDir: string | undefined): boolean {
  if (isTemporaryFile(file)) return true;
  return (
    file !== ".env" &&
    shouldExcludePackagePath(file) &&
    !isArtifact(file, artifactDir) &&
    !artifactDir?.startsWith(`${file}/`)
  );
}
