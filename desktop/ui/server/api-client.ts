import { ServerConnection } from "./connection.ts";
import { ENDPOINTS, type ServerOperations } from "./endpoints/index.ts";
import type { Exchange } from "./endpoints/exchange.ts";

/** An Orvanta Server as the page reaches it: a connection with every operation of the contract. */
export type ApiClient = ServerConnection & ServerOperations;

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
  return Object.assign(connection, Object.fromEntries(operations) as ServerOperations);
}

/** The connection of the signed-in user, which most actions share. */
export const apiClient = createApiClient();
