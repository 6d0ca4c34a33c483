import type {
  LocalProjectServerBinding,
  LocalProjectSummary,
} from "../../../host/local-projects/types.ts";
import {
  isAuthenticatedConnection,
  normalizeConnectionServerUrl,
} from "../../model/connection/index.ts";
import { useDesktopStore, type DesktopState } from "../record/index.ts";

/**
 * Where the project is on a server. One that lists it for the signed-in user is its server, also at another address
 * than the one that the project was bound to.
 */
export function readServerBinding(
  { serverBinding }: Pick<LocalProjectSummary, "serverBinding">,
  { connection, serverWorkflows }: DesktopState = useDesktopStore.getState(),
): LocalProjectServerBinding | undefined {
  const isListed =
    isAuthenticatedConnection(connection) &&
    serverWorkflows.some(({ id }) => id === serverBinding?.projectId);
  return serverBinding && isListed
    ? { ...serverBinding, serverUrl: normalizeConnectionServerUrl(connection.serverUrl) }
    : serverBinding;
}
