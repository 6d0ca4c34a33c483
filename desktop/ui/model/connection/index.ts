/** The page's connection to the Orvanta Server. */
export {
  canAttemptRemoteServerAuth,
  isAuthenticatedConnection,
  isSameDataOwner,
  isSignedInTo,
  isWorkspaceConnectionActive,
  mergeConnectionState,
  normalizeConnectionServerUrl,
  type ConnectionState,
} from "./connection.ts";
export {
  summarizeConnectionStatus,
  type ConnectionStatusInput,
  type ConnectionStatusSummary,
} from "./status-summary.ts";
