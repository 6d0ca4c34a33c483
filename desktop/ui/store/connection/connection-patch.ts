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
  apiClient.configure(connection.serverUrl, connection.apiKey);
  useDesktopStore.setState({ connection, ...(!isSameData && forgetServerData(state)), ...change });
}

function forgetServerData(state: DesktopState): Partial<DesktopState> {
  abortServerRuns();
  const { projectAction, selectedProjectSource } = state;
  return createProjectListsPatch(state, {
    serverWorkflows: [],
    serverWorkflowsStatus: "unread",
    workflowLoadIssues: [],
    serverConversations: {},
    serverRuntimeRunMemory: {},
    ...(selectedProjectSource === "server" && clearSelectedWorkflowState()),
    ...(projectAction?.key.startsWith("server:") && { loading: false, projectAction: null }),
  });
}
