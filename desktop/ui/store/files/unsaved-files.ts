/** What becomes of unsaved files when the user goes on to something else. */
import { i18n, translateDesktop, translateOrvantaError } from "@orvanta/shared/i18n";
import { requestDesktopConfirm } from "../../kit/question/index.ts";
import { readFileContent } from "../../model/files/index.ts";
import { createProjectListsPatch } from "../record/list-patches.ts";
import { useDesktopStore } from "../record/index.ts";
import { saveOpenFiles } from "./saving.ts";

/**
 * To be called before anything that leaves the open project or folder, or runs it. Answers whether that may
 * go on: unsaved files are saved, or the user stays with them. What can't be saved keeps nobody from leaving:
 * they may go on without it, unless the action needs it.
 */
export async function ensureSavedBeforeAction(
  actionLabel: string,
  { needsFiles = false } = {},
): Promise<boolean> {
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
  return isSaved || (error !== undefined && !needsFiles && giveUpEdits(error));
}

/** What runs is what is saved. */
export function ensureSavedBeforeRun(): Promise<boolean> {
  return ensureSavedBeforeAction(translateDesktop("actionRunProject"), { needsFiles: true });
}

async function giveUpEdits(error: unknown): Promise<boolean> {
  const isConfirmed = await requestDesktopConfirm({
    tone: "danger",
    title: i18n.t("discardUnsavedChangesTitle"),
    description: translateDesktop("unsavedChangesNotSaved"),
    details: [
      ...listFiles(useDesktopStore.getState().dirtyFilePaths),
      translateOrvantaError(error),
    ],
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
      files: state.files.filter(isKept).map((file) => ({
        ...file,
        content: readFileContent(savedFileContents, file.path) ?? file.content,
      })),
      fileEntries: state.fileEntries.filter(isKept),
      overtakenFileContents: {},
      dirtyFilePaths: [],
    });
  });
}

const LISTED_PATHS = 4;

/** For a question that has room for a few. */
export function listFiles(paths: readonly string[]): string[] {
  const more = paths.length - LISTED_PATHS;
  return [
    ...paths.slice(0, LISTED_PATHS),
    ...(more > 0 ? [translateDesktop("unsavedChangesMoreFiles", { count: more })] : []),
  ];
}
