import { translateDesktop } from "@orvanta/shared/i18n";
import { requestDesktopAlert } from "../../kit/question/index.ts";
import { apiClient, isApiSuccess, type ApiResponse } from "../../server/index.ts";
import {
  createProjectFilesPatch,
  type DownloadedVersion,
  downloadWorkflowFilesWithCli,
  listFiles,
  loadEnvConfig,
  watchLocalProjectFiles,
} from "../files/index.ts";
import { loadRunHistory } from "../history/index.ts";
import { createLocalProjectPatch } from "../record/list-patches.ts";
import { beginProjectAction } from "../record/project-action.ts";
import { beginServerWait, waitFor } from "../record/server-wait.ts";
import { isLocalProjectOpen } from "../record/open-project.ts";
import { showError, useDesktopStore } from "../record/index.ts";
import { loadStructure } from "../structure/index.ts";
import { loadVersions, noteLocalVersion } from "../versions/index.ts";
import { connectWorkspaceForAction } from "./workspaces.ts";

/**
 * Puts a version from the server in the place of all that the open project consists of. Its `.env` stays, and
 * so does what its rules keep from the server. Answers whether that was done; whoever calls has asked the user.
 */
export async function pullServerVersionToLocal(version: {
  projectId: string;
  target: string;
}): Promise<boolean> {
  const projectId = version.projectId.trim();
  const target = version.target.trim() || "latest";
  if (!projectId) return false;
  const { localProjects } = useDesktopStore.getState();
  if (localProjects.find(({ id }) => id === projectId)?.capabilities.editSource === false) {
    showError(translateDesktop("builtinProjectCannotPull"), 403);
    return false;
  }

  const signal = beginServerWait();
  const end = beginProjectAction({ key: `local:${projectId}`, action: "pull-code" });
  try {
    if (!(await waitFor(connectWorkspaceForAction("server"), signal))) return false;
    useDesktopStore.setState({ output: { type: "empty" } });
    const answer = await waitFor(downloadVersion(projectId, target, signal), signal);
    // Nothing here is replaced any more.
    if (!answer || signal.aborted) return false;
    const { errCode, errMessage, data } = answer;
    if (!isApiSuccess(answer) || !data) {
      showError(errMessage, errCode);
      return false;
    }
    const files = data.files.map(({ path, content, encoding }) => ({ path, content, encoding }));
    const replaced = await window.orvantaDesktop.replaceLocalProjectFiles(projectId, files);
    noteLocalVersion(projectId, target);
    const isOpen = () => isLocalProjectOpen(projectId);
    // The watcher may have missed something while the files were exchanged.
    const result = isOpen()
      ? await watchLocalProjectFiles(projectId).catch(() => replaced)
      : replaced;
    const { id: workflowId, name: workflowName } = result.project;
    const loaded = { workflowId, workflowName, target: "dev", resolvedTarget: target };
    useDesktopStore.setState((state) => ({
      ...(isOpen()
        ? createProjectFilesPatch(state, result)
        : createLocalProjectPatch(state, result.project)),
      output: { type: "load", result: { ...loaded, files: result.files, build: data.build } },
    }));
    if (isOpen()) {
      void loadVersions(projectId);
      void loadRunHistory();
      void loadStructure();
      void loadEnvConfig();
    }
    if (replaced.keptFiles.length > 0) void tellKeptFiles(replaced.keptFiles);
    return true;
  } catch (error) {
    showError(error);
    return false;
  } finally {
    end();
  }
}

/** Nobody would look for the reason in rules, when a colleague's newer file is missing. */
async function tellKeptFiles(files: string[]): Promise<void> {
  await requestDesktopAlert({
    tone: "warning",
    title: translateDesktop("pullKeptFilesTitle"),
    description: translateDesktop("pullKeptFilesDescription"),
    details: listFiles(files),
    confirmLabel: translateDesktop("gotIt"),
  });
}

/** The tool brings boards alone, and checks their versions together with those of the projects they read. */
async function downloadVersion(
  projectId: string,
  target: string,
  signal: AbortSignal,
): Promise<ApiResponse<DownloadedVersion>> {
  const { localProjects } = useDesktopStore.getState();
  const isBoard = localProjects.find(({ id }) => id === projectId)?.projectType === "kanban";
  return isBoard
    ? downloadWorkflowFilesWithCli(projectId, target)
    : apiClient.getFiles(projectId, target, { includeBinary: true, signal });
}
