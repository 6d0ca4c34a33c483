/*
 * Turns the host's answer about a chosen folder into store state: a project goes into the project
 * lists, a plain folder into the workspace folders, and a copy of a known project first needs the
 * user's decision. What is open is saved before the host is asked. A check taken before that wait
 * decides whether the result is opened as well or just listed.
 */
import { translateDesktop, translateOrvantaError } from "@orvanta/shared/i18n";
import type {
  LocalProjectSummary,
  LocalWorkspaceOpenResult,
} from "../../../host/local-projects/types.ts";
import { requestDesktopAlert, requestDesktopChoice } from "../../kit/question/index.ts";
import { replaceFolder } from "../../model/files/index.ts";
import { ensureSavedBeforeAction, stopWatching } from "../files/index.ts";
import { clearSelectedWorkflowState, showError, useDesktopStore } from "../record/index.ts";
import { createLocalProjectPatch } from "../record/list-patches.ts";
import { isLocalProjectOpen } from "../record/open-project.ts";
import { noteOpening, selectWorkflow, selectWorkspaceFolder } from "./opening.ts";
import { refreshReplacedProjects } from "./project-lists.ts";
import { selectWorkspace, setActiveWorkspaceId } from "./workspaces.ts";

/** Lets the user choose a folder, and opens what it holds: a project, or just files. */
export async function importLocalFolder(): Promise<void> {
  // Whatever is open gives way to the folder.
  const action = translateDesktop("actionSwitchWorkspace");
  if (!(await ensureSavedBeforeAction(action)) || !(await selectWorkspace("local"))) return;
  useDesktopStore.setState({ loading: true });
  // Has to be taken before the host is asked. It holds the signal of the present opening, which
  // another opening or a cancellation during the wait aborts.
  const isWanted = noteOpening();
  let opened: LocalWorkspaceOpenResult | null;
  try {
    opened = await window.orvantaDesktop.openLocalWorkspaceDirectory();
    if (opened?.kind === "copy") opened = await openCopy(opened);
  } catch (error) {
    // Loading ends first, because the alert below waits for the user.
    useDesktopStore.setState({ loading: false });
    showError(error);
    await tellUnrecognizedFolder(error);
    return;
  }
  useDesktopStore.setState({ loading: false });
  // Null also stands for a copy that the user declined. openCopy answers with a project or null,
  // so testing for a copy here only narrows the type.
  if (!opened || opened.kind === "copy") return;
  // A large folder takes its time. Whoever has gone on meanwhile finds it in the list.
  const isOpened = isWanted();
  if (isOpened) setActiveWorkspaceId("local");
  if (opened.kind === "project") {
    const { project } = opened.result;
    // Has to come before the patch, since it compares the new folder path with the one that the
    // store still holds.
    leaveProjectElsewhere(project);
    useDesktopStore.setState((state) => createLocalProjectPatch(state, project));
    await refreshReplacedProjects(project);
    if (isOpened) await selectWorkflow(project.id, "local");
  } else {
    const { folder } = opened.result;
    // The folder must be in the store before it is selected: selectWorkspaceFolder looks it up
    // there and shows a 404 error when it finds none.
    useDesktopStore.setState(({ localWorkspaceFolders }) => ({
      localWorkspaceFolders: replaceFolder(localWorkspaceFolders, folder),
    }));
    if (isOpened) await selectWorkspaceFolder(folder.id);
  }
}

/** Answers nothing when the user would rather not open it. */
async function openCopy({
  folderPath,
  original,
}: Extract<LocalWorkspaceOpenResult, { kind: "copy" }>): Promise<LocalWorkspaceOpenResult | null> {
  const answer = await requestDesktopChoice({
    title: translateDesktop("projectCopyTitle"),
    description: translateDesktop("projectCopyDescription", {
      name: original.name,
      folder: original.folderPath,
    }),
    confirmLabel: translateDesktop("projectCopyOpenAsOwn"),
    otherLabel: translateDesktop("projectCopyReplaceOriginal"),
  });
  if (!answer) return null;
  // The second button answers "other" and replaces the original; the confirming one makes the copy
  // a project of its own.
  const purpose = answer === "other" ? "replacement" : "own-project";
  const result = await window.orvantaDesktop.openLocalProjectCopy(folderPath, purpose);
  return { kind: "project", result };
}

/** What is open of the project comes from the folder that it had before. */
function leaveProjectElsewhere({ id, folderPath }: LocalProjectSummary): void {
  const before = useDesktopStore.getState().localProjects.find((project) => project.id === id);
  // An open project that the list doesn't hold counts as moved, too, because undefined differs
  // from its folder path.
  if (!isLocalProjectOpen(id) || before?.folderPath === folderPath) return;
  // Without this, selectWorkflow would find the same id and side open already and return early,
  // with the files of the former folder still on show.
  stopWatching();
  useDesktopStore.setState(clearSelectedWorkflowState());
}

async function tellUnrecognizedFolder(error: unknown): Promise<void> {
  await requestDesktopAlert({
    tone: "warning",
    title: translateDesktop("unrecognizedProjectTitle"),
    description: translateDesktop("unrecognizedProjectDescription"),
    details: [translateOrvantaError(error)],
    confirmLabel: translateDesktop("gotIt"),
  });
}
