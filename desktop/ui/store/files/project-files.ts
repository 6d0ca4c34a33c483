/** The files of the open project. Those of a server project can only be read. */
import type { LocalProjectFilesResult } from "../../../host/local-projects/types.ts";
import { createWorkflowFileSelectionPatch, takeDiskFiles } from "../../model/files/index.ts";
import { replaceLocalProject } from "../../model/projects/index.ts";
import { apiClient, isApiSuccess } from "../../server/index.ts";
import { NO_FILES } from "../record/files.ts";
import { createProjectListsPatch } from "../record/list-patches.ts";
import { noteOpenProject } from "../record/open-project.ts";
import { showError, useDesktopStore, type DesktopState } from "../record/index.ts";
import { watchLocalProjectFiles } from "./watching.ts";

/** Reads the open project anew, and has a local one watched from now on. */
export async function loadFiles(projectId: string, target: string): Promise<void> {
  const { selectedProjectSource, output: outputBefore } = useDesktopStore.getState();
  const isOpen = noteOpenProject(projectId);
  const show = (read: (state: DesktopState) => Partial<DesktopState>) => {
    if (!isOpen()) return;
    useDesktopStore.setState((state) => ({ loading: false, ...read(state) }));
  };
  const showFailure = (error: unknown, errCode?: number) => {
    if (!isOpen()) return;
    // What has been typed meanwhile can still be saved.
    const isSaved = useDesktopStore.getState().dirtyFilePaths.length === 0;
    const change = { loading: false, ...(isSaved && { ...NO_FILES, selectedFilePath: "" }) };
    showError(error, errCode, { change });
  };
  // An error that has come up meanwhile stays in sight.
  const showLoaded = ({ output }: DesktopState, result: Record<string, unknown>) =>
    output.type === "error" && output !== outputBefore
      ? {}
      : { output: { type: "load" as const, result } };

  useDesktopStore.setState({ loading: true });
  if (selectedProjectSource === "server") {
    const answer = await apiClient.getFiles(projectId, target);
    const { errCode, errMessage, data } = answer;
    if (!isApiSuccess(answer) || !data) return showFailure(errMessage, errCode);
    return show((state) => {
      const buffers = takeDiskFiles(NO_FILES, { files: data.files });
      return {
        ...buffers,
        ...createWorkflowFileSelectionPatch(state, projectId, buffers.files),
        ...showLoaded(state, { ...data }),
      };
    });
  }
  try {
    const result = await watchLocalProjectFiles(projectId);
    const { id, name } = result.project;
    const loaded = { workflowId: id, workflowName: name, target: "dev", resolvedTarget: "dev" };
    show((state) => ({
      ...createProjectFilesPatch(state, result),
      ...showLoaded(state, { ...loaded, files: result.files }),
    }));
  } catch (error) {
    showFailure(error);
  }
}

/** The open project as it lies on the disk now, with what the user has typed since the texts `sent`. */
export function createProjectFilesPatch(
  state: DesktopState,
  { project, ...disk }: LocalProjectFilesResult,
  sent?: Record<string, string>,
): Partial<DesktopState> {
  const buffers = takeDiskFiles(state, disk, sent);
  return createProjectListsPatch(state, {
    ...buffers,
    ...createWorkflowFileSelectionPatch(state, state.selectedWorkflow, buffers.fileEntries),
    localProjects: replaceLocalProject(state.localProjects, project),
    selectedWorkflowName: project.name,
  });
}
