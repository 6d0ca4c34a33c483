import { translateDesktop, translateOrvantaError } from "@orvanta/shared/i18n";
import type { LocalWorkspaceOpenResult } from "../../../host/local-projects/types.ts";
import { requestDesktopAlert } from "../../kit/question/index.ts";
import { replaceFolder } from "../../model/files/index.ts";
import { ensureSavedBeforeAction } from "../files/index.ts";
import { showError, useDesktopStore } from "../record/index.ts";
import { createLocalProjectPatch } from "../record/list-patches.ts";
import { selectWorkflow, selectWorkspaceFolder } from "./opening.ts";
import { selectWorkspace, setActiveWorkspaceId } from "./workspaces.ts";

/** Lets the user choose a folder, and opens what it holds: a project, or just files. */
export async function importLocalFolder(): Promise<void> {
  // Whatever is open gives way to the folder.
  const action = translateDesktop("actionSwitchWorkspace");
  if (!(await ensureSavedBeforeAction(action)) || !(await selectWorkspace("local"))) return;
  useDesktopStore.setState({ loading: true });
  let opened: LocalWorkspaceOpenResult | null;
  try {
    opened = await window.orvantaDesktop.openLocalWorkspaceDirectory();
  } catch (error) {
    useDesktopStore.setState({ loading: false });
    showError(error);
    await tellUnrecognizedFolder(error);
    return;
  }
  useDesktopStore.setState({ loading: false });
  if (!opened) return;
  setActiveWorkspaceId("local");
  if (opened.kind === "project") {
    const { project } = opened.result;
    useDesktopStore.setState((state) => createLocalProjectPatch(state, project));
    await selectWorkflow(project.id, "local");
  } else {
    const { folder } = opened.result;
    useDesktopStore.setState(({ localWorkspaceFolders }) => ({
      localWorkspaceFolders: replaceFolder(localWorkspaceFolders, folder),
    }));
    await selectWorkspaceFolder(folder.id);
  }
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
