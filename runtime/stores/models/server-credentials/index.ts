import { resolveServerLLMConnection } from "./connection.ts";
import { ServerLLMCredentialManager } from "./manager.ts";
import type { ServerLLMCredentialHandle } from "./types.ts";

export async function getServerLLMCredentials(
  options: { signal?: AbortSignal } = {},
): Promise<ServerLLMCredentialHandle[]> {
  return new ServerLLMCredentialManager(resolveServerLLMConnection()).list(options.signal);
}
