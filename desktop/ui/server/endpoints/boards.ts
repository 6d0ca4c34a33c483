/*
 * Builds the requests for a workflow's board and its configurations, and sends none of them: each
 * function returns an Exchange. createApiClient takes the path out of it and hands the rest to
 * ServerConnection.request, so a failure comes back as an errCode and not as an exception. The
 * calls that create, change, select or delete a configuration are all typed to answer with the
 * configurations as a whole, which can replace what the caller held.
 */
import type { KanbanBridgeCall, KanbanParam } from "@orvanta/shared/kanban-project";
import type { KanbanConfigurationState } from "../../../host/store/types.ts";
import {
  limitWait,
  path,
  withJson,
  withQuery,
  type Cancellable,
  type Exchange,
} from "../exchange.ts";

export interface ServerKanbanConfigurations extends KanbanConfigurationState {
  resolvedTarget: string;
}

export interface ServerKanbanWorkspace extends ServerKanbanConfigurations {
  manifest?: { params: KanbanParam[] };
  /** Where the board's page is, for a while. It must stand on the server's own origin. */
  preview: { url: string; nonce: string; expiresAt?: string };
}

const configurationsOf = (workflow: string) =>
  path`/api/workflows/${workflow}/kanban/configurations`;
/**
 * The id needs a path tag of its own, as a tag sees only the values in its own template. Workflow
 * "w1" and id "c2" give /api/workflows/w1/kanban/configurations/c2.
 */
const configurationOf = (workflow: string, id: string) => configurationsOf(workflow) + path`/${id}`;

/** What is asked of the board itself and of its configurations ends after a while: the next waits for it. */
export const boardEndpoints = {
  getKanbanWorkspace: (
    workflow: string,
    target: string,
    options: Cancellable = {},
  ): Exchange<ServerKanbanWorkspace> => ({
    path: withQuery(path`/api/workflows/${workflow}/kanban`, { target }),
    signal: limitWait(options),
  }),
  /** What the board itself asks for. */
  invokeKanbanBridge: (
    workflow: string,
    target: string,
    call: KanbanBridgeCall,
  ): Exchange<unknown> => ({
    path: path`/api/workflows/${workflow}/kanban/bridge`,
    ...withJson("POST", { target, call }),
  }),
  /** A copy of the source configuration, where one is named. */
  createKanbanConfiguration: (
    workflow: string,
    target: string,
    sourceConfigurationId?: string,
  ): Exchange<ServerKanbanConfigurations> => ({
    path: configurationsOf(workflow),
    ...withJson("POST", { target, sourceConfigurationId }),
    signal: limitWait({}),
  }),
  // Beside the target, the payload must hold a name or values; it is sent as it stands.
  patchKanbanConfiguration: (
    workflow: string,
    configurationId: string,
    payload: { target: string } & ({ name: string } | { values: Record<string, string> }),
    options: Cancellable = {},
  ): Exchange<ServerKanbanConfigurations> => ({
    path: configurationOf(workflow, configurationId),
    ...withJson("PATCH", payload),
    signal: limitWait(options),
  }),
  // Takes no signal from the caller, so the wait ends only by its own limit or with the
  // connection.
  selectKanbanConfiguration: (
    workflow: string,
    target: string,
    configurationId: string,
  ): Exchange<ServerKanbanConfigurations> => ({
    path: path`/api/workflows/${workflow}/kanban/active-configuration`,
    ...withJson("PUT", { target, configurationId }),
    signal: limitWait({}),
  }),
  // The target goes into the query, since this request has no body.
  deleteKanbanConfiguration: (
    workflow: string,
    target: string,
    configurationId: string,
    options: Cancellable = {},
  ): Exchange<ServerKanbanConfigurations> => ({
    path: withQuery(configurationOf(workflow, configurationId), { target }),
    method: "DELETE",
    signal: limitWait(options),
  }),
};
