/** How a project of this machine gets one on the server, under whose id it goes on with all that it has. */
import type {
  LocalProjectServerBinding,
  LocalProjectSummary,
} from "../../../host/local-projects/types.ts";
import {
  isAuthenticatedConnection,
  normalizeConnectionServerUrl,
} from "../../model/connection/index.ts";
import type { ServerWorkflowSummary } from "../../model/projects/index.ts";
import { apiClient, isApiSuccess, type ApiResponse } from "../../server/index.ts";
import { savePackageFile, savePackageFileAgain } from "../files/index.ts";
import { useDesktopStore } from "../record/index.ts";
import { createProjectListsPatch } from "../record/list-patches.ts";
import { beginProjectAction } from "../record/project-action.ts";
import { beginServerWait, waitFor } from "../record/server-wait.ts";
import { createRefusal, createSuccess, showCaughtError, showFailure } from "./answers.ts";
import { keepColleaguesChanges, noteClone } from "./descriptions.ts";
import { moveProject } from "./move-project.ts";
import { refreshServerProjects } from "./project-lists.ts";
import { requestServerProject } from "./request-project.ts";

/** `signal` is that of the action which this is a part of. */
export async function createServerApplication(
  projectId: string,
  signal = beginServerWait(),
): Promise<ApiResponse<LocalProjectSummary>> {
  const { connection } = useDesktopStore.getState();
  if (!isAuthenticatedConnection(connection)) return createRefusal(401, "loginRequiredForCloudApp");
  try {
    await savePackageFile(projectId);
  } catch (error) {
    return showCaughtError(error);
  }
  const { localProjects } = useDesktopStore.getState();
  const project = localProjects.find(({ id }) => id === projectId);
  if (!project) return createRefusal(404, "localProjectMissingReload");
  if (project.serverBinding) return createSuccess(project);
  const serverUrl = normalizeConnectionServerUrl(connection.serverUrl);
  const pending = project.pendingServerBinding;
  if (pending && normalizeConnectionServerUrl(pending.serverUrl) !== serverUrl) {
    const values = { serverUrl: pending.serverUrl };
    return showFailure(createRefusal(409, "projectWaitingForBinding", values));
  }

  const end = beginProjectAction({ key: `local:${projectId}`, action: "bind-server" });
  try {
    // A colleague may have put it there since the list was read, or somebody in a terminal.
    if (project.packageId) await waitFor(refreshServerProjects({ keepsKnown: true }), signal);
    const uploaded = findServerProject(project.packageId);
    let binding = pending ?? (uploaded && { projectId: uploaded.id, serverUrl });
    let visibility = "private";
    if (!binding) {
      const { packageId, name, projectType, appCard: projectCard } = project;
      const workflowId = packageId ?? chooseServerId(projectId);
      const wanted = { workflowId, name, projectType, projectCard, visibility };
      const created = await requestServerProject(wanted, { signal });
      if (!isApiSuccess(created) || !created.data) return showFailure(created);
      binding = { projectId: created.data.workflowId, serverUrl };
      visibility = created.data.visibility;
    }
    return await bindProject(project, binding, { visibility, signal });
  } catch (error) {
    await reloadLocalProjects();
    return showCaughtError(error);
  } finally {
    end();
  }
}

/** The ids under which the server was asked for projects that had none, by the one that they have here. */
const chosenIds = new Map<string, string>();

/** Stays the same: the server may have made the project though nobody has waited for its answer. */
function chooseServerId(projectId: string): string {
  const id = chosenIds.get(projectId) ?? crypto.randomUUID();
  chosenIds.set(projectId, id);
  return id;
}

async function bindProject(
  project: LocalProjectSummary,
  binding: LocalProjectServerBinding,
  { visibility, signal }: { visibility: string; signal: AbortSignal },
): Promise<ApiResponse<LocalProjectSummary>> {
  await savePackageFileAgain(project.id);
  const bound = await window.orvantaDesktop.bindLocalProjectToServer(project.id, binding);
  // The host knows the project by its new id alone from now on, whatever the server still says.
  const listed = findServerProject(bound.id);
  await moveProject(project.id, bound, listed ?? createServerSummary(bound, visibility));
  if (project.packageId) noteClone(bound);
  const description = keepColleaguesChanges(bound.id, bound, listed ?? bound);
  const described = await apiClient.updateWorkflowProjectInfo(bound.id, description, { signal });
  if (!isApiSuccess(described) || !described.data) {
    return showFailure(signal.aborted ? described : { ...described, errCode: -1 });
  }
  const { data } = described;
  useDesktopStore.setState((state) => ({
    ...createProjectListsPatch(state, {
      serverWorkflows: state.serverWorkflows.map((server) =>
        server.id === bound.id ? { ...server, ...data } : server,
      ),
    }),
    output: { type: "json", data: { workflowId: bound.id, workflowName: data.name } },
  }));
  return createSuccess(bound);
}

function findServerProject(projectId: string | null): ServerWorkflowSummary | undefined {
  return useDesktopStore.getState().serverWorkflows.find(({ id }) => id === projectId);
}

/** As the server will list it: nothing has been published yet. */
export function createServerSummary(
  { id, name, projectType, appCard, projectInfo }: LocalProjectSummary,
  visibility: string,
): ServerWorkflowSummary {
  return {
    id,
    name,
    projectType,
    projectCard: appCard,
    projectInfo,
    visibility,
    hasDraft: false,
    latest: null,
    versions: [],
    onlineVersions: [],
    nextVersion: "0.0.1",
  };
}

/** A binding that has stopped half-way shows as the host has it. */
async function reloadLocalProjects(): Promise<void> {
  try {
    const localProjects = await window.orvantaDesktop.listLocalProjects();
    useDesktopStore.setState((state) => createProjectListsPatch(state, { localProjects }));
  } catch {
    // The failure that led here is the one to be shown.
  }
}

/** What has come of the server's side of a new project. */
export type RemoteProjectOutcome =
  | { status: "not-requested" }
  | { status: "created"; workflowId: string }
  | { status: "failed"; errMessage: string };

export interface NewProjectOutcome {
  project: LocalProjectSummary;
  remote: RemoteProjectOutcome;
}

/** Gives a project that was just made its side on the server, where the user is signed in there. */
export async function addServerSide(
  project: LocalProjectSummary,
  signal: AbortSignal,
): Promise<NewProjectOutcome> {
  if (!isAuthenticatedConnection(useDesktopStore.getState().connection)) {
    return { project, remote: { status: "not-requested" } };
  }
  const answer = await createServerApplication(project.id, signal);
  const { errMessage, data } = answer;
  // A refusal may say more in its data.
  if (isApiSuccess(answer) && data) {
    return { project: data, remote: { status: "created", workflowId: data.packageId ?? data.id } };
  }
  // It may have its new id by now, whatever has failed since.
  const { localProjects } = useDesktopStore.getState();
  const current = localProjects.find(({ folderPath }) => folderPath === project.folderPath);
  return { project: current ?? project, remote: { status: "failed", errMessage } };
}
