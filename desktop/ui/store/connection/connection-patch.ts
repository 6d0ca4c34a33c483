/** Changes of the connection. One that changes whose data the server shows drops what came from it before. */
import { mergeConnectionState, type ConnectionState } from "../../model/connection/index.ts";
import { mergeProjectSummaries } from "../../model/projects/index.ts";
import { serverRuntimeRunMemory } from "../../model/runs/index.ts";
import { clearSelectedWorkflowState, useDesktopStore, type DesktopState } from "../record/index.ts";

/** What else changes does so in the same update. */
export function setConnection(
  patch: Partial<ConnectionState>,
  change: Partial<DesktopState> = {},
): void {
  useDesktopStore.setState((state) => ({ ...createConnectionStorePatch(state, patch), ...change }));
}

export function createConnectionStorePatch(
  state: DesktopState,
  patch: Partial<ConnectionState>,
): Partial<DesktopState> {
  const connection = mergeConnectionState(state.connection, patch);
  if (connection.dataCacheGeneration === state.connection.dataCacheGeneration) {
    return { connection };
  }
  serverRuntimeRunMemory.clear();
  const { localProjects, projectAction, selectedProjectSource } = state;
  return {
    connection,
    serverWorkflows: [],
    workflows: mergeProjectSummaries({ localProjects, serverWorkflows: [] }),
    workflowLoadIssues: [],
    serverConversations: {},
    ...(selectedProjectSource === "server" && clearSelectedWorkflowState()),
    ...(projectAction?.key.startsWith("server:") && { loading: false, projectAction: null }),
  };
}

/** Noted before a wait, it tells afterwards whether an answer of the server still counts. */
export function isConnectionDataGenerationCurrent(generation: number): boolean {
  return useDesktopStore.getState().connection.dataCacheGeneration === generation;
}
