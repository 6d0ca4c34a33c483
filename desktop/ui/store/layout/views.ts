/** What the middle of the workspace shows. */
import {
  createWorkflowFileSelectionPatch,
  readSelectedFileContextKey,
} from "../../model/files/index.ts";
import { clearLocalRunStorageReports, showRun } from "../history/index.ts";
import { useDesktopStore, type WorkspaceView } from "../record/index.ts";

/** The files are shown with one of them open. */
export function setWorkspaceCenterView(view: WorkspaceView): void {
  useDesktopStore.setState((state) => {
    if (view !== "files") return { workspaceCenterView: view };
    const { files, fileEntries, selectedProjectSource } = state;
    const isListed = selectedProjectSource === "local" && fileEntries.length > 0;
    const listed = isListed ? fileEntries : files;
    return {
      workspaceCenterView: view,
      ...createWorkflowFileSelectionPatch(state, readSelectedFileContextKey(state), listed),
    };
  });
}

/** Brings back the input of a new run. Those that go on do so. */
export function startNewWorkflowRun(): void {
  clearLocalRunStorageReports();
  showRun(null);
  useDesktopStore.setState({ workspaceCenterView: "run", workspaceDiagnostic: null });
}
