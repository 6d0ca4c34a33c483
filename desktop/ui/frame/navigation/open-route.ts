import { useDesktopStore } from "../../store/index.ts";
import type { DesktopRoute } from "../routes/index.ts";

/** The place of the open folder or project, whether or not the window shows it. */
export function readOpenRoute(): DesktopRoute | undefined {
  const { selectedWorkspaceFolderId, selectedWorkflow, selectedProjectSource } =
    useDesktopStore.getState();
  if (selectedWorkspaceFolderId) return { view: "folder", folderId: selectedWorkspaceFolderId };
  if (!selectedWorkflow) return undefined;
  return { view: "workspace", source: selectedProjectSource, projectId: selectedWorkflow };
}
