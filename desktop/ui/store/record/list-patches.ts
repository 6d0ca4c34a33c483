import type { LocalProjectSummary } from "../../../host/local-projects/types.ts";
import {
  mergeProjectSummaries,
  replaceLocalProject,
  type ServerWorkflowSummary,
} from "../../model/projects/index.ts";
import type { DesktopState } from "./state.ts";

/**
 * A change of the lists of projects and folders, or of the unsaved files, with all that follows from it in
 * the same update. `workflows` is made of two of the lists: a view must not find a project in one of them and
 * not in the other. And only the page knows that what is open has unsaved files; the host says that of none.
 */
export function createProjectListsPatch(
  state: DesktopState,
  changed: Partial<DesktopState>,
): Partial<DesktopState> {
  const next = { ...state, ...changed };
  const isDirty = next.dirtyFilePaths.length > 0;
  const openProjectId = next.selectedTarget === "dev" ? next.selectedWorkflow : undefined;
  const localProjects = markUnsaved(next.localProjects, openProjectId, isDirty);
  const { serverWorkflows, selectedWorkspaceFolderId, localWorkspaceFolders } = next;
  const isSameList =
    localProjects === state.localProjects && serverWorkflows === state.serverWorkflows;
  return {
    ...(changed.localProjects && { localProjectsHydrated: true }),
    ...changed,
    localProjects,
    localWorkspaceFolders: markUnsaved(localWorkspaceFolders, selectedWorkspaceFolderId, isDirty),
    ...(!isSameList && { workflows: mergeProjectSummaries({ localProjects, serverWorkflows }) }),
  };
}

/** The same list where there is nothing to change: this is called for every key. */
function markUnsaved<Item extends { id: string; dirty: boolean }>(
  items: Item[],
  openId: string | undefined,
  isDirty: boolean,
): Item[] {
  const index = items.findIndex(({ id, dirty }) => id === openId && dirty !== isDirty);
  return index < 0 ? items : items.with(index, { ...items[index]!, dirty: isDirty });
}

/** None unless the project is open as the server has it. */
export function listOpenServerProject(state: DesktopState): ServerWorkflowSummary[] {
  if (state.selectedProjectSource !== "server") return [];
  return state.serverWorkflows.filter(({ id }) => id === state.selectedWorkflow);
}

/** For a project that is new, or has changed. */
export function createLocalProjectPatch(
  state: DesktopState,
  project: LocalProjectSummary,
): Partial<DesktopState> {
  const localProjects = replaceLocalProject(state.localProjects, project);
  return createProjectListsPatch(state, { localProjects });
}
