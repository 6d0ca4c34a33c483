/** The client of the Orvanta Server. */
export { apiClient, createApiClient, type ApiClient } from "./api-client.ts";
export {
  createWorkflowRunError,
  formatApiResponseError,
  readWorkflowRunError,
  WorkflowRunError,
} from "./api-errors.ts";
export {
  createFailedResponse,
  formatHttpError,
  isApiResponse,
  isApiSuccess,
  parseApiResponseBody,
  readApiData,
  type ApiResponse,
} from "./api-response.ts";
export { ServerConnection } from "./connection.ts";
export {
  validateApiConnection,
  validateApiConnectionWithClient,
  validateServerReachability,
  type ConnectionCheck,
} from "./connection-check.ts";
export { ANSWER_MS } from "./exchange.ts";
export type * from "./endpoints/index.ts";
export type { KanbanRevisionCallbacks, RunStreamCallbacks } from "./live/index.ts";
export { getVersionEntries, getVersionOptions } from "./versions.ts";
