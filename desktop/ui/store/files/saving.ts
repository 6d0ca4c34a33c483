import { tryParseJson } from "@orvanta/shared/json";
import {
  createKanbanArtifactEntryPath,
  KANBAN_MANIFEST_FILE,
  readKanbanArtifactConfig,
  readPackageProjectType,
} from "@orvanta/shared/kanban-project";
import {
  createFileContentMap,
  createLocalWorkspaceFolderSavePatch,
  type BufferedFile,
} from "../../model/files/index.ts";
import { noteOpenProject, readOpenProjectKey } from "../record/open-project.ts";
import { beginProjectAction } from "../record/project-action.ts";
import { showError, useDesktopStore } from "../record/index.ts";
import { cancelScheduledLocalStructurePreview, loadStructure } from "../structure/index.ts";
import { loadEnvConfig } from "./environment.ts";
import { createProjectFilesPatch } from "./project-files.ts";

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
    showError(error);
    return { isSaved: false, error };
  } finally {
    end();
  }
}

/** Fails with what stood in the way. False when the user has left the project meanwhile. */
export async function saveOpenProject(projectId: string): Promise<boolean> {
  cancelScheduledLocalStructurePreview();
  const isOpen = noteOpenProject();
  const { files, dirtyFilePaths } = useDesktopStore.getState();
  // A project may be large: the host takes all others from its folder.
  const paths = new Set([...dirtyFilePaths, ...listPackagePaths(files)]);
  const result = await window.orvantaDesktop.saveLocalProjectFiles(
    projectId,
    readTexts(files, paths),
    dirtyFilePaths,
  );
  if (!isOpen()) return false;
  const sent = createFileContentMap(files.filter(({ path }) => dirtyFilePaths.includes(path)));
  useDesktopStore.setState((state) => ({
    ...createProjectFilesPatch(state, result, sent),
    output: { type: "local-save", result },
  }));
  // Whoever saves before they go on need not wait for these.
  void loadStructure();
  void loadEnvConfig();
  return true;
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

async function saveFolder(folderId: string): Promise<boolean> {
  const isOpen = noteOpenProject();
  const { files, dirtyFilePaths } = useDesktopStore.getState();
  if (dirtyFilePaths.length === 0) return true;
  const result = await window.orvantaDesktop.saveLocalWorkspaceFolderFiles(
    folderId,
    readTexts(files, new Set(dirtyFilePaths)),
  );
  if (!isOpen()) return false;
  useDesktopStore.setState((state) => ({
    ...createLocalWorkspaceFolderSavePatch(state, result),
    output: { type: "local-folder-save", result },
  }));
  return true;
}

function readTexts(files: readonly BufferedFile[], paths: ReadonlySet<string>) {
  return files
    .filter(({ path }) => paths.has(path))
    .map(({ path, content }) => ({ path, content }));
}
