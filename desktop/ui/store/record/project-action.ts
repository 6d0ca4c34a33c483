import { useDesktopStore, type ProjectActionState } from "./index.ts";

/**
 * Shows that something is done to a project. Call what is given back on every way out, as often as you
 * like; it leaves an action alone that has begun since.
 */
export function beginProjectAction(projectAction: ProjectActionState): () => void {
  useDesktopStore.setState({ loading: true, projectAction });
  return () => {
    if (useDesktopStore.getState().projectAction !== projectAction) return;
    useDesktopStore.setState({ loading: false, projectAction: null });
  };
}

/** How the open project or folder is called in a project action. */
export function readOpenProjectKey(state = useDesktopStore.getState()): string {
  const { selectedWorkspaceFolderId, selectedWorkflow, selectedProjectSource } = state;
  return selectedWorkspaceFolderId
    ? `folder:${selectedWorkspaceFolderId}`
    : `${selectedProjectSource}:${selectedWorkflow}`;
}
