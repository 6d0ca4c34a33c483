/** What becomes of unsaved files when the user goes on to something else. */
import { i18n, readOrvantaI18nDescriptor, translateDesktop } from "@orvanta/shared/i18n";
import { requestDesktopConfirm } from "../../kit/question/index.ts";
import { createProjectListsPatch } from "../record/list-patches.ts";
import { useDesktopStore } from "../record/index.ts";
import { saveOpenFiles } from "./saving.ts";

/**
 * To be called before anything that leaves the open project or folder, or runs it. Answers whether that may
 * go on: unsaved files are saved, or the user stays with them.
 */
export async function ensureSavedBeforeAction(actionLabel: string): Promise<boolean> {
  const { dirtyFilePaths } = useDesktopStore.getState();
  const count = dirtyFilePaths.length;
  if (count === 0) return true;
  const isConfirmed = await requestDesktopConfirm({
    tone: "warning",
    title: translateDesktop("unsavedChangesTitle"),
    description: translateDesktop("unsavedChangesDescription", { count, action: actionLabel }),
    details: [...listFiles(dirtyFilePaths), translateDesktop("unsavedChangesDetail")],
    confirmLabel: translateDesktop("saveAndContinue"),
    cancelLabel: i18n.t("cancel"),
  });
  if (!isConfirmed) return false;
  // It reads the files only now: the disk may have changed while the question stood there.
  const { isSaved, error } = await saveOpenFiles();
  return isSaved || giveUpWithoutFolder(error);
}

/**
 * Where the folder itself is missing, no save can succeed, and the user could neither open another project nor
 * close the window. So they may go on without their edits. Whatever else has failed can be mended first.
 */
async function giveUpWithoutFolder(error: unknown): Promise<boolean> {
  const reason = readOrvantaI18nDescriptor(error);
  if (reason?.key !== "localFolderMissing") return false;
  const isConfirmed = await requestDesktopConfirm({
    tone: "danger",
    title: i18n.t("discardUnsavedChangesTitle"),
    description: translateDesktop("unsavedChangesWithoutFolder", reason.values),
    details: listFiles(useDesktopStore.getState().dirtyFilePaths),
    confirmLabel: i18n.t("discardChanges"),
    cancelLabel: translateDesktop("keepEditing"),
  });
  if (isConfirmed) discardEdits();
  return isConfirmed;
}

function discardEdits(): void {
  useDesktopStore.setState((state) => {
    const { savedFileContents, dirtyFilePaths } = state;
    // What was never read or saved is nowhere now.
    const isKept = ({ path }: { path: string }) =>
      Object.hasOwn(savedFileContents, path) || !dirtyFilePaths.includes(path);
    return createProjectListsPatch(state, {
      files: state.files
        .filter(isKept)
        .map((file) => ({ ...file, content: savedFileContents[file.path] ?? file.content })),
      fileEntries: state.fileEntries.filter(isKept),
      dirtyFilePaths: [],
    });
  });
}

const LISTED_PATHS = 4;

function listFiles(paths: readonly string[]): string[] {
  const more = paths.length - LISTED_PATHS;
  return [
    ...paths.slice(0, LISTED_PATHS),
    ...(more > 0 ? [translateDesktop("unsavedChangesMoreFiles", { count: more })] : []),
  ];
}
