import { i18n, type MessageKey } from "@orvanta/shared/i18n";
import { requestDesktopConfirm, type DesktopConfirmOptions } from "../../kit/question/index.ts";
import {
  createFileContentMap,
  createLocalWorkspaceFolderSavePatch,
  type BufferedFile,
} from "../../model/files/index.ts";
import { beginProjectAction, readOpenProjectKey } from "../record/project-action.ts";
import { noteOpenProject } from "../record/open-project.ts";
import { showError, useDesktopStore } from "../record/index.ts";
import { cancelScheduledLocalStructurePreview, loadStructure } from "../structure/index.ts";
import { loadEnvConfig } from "./environment.ts";
import { createProjectFilesPatch } from "./project-files.ts";

/**
 * To be called before anything that leaves the open project or folder, or runs it. Answers whether that may
 * go on: unsaved files are saved, or the user stays with them.
 */
export async function ensureSavedBeforeAction(actionLabel: string): Promise<boolean> {
  const { dirtyFilePaths } = useDesktopStore.getState();
  if (dirtyFilePaths.length === 0) return true;
  if (!(await requestDesktopConfirm(formatUnsavedChangesConfirm(actionLabel, dirtyFilePaths)))) {
    return false;
  }
  // It reads the files only now: the disk may have changed while the question stood there.
  return saveDraft();
}

const LISTED_PATHS = 4;

function formatUnsavedChangesConfirm(
  action: string,
  dirtyFilePaths: string[],
): DesktopConfirmOptions {
  const t = (key: MessageKey<"desktop">, values?: Record<string, unknown>) =>
    i18n.t(key, { ns: "desktop", ...values });
  const count = dirtyFilePaths.length;
  const more = count - LISTED_PATHS;
  return {
    tone: "warning",
    title: t("unsavedChangesTitle"),
    description: t("unsavedChangesDescription", { count, action }),
    details: [
      ...dirtyFilePaths.slice(0, LISTED_PATHS),
      ...(more > 0 ? [t("unsavedChangesMoreFiles", { count: more })] : []),
      t("unsavedChangesDetail"),
    ],
    confirmLabel: t("saveAndContinue"),
    cancelLabel: i18n.t("cancel"),
  };
}

/** Saves the open project or folder. What is typed meanwhile stays unsaved. */
export async function saveDraft(): Promise<boolean> {
  const { selectedWorkspaceFolderId, selectedWorkflow, selectedProjectSource } =
    useDesktopStore.getState();
  // A server project has the id of the local one that it belongs to, and can only be read.
  if (selectedProjectSource === "server") return false;
  if (!selectedWorkspaceFolderId && !selectedWorkflow) return false;
  cancelScheduledLocalStructurePreview();
  const end = beginProjectAction({ key: readOpenProjectKey(), action: "save" });
  try {
    return await (selectedWorkspaceFolderId
      ? saveFolder(selectedWorkspaceFolderId)
      : saveProject(selectedWorkflow));
  } catch (error) {
    showError(error);
    return false;
  } finally {
    end();
  }
}

async function saveProject(projectId: string): Promise<boolean> {
  const isOpen = noteOpenProject();
  const { files, dirtyFilePaths } = useDesktopStore.getState();
  const result = await window.orvantaDesktop.saveLocalProjectFiles(
    projectId,
    readTexts(files),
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

async function saveFolder(folderId: string): Promise<boolean> {
  const isOpen = noteOpenProject();
  const { files, dirtyFilePaths } = useDesktopStore.getState();
  const changed = files.filter(({ path }) => dirtyFilePaths.includes(path));
  if (changed.length === 0) return true;
  const result = await window.orvantaDesktop.saveLocalWorkspaceFolderFiles(
    folderId,
    readTexts(changed),
  );
  if (!isOpen()) return false;
  useDesktopStore.setState((state) => ({
    ...createLocalWorkspaceFolderSavePatch(state, result),
    output: { type: "local-folder-save", result },
  }));
  return true;
}

function readTexts(files: readonly BufferedFile[]): { path: string; content: string }[] {
  return files.map(({ path, content }) => ({ path, content }));
}
