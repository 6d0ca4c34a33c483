/** The files of the open project. Those of a server project can only be read. */
import { i18n } from "@orvanta/shared/i18n";
import { isRecord } from "@orvanta/shared/json";
import type { WorkflowSourceFile } from "@orvanta/shared/source-files";
import type {
  LocalProjectFileSnapshot,
  LocalProjectSummary,
} from "../../../host/local-projects/types.ts";
import { createWorkflowFileSelectionPatch, takeDiskFiles } from "../../model/files/index.ts";
import { replaceLocalProject } from "../../model/projects/index.ts";
import { apiClient } from "../../server/index.ts";
import { NO_FILES } from "../record/files.ts";
import { createProjectListsPatch } from "../record/list-patches.ts";
import { noteOpenProject } from "../record/open-project.ts";
import { showError, showErrorUntil, useDesktopStore, type DesktopState } from "../record/index.ts";
import { watchLocalProjectFiles } from "./watching.ts";

/** Reads the open project anew, and has a local one watched from now on. */
export async function loadFiles(projectId: string, target: string): Promise<void> {
  const before = useDesktopStore.getState();
  const { selectedProjectSource, output: outputBefore, selectedFilePath: openPath } = before;
  const isOpen = noteOpenProject(projectId);
  const show = (read: (state: DesktopState) => Partial<DesktopState>) => {
    if (!isOpen()) return;
    useDesktopStore.setState((state) => ({ loading: false, ...read(state) }));
  };
  const clear = () => {
    // What has been typed meanwhile can still be saved.
    const isSaved = useDesktopStore.getState().dirtyFilePaths.length === 0;
    return { loading: false, ...(isSaved && { ...NO_FILES, selectedFilePath: "" }) };
  };
  // An error that has come up meanwhile stays in sight.
  const showLoaded = ({ output }: DesktopState, result: Record<string, unknown>) =>
    output.type === "error" && (output !== outputBefore || output.isFinal)
      ? {}
      : { output: { type: "load" as const, result } };

  useDesktopStore.setState({ loading: true });
  if (selectedProjectSource === "server") {
    const { errCode, errMessage, data } = await apiClient.getFiles(projectId, target);
    const files = errCode === 0 ? readSourceFiles(data?.files) : undefined;
    if (!files) {
      const reason = errCode === 0 ? i18n.t("serverUnexpectedJsonResponse") : errMessage;
      if (isOpen()) showError(reason, errCode || -1, { change: clear() });
      return;
    }
    return show((state) => {
      const buffers = takeDiskFiles(NO_FILES, { files });
      return {
        ...buffers,
        ...createWorkflowFileSelectionPatch(state, projectId, buffers.files),
        ...showLoaded(state, { ...data }),
      };
    });
  }
  try {
    const result = await watchLocalProjectFiles(projectId, { entries: [], openPath });
    const { id, name } = result.project;
    const loaded = { workflowId: id, workflowName: name, target: "dev", resolvedTarget: "dev" };
    show((state) => ({
      ...createProjectFilesPatch(state, result),
      ...showLoaded(state, { ...loaded, files: result.files }),
    }));
  } catch (error) {
    if (!isOpen()) return;
    // What is wrong with a project stands on its card, and in its views, as soon as the lists know of it.
    const isListed = ({ localProjects }: DesktopState) =>
      localProjects.some(({ id, problem }) => id === projectId && problem !== undefined);
    showErrorUntil(isListed, error, clear());
  }
}

/** Those that can be shown; nothing where the server has sent no list. */
function readSourceFiles(listed: unknown): WorkflowSourceFile[] | undefined {
  if (!Array.isArray(listed)) return undefined;
  return listed.filter(
    (file): file is WorkflowSourceFile =>
      isRecord(file) && typeof file.path === "string" && typeof file.content === "string",
  );
}

/** The open project as it lies on the disk now, with what the user has typed since the texts `sent`. */
export function createProjectFilesPatch(
  state: DesktopState,
  { project, ...disk }: LocalProjectFileSnapshot & { project?: LocalProjectSummary },
  sent?: Record<string, string>,
): Partial<DesktopState> {
  const buffers = takeDiskFiles(state, disk, sent);
  return createProjectListsPatch(state, {
    ...buffers,
    ...createWorkflowFileSelectionPatch(state, state.selectedWorkflow, buffers.fileEntries),
    ...(project && {
      localProjects: replaceLocalProject(state.localProjects, project),
      selectedWorkflowName: project.name,
    }),
  });
}
