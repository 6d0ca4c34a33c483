/*
 * Asks the server for its health without sending a key, so no login is needed.
 */
import type { ParsedWorkspaceArgs } from "../arguments.ts";
import { fetchApi } from "./requests.ts";
import { reportResult } from "./response.ts";

export async function commandHealth({ options }: ParsedWorkspaceArgs): Promise<void> {
  reportResult(await fetchApi(options, "/health", { auth: false }));
}
