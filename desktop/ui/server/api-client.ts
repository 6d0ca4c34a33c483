import { readFilledString } from "@orvanta/shared/json";
import { ServerConnection } from "./connection.ts";
import { ENDPOINTS, type ServerOperations } from "./endpoints/index.ts";
import type { Exchange } from "./exchange.ts";
import { createLiveOperations, type LiveOperations } from "./live/index.ts";

/** An Orvanta Server as the page reaches it: a connection with every operation of the contract. */
export interface ApiClient extends ServerConnection, ServerOperations, LiveOperations {
  /** The server's id of the client's key; null where it doesn't tell. */
  getApiKeyIdFromSession(): Promise<string | null>;
}

/** For callers with an address or a key of their own. */
export function createApiClient(baseUrl = "", token = ""): ApiClient {
  const connection = new ServerConnection();
  connection.configure(baseUrl, token);
  const operations = Object.entries(ENDPOINTS).map(([name, describe]) => [
    name,
    (...args: unknown[]) => {
      const { path, ...options } = (describe as (...args: unknown[]) => Exchange<unknown>)(...args);
      return connection.request(path, options);
    },
  ]);
  const client = Object.assign(connection, Object.fromEntries(operations) as ServerOperations);
  return Object.assign(client, createLiveOperations(connection), {
    async getApiKeyIdFromSession() {
      const { errCode, data } = await client.getMe();
      return (errCode === 0 && readFilledString(data?.principal?.apiKeyId)) || null;
    },
  });
}

/** The connection of the signed-in user, which most actions share. */
export const apiClient = createApiClient();
