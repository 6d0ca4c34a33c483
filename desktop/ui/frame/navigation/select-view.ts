/*
 * Changes the view in a fixed order: the editor's text goes to the store, drafts are asked about,
 * and only then does the store move.
 */
import { translateDesktop } from "@orvanta/shared/i18n";
import {
  openTerminal,
  setWorkspaceCenterView,
  setWorkspacePanelHidden,
  useDesktopStore,
  type WorkspaceView,
} from "../../store/index.ts";
import { confirmDiscardDrafts, flushEditorToStore } from "./drafts.ts";

/** Takes the workspace to one of its views. False when the user stays where they are. */
export async function selectWorkspaceView(view: WorkspaceView): Promise<boolean> {
  flushEditorToStore();
  const { workspaceCenterView } = useDesktopStore.getState();
  // Choosing the view already in sight asks nothing, since no draft is left behind.
  if (workspaceCenterView !== view) {
    const action = translateDesktop("actionSwitchWorkspace");
    if (!(await confirmDiscardDrafts(action))) return false;
  }
  if (view === "terminal") {
    openTerminal();
    return true;
  }
  if (view === "files") setWorkspacePanelHidden("fileList", false);
  setWorkspaceCenterView(view);
  return true;
}
