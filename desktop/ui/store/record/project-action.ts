import { createNewestCheck } from "./newest-check.ts";
import { readOpenProjectKey } from "./open-project.ts";
import type { ProjectActionState } from "./projects.ts";
import { dismissError, useDesktopStore, type DesktopState } from "./state.ts";

/** The record of an action can't tell it from others: it changes with its project's id. */
const startAction = createNewestCheck();

/**
 * Shows that something is done to a project. Call what is given back on every way out, as often as you
 * like; it leaves an action alone that has begun since.
 */
export function beginProjectAction(projectAction: ProjectActionState): () => void {
  dismissError();
  const isNewest = startAction();
  useDesktopStore.setState({ loading: true, projectAction });
  return () => {
    const { projectAction: current } = useDesktopStore.getState();
    if (!isNewest() || current?.action !== projectAction.action) return;
    useDesktopStore.setState({ loading: false, projectAction: null });
  };
}

/** What writes to the folder of a project, or gives it another id. */
const HOLDS_UP_SAVES: readonly ProjectActionState["action"][] = [
  "save",
  "pull-code",
  "bind-server",
];

/** Whether a save of what is open has to wait for the end of something else. It never waits for a list. */
export function isSaveHeldUp(state: DesktopState = useDesktopStore.getState()): boolean {
  const { projectAction } = state;
  return (
    projectAction !== null &&
    projectAction.key === readOpenProjectKey(state) &&
    HOLDS_UP_SAVES.includes(projectAction.action)
  );
}
