import { mergeConnectionState, type ConnectionState } from "../../model/connection/index.ts";
import { abortServerRuns } from "../../model/runs/index.ts";
import { apiClient } from "../../server/index.ts";
import { createProjectListsPatch } from "../record/list-patches.ts";
import { clearSelectedWorkflowState, useDesktopStore, type DesktopState } from "../record/index.ts";

/**
 * The one way in which the connection changes; the shared client always has the same address and key. A
 * change of whose data the server shows drops what came from it before. What else is given changes in the
 * same update.
 */
export function setConnection(
  patch: Partial<ConnectionState>,
  change: Partial<DesktopState> = {},
): void {
  const state = useDesktopStore.getState();
  const connection = mergeConnectionState(state.connection, patch);
  const isSameData = connection.dataCacheGeneration === state.connection.dataCacheGeneration;
  const { dataOwner } = connection;
  const isSameOwner = dataOwner !== undefined && dataOwner === state.connection.dataOwner;
  apiClient.configure(connection.serverUrl, connection.apiKey);
  useDesktopStore.setState({
    connection,
    ...(!isSameData && forgetServerData(state, isSameOwner)),
    ...change,
  });
}

/** The same user has the same projects: what is written in one of them is not lost with a key. */
function forgetServerData(state: DesktopState, keepsProjects: boolean): Partial<DesktopState> {
  abortServerRuns();
  const { projectAction, selectedProjectSource } = state;
  const isServerOpen = selectedProjectSource === "server";
  return createProjectListsPatch(state, {
    ...(!keepsProjects && {
      serverWorkflows: [],
      serverWorkflowsStatus: "unread",
      workflowLoadIssues: [],
    }),
    serverConversations: {},
    serverRuntimeRunMemory: {},
    // How its runs go on is no longer told; the history is read anew.
    ...(isServerOpen &&
      (keepsProjects ? { selectedRun: null, runHistory: [] } : clearSelectedWorkflowState())),
    ...(projectAction?.key.startsWith("server:") && { loading: false, projectAction: null }),
  });
}
