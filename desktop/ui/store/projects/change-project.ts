/*
 * Takes projects off the list and changes their descriptions, keeping host, server and store in
 * step. Each of the two operations announces itself as a project action, asks the host or server
 * first and changes the store only once they have agreed. Failures inside the try come back as an
 * answer with an error code instead of being thrown, and the action is ended on every path out of
 * it.
 */
import { translateDesktop } from "@orvanta/shared/i18n";
import type {
  LocalProjectInfoUpdate,
  LocalProjectSummary,
} from "../../../host/local-projects/types.ts";
import { isSignedInTo } from "../../model/connection/index.ts";
import { forgetSelectedWorkflowFilePath } from "../../model/files/index.ts";
import {
  removeLocalProject,
  replaceLocalProject,
  type ProjectSource,
} from "../../model/projects/index.ts";
import { apiClient, isApiSuccess, type ApiResponse } from "../../server/index.ts";
import {
  ensureSavedBeforeAction,
  savePackageFile,
  savePackageFileAgain,
  stopWatching,
} from "../files/index.ts";
import { isLocalProjectOpen } from "../record/open-project.ts";
import { clearSelectedWorkflowState, useDesktopStore } from "../record/index.ts";
import { createProjectListsPatch } from "../record/list-patches.ts";
import { beginProjectAction } from "../record/project-action.ts";
import { beginServerWait, waitFor } from "../record/server-wait.ts";
import { createRefusal, createSuccess, showCaughtError, showFailure } from "./answers.ts";
import { keepColleaguesChanges, type ProjectDescription } from "./descriptions.ts";
import { refreshServerProjects } from "./project-lists.ts";
import { readServerBinding } from "./server-binding.ts";

/** Takes a project off the list. Its folder stays on the disk, and what is typed there but not saved is asked about. */
export async function deleteProject({
  sourceKind,
  projectId,
}: {
  sourceKind: ProjectSource;
  projectId: string;
}): Promise<ApiResponse<{ projectId: string }>> {
  const action = translateDesktop("actionSwitchWorkspace");
  // Asked before the action begins, so a user who backs out leaves nothing to undo. Code 499
  // stands for a cancelled action and is returned here without an error being shown.
  if (isLocalProjectOpen(projectId) && !(await ensureSavedBeforeAction(action))) {
    return { errCode: 499, errMessage: "" };
  }
  const end = beginProjectAction({ key: `${sourceKind}:${projectId}`, action: "delete" });
  try {
    // If the host refuses, the catch is reached before the store changes, and the project stays
    // listed and open.
    await window.orvantaDesktop.removeLocalProjectRegistration(projectId);
    // Checked afresh, since another project may have been opened during the wait. It has to come
    // before the update below, which clears the selection this check relies on.
    if (isLocalProjectOpen(projectId)) stopWatching();
    useDesktopStore.setState((state) => ({
      ...createProjectListsPatch(state, {
        localProjects: removeLocalProject(state.localProjects, projectId),
      }),
      selectedFilePathsByWorkflow: forgetSelectedWorkflowFilePath(
        state.selectedFilePathsByWorkflow,
        projectId,
      ),
      ...(isLocalProjectOpen(projectId) && clearSelectedWorkflowState()),
      output: { type: "json", data: { workflowId: projectId } },
    }));
    return createSuccess({ projectId });
  } catch (error) {
    return showCaughtError(error);
  } finally {
    end();
  }
}

/** Changes what a project says of itself, first on the server where it belongs to one. */
export async function updateProjectInfo({
  sourceKind,
  projectId,
  name,
  projectInfo,
  appCard,
}: LocalProjectInfoUpdate & {
  sourceKind: ProjectSource;
  projectId: string;
}): Promise<ApiResponse<LocalProjectSummary>> {
  // One signal covers both the refresh of the server's list and the update sent afterwards, so a
  // cancelled wait applies to either.
  const signal = beginServerWait();
  const end = beginProjectAction({ key: `${sourceKind}:${projectId}`, action: "edit-info" });
  try {
    // A name of blanks only trims to an empty text and is refused with 400 before anything is
    // saved or sent.
    const displayName = name.trim();
    if (!displayName) {
      return showFailure(createRefusal(400, "displayNameRequired"));
    }
    // Saved before the lists are read, so that the lookup below sees the project as it is after
    // the save.
    await savePackageFile(projectId);
    const { localProjects, connection } = useDesktopStore.getState();
    const known = localProjects.find(({ id }) => id === projectId);
    // Without a binding, or when the project is not in the local list, the server part is skipped
    // and the host alone gets the new description.
    const binding = known && readServerBinding(known);
    let described: ProjectDescription = { name: displayName, projectInfo };
    if (binding) {
      const { serverUrl } = binding;
      // Being signed in elsewhere is not enough: it must be the server that the project is bound
      // to.
      if (!isSignedInTo(connection, serverUrl)) {
        const values = { serverUrl };
        return showFailure(createRefusal(401, "projectInfoBoundServerLoginRequired", values));
      }
      const { projectId: serverId } = binding;
      // The list is refreshed first so that the typed description is compared with a recent state
      // of the server's project. If the project is not listed there, the description goes out as
      // typed.
      await waitFor(refreshServerProjects({ keepsKnown: true }), signal);
      const { serverWorkflows } = useDesktopStore.getState();
      const listed = serverWorkflows.find(({ id }) => id === serverId);
      if (listed) described = keepColleaguesChanges(projectId, described, listed);
      const answer = await apiClient.updateWorkflowProjectInfo(serverId, described, { signal });
      // Leaving here keeps the host's copy as it was. A success without data counts as a failure
      // too, because the next line needs the description.
      if (!isApiSuccess(answer) || !answer.data) return showFailure(answer);
      // From here on the server's wording counts, not the typed one, so the host and both lists
      // receive the same description.
      described = answer.data;
      await savePackageFileAgain(projectId);
    }
    const project = await window.orvantaDesktop.updateLocalProjectInfo(projectId, {
      ...described,
      appCard,
    });
    useDesktopStore.setState((state) => {
      // With no binding the id compared is undefined, so the server's entries pass through
      // unchanged. A card replaces the listed one only when it was given.
      const serverWorkflows = state.serverWorkflows.map((server) =>
        server.id === binding?.projectId
          ? { ...server, ...described, ...(appCard && { projectCard: appCard }) }
          : server,
      );
      const localProjects = replaceLocalProject(state.localProjects, project);
      return {
        ...createProjectListsPatch(state, { localProjects, serverWorkflows }),
        ...(state.selectedWorkflow === projectId && { selectedWorkflowName: project.name }),
        output: { type: "json", data: { workflowId: project.id, workflowName: project.name } },
      };
    });
    return createSuccess(project);
  } catch (error) {
    return showCaughtError(error);
  } finally {
    end();
  }
}
