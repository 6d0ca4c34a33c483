/*
 * Reads the connection and the account's catalog afresh on each call, and returns handles that
 * share one manager and so one cached catalog.
 */
import { readRunSignal } from "../../../base/run-signal/index.ts";
import { resolveServerLLMConnection } from "./connection.ts";
import { ServerLLMCredentialManager } from "./manager.ts";
import type { ServerLLMCredentialHandle } from "./types.ts";

export async function getServerLLMCredentials({
  signal = readRunSignal(),
}: { signal?: AbortSignal } = {}): Promise<ServerLLMCredentialHandle[]> {
  return new ServerLLMCredentialManager(resolveServerLLMConnection()).list(signal);
}
