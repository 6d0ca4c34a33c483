import { storeText } from "@orvanta/shared/browser-storage";
import {
  isSameDataOwner,
  mergeConnectionState,
  type ConnectionState,
} from "../../model/connection/index.ts";
import { abortServerRuns } from "../../model/runs/index.ts";
import { apiClient } from "../../server/index.ts";
import { createProjectListsPatch, listOpenServerProject } from "../record/list-patches.ts";
import { clearSelectedWorkflowState, useDesktopStore, type DesktopState } from "../record/index.ts";
import { pickLocalDrafts, pickLocalScopes } from "../record/local-drafts.ts";
import { NO_PROJECT } from "../record/projects.ts";
import { TOOL_PERMISSION_POLICIES_STORAGE_KEY } from "../record/runs.ts";
import { leaveServerWait } from "../record/server-wait.ts";

/**
 * The one way in which the connection changes; the shared client always has the same address and key. A
 * change of whose data the server shows drops what came from it before. `show` is for an error that is told in
 * the same update.
 */
export function setConnection(
  patch: Partial<ConnectionState>,
  show: (change: Partial<DesktopState>) => void = useDesktopStore.setState,
): void {
  const state = useDesktopStore.getState();
  const connection = mergeConnectionState(state.connection, patch);
  const isSameData = connection.dataCacheGeneration === state.connection.dataCacheGeneration;
  apiClient.configure(connection.serverUrl, connection.apiKey);
  show({ connection, ...(!isSameData && forgetServerData(state, connection)) });
}

/**
 * The same user has the same data, whichever key they come with. As long as nobody knows who the user is, as after
 * a key has expired, only the open project stays in sight: what is done there waits for them.
 */
function forgetServerData(state: DesktopState, now: ConnectionState): Partial<DesktopState> {
  const isSameOwner = isSameDataOwner(state.connection, now);
  if (isSameOwner && now.user) return {};
  return createProjectListsPatch(state, {
    serverWorkflows: isSameOwner ? listOpenServerProject(state) : [],
    serverWorkflowsStatus: "unread",
    workflowLoadIssues: [],
    ...(!isSameOwner && endServerWork(state)),
  });
}

/** What one user has begun is neither shown to the next nor sent with their key. */
function endServerWork(state: DesktopState): Partial<DesktopState> {
  abortServerRuns();
  leaveServerWait();
  const { projectAction, selectedProjectSource } = state;
  const { versions, latestVersion, nextVersion } = NO_PROJECT;
  return {
    serverConversations: {},
    serverRuntimeRunMemory: {},
    ...pickLocalDrafts(state),
    // At the start there was nobody, and what is stored may be the user's own.
    ...(state.connection.dataOwner && forgetServerPolicies(state)),
    ...(selectedProjectSource === "server"
      ? clearSelectedWorkflowState()
      : // Those that the server has of a project of this machine.
        { versions, latestVersion, nextVersion }),
    ...(projectAction?.key.startsWith("server:") && { loading: false, projectAction: null }),
  };
}

/** What a tool may do without asking was allowed to the runs of one user. */
function forgetServerPolicies(state: DesktopState): Partial<DesktopState> {
  const toolPermissionPolicies = pickLocalScopes(state.toolPermissionPolicies);
  storeText(TOOL_PERMISSION_POLICIES_STORAGE_KEY, JSON.stringify(toolPermissionPolicies));
  return { toolPermissionPolicies };
}
