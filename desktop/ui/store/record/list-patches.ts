/**
 * Changes of the lists of projects and folders. `workflows` is made of two of them and always changes in
 * the same update, or a view would find a project in one list and not in the other.
 */
import type { LocalProjectSummary } from "../../../host/local-projects/types.ts";
import { mergeProjectSummaries, replaceLocalProject } from "../../model/projects/index.ts";
import type { DesktopState } from "./index.ts";

export function createProjectListsPatch(
  state: Lists,
  changed: Partial<Lists>,
): Partial<DesktopState> {
  return {
    ...changed,
    ...(changed.localProjects && { localProjectsHydrated: true }),
    workflows: mergeProjectSummaries({ ...state, ...changed }),
  };
}

type Lists = Pick<DesktopState, "localProjects" | "serverWorkflows">;

/** For a project that is new, or has changed. */
export function createLocalProjectPatch(
  state: Lists,
  project: LocalProjectSummary,
): Partial<DesktopState> {
  const localProjects = replaceLocalProject(state.localProjects, project);
  return createProjectListsPatch(state, { localProjects });
}

/** Marks the open project or folder as having unsaved changes, or none. Nothing where that is known. */
export function createDirtyPatch(state: DesktopState, isDirty: boolean): Partial<DesktopState> {
  const { selectedWorkspaceFolderId, selectedWorkflow, selectedTarget } = state;
  const mark = <Item extends { id: string; dirty: boolean }>(items: Item[], id: string) =>
    items.some((item) => item.id === id && item.dirty !== isDirty)
      ? items.map((item) => (item.id === id ? { ...item, dirty: isDirty } : item))
      : undefined;
  if (selectedWorkspaceFolderId) {
    const localWorkspaceFolders = mark(state.localWorkspaceFolders, selectedWorkspaceFolderId);
    return localWorkspaceFolders ? { localWorkspaceFolders } : {};
  }
  if (selectedTarget !== "dev") return {};
  const localProjects = mark(state.localProjects, selectedWorkflow);
  return localProjects ? createProjectListsPatch(state, { localProjects }) : {};
}
