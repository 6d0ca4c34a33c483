import type { ProjectActionState } from "./projects.ts";
import { dismissError, useDesktopStore } from "./state.ts";

/**
 * Shows that something is done to a project. Call what is given back on every way out, as often as you
 * like; it leaves an action alone that has begun since.
 */
export function beginProjectAction(projectAction: ProjectActionState): () => void {
  dismissError();
  useDesktopStore.setState({ loading: true, projectAction });
  return () => {
    if (useDesktopStore.getState().projectAction !== projectAction) return;
    useDesktopStore.setState({ loading: false, projectAction: null });
  };
}
