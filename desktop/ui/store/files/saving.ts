import { tryParseJson } from "@orvanta/shared/json";
import {
  createKanbanArtifactEntryPath,
  KANBAN_MANIFEST_FILE,
  readKanbanArtifactConfig,
  readPackageProjectType,
} from "@orvanta/shared/kanban-project";
import type { EditedTextFile } from "../../../host/local-projects/types.ts";
import {
  createFileContentMap,
  createLocalWorkspaceFolderSavePatch,
  readBaseText,
  type BufferedFile,
} from "../../model/files/index.ts";
import { isLocalProjectOpen, readOpenProjectKey } from "../record/open-project.ts";
import { beginProjectAction } from "../record/project-action.ts";
import { showErrorUntil, useDesktopStore, type DesktopState } from "../record/index.ts";
import { cancelScheduledLocalStructurePreview, loadStructure } from "../structure/index.ts";
import { loadEnvConfig } from "./environment.ts";
import { saveOrOverwrite } from "./overwriting.ts";
import { createProjectFilesPatch } from "./project-files.ts";
import { inTurn } from "./turns.ts";

/** Saves the open project or folder. What is typed meanwhile stays unsaved. */
export async function saveDraft(): Promise<boolean> {
  return (await saveOpenFiles()).isSaved;
}

/** The same for those who have to know what stood in the way. */
export async function saveOpenFiles(): Promise<{ isSaved: boolean; error?: unknown }> {
  const { selectedWorkspaceFolderId, selectedWorkflow, selectedProjectSource } =
    useDesktopStore.getState();
  // A server project has the id of the local one that it belongs to, and can only be read.
  if (selectedProjectSource === "server") return { isSaved: false };
  if (!selectedWorkspaceFolderId && !selectedWorkflow) return { isSaved: false };
  const end = beginProjectAction({ key: readOpenProjectKey(), action: "save" });
  try {
    const isSaved = await (selectedWorkspaceFolderId
      ? saveFolder(selectedWorkspaceFolderId)
      : saveOpenProject(selectedWorkflow));
    return { isSaved };
  } catch (error) {
    const { files: refused } = useDesktopStore.getState();
    showErrorUntil(
      ({ files, dirtyFilePaths }) => files !== refused && dirtyFilePaths.length === 0,
      error,
    );
    return { isSaved: false, error };
  } finally {
    end();
  }
}

/**
 * Saves what the user has changed, or one file of that. Fails with what stood in the way. False when the user
 * has left the project meanwhile.
 */
export function saveOpenProject(projectId: string, onlyPath?: string): Promise<boolean> {
  return inTurn(async (isOpen) => {
    cancelScheduledLocalStructurePreview();
    const state = useDesktopStore.getState();
    const { files, savedFileContents } = state;
    const changedPaths = onlyPath === undefined ? state.dirtyFilePaths : [onlyPath];
    const edited = readEditedFiles(state, changedPaths);
    // A project may be large: the host takes all others from its folder.
    const unchanged = listPackagePaths(files)
      .filter((path) => !changedPaths.includes(path) && savedFileContents[path] !== undefined)
      .map((path) => ({ path, content: savedFileContents[path]! }));
    const pageFiles = { entries: state.fileEntries };
    const result = await saveOrOverwrite(edited, (sent) => {
      const given = [...sent, ...unchanged];
      return window.orvantaDesktop.saveLocalProjectFiles(projectId, given, changedPaths, pageFiles);
    });
    if (!isOpen()) return false;
    useDesktopStore.setState((current) => ({
      ...createProjectFilesPatch(current, result, createFileContentMap(edited)),
      output: { type: "local-save", result },
    }));
    // Whoever saves before they go on need not wait for these.
    void loadStructure();
    void loadEnvConfig();
    return true;
  });
}

/**
 * To be called before the application itself changes a project's `package.json`: what the user has typed into it
 * would lack that change, and take it back with the next save.
 */
export async function savePackageFile(projectId: string): Promise<void> {
  const path = "package.json";
  const isDirty = useDesktopStore.getState().dirtyFilePaths.includes(path);
  if (isDirty && isLocalProjectOpen(projectId)) await saveOpenProject(projectId, path);
}

/**
 * The same again when a server was asked in between: the user may have typed on. There is no way back by then, so
 * what can't be saved stays unsaved.
 */
export async function savePackageFileAgain(projectId: string): Promise<void> {
  await savePackageFile(projectId).catch(() => {});
}

/** The files by which the host knows a project, changed or not. */
function listPackagePaths(files: readonly BufferedFile[]): string[] {
  const packageFile = files.find(({ path }) => path === "package.json");
  const packageJson = tryParseJson(packageFile?.content ?? "");
  const isBoard = readPackageProjectType(packageJson) === "kanban";
  const entry = isBoard
    ? createKanbanArtifactEntryPath(readKanbanArtifactConfig(packageJson))
    : "index.ts";
  return ["package.json", KANBAN_MANIFEST_FILE, entry];
}

function saveFolder(folderId: string): Promise<boolean> {
  return inTurn(async (isOpen) => {
    const state = useDesktopStore.getState();
    if (state.dirtyFilePaths.length === 0) return true;
    const edited = readEditedFiles(state, state.dirtyFilePaths);
    const result = await saveOrOverwrite(edited, (sent) =>
      window.orvantaDesktop.saveLocalWorkspaceFolderFiles(folderId, sent),
    );
    if (!isOpen()) return false;
    useDesktopStore.setState((current) => ({
      ...createLocalWorkspaceFolderSavePatch(current, result),
      output: { type: "local-folder-save", result },
    }));
    return true;
  });
}

function readEditedFiles(state: DesktopState, paths: readonly string[]): EditedTextFile[] {
  return state.files
    .filter(({ path }) => paths.includes(path))
    .map(({ path, content }) => ({ path, content, base: readBaseText(state, path) }));
}
