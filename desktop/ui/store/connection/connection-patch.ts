import { mergeConnectionState, type ConnectionState } from "../../model/connection/index.ts";
import { abortServerRuns } from "../../model/runs/index.ts";
import { apiClient } from "../../server/index.ts";
import { createProjectListsPatch, listOpenServerProject } from "../record/list-patches.ts";
import { clearSelectedWorkflowState, useDesktopStore, type DesktopState } from "../record/index.ts";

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
 * The same user has the same projects. As long as nobody knows who the user is, as after a key has expired, only
 * the open one stays: what is written there waits for them.
 */
function forgetServerData(state: DesktopState, now: ConnectionState): Partial<DesktopState> {
  abortServerRuns();
  const { projectAction, selectedProjectSource, connection } = state;
  const isSameOwner = now.dataOwner !== undefined && now.dataOwner === connection.dataOwner;
  const isServerOpen = selectedProjectSource === "server";
  return createProjectListsPatch(state, {
    ...(!(isSameOwner && now.user) && {
      serverWorkflows: isSameOwner ? listOpenServerProject(state) : [],
      serverWorkflowsStatus: "unread",
      workflowLoadIssues: [],
    }),
    serverConversations: {},
    serverRuntimeRunMemory: {},
    // How its runs go on is no longer told; the history is read anew.
    ...(isServerOpen &&
      (isSameOwner ? { selectedRun: null, runHistory: [] } : clearSelectedWorkflowState())),
    ...(projectAction?.key.startsWith("server:") && { loading: false, projectAction: null }),
  });
}
