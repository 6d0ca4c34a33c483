import type { WorkflowAuthSource } from "@orvanta/shared/auth-config";
import { isAuthenticatedConnection } from "../../model/connection/index.ts";
import { showError, useDesktopStore } from "../record/index.ts";

/** The key that the host has stored, for runs and for the next start. */
let keptKey = "";

export function noteKeptKey(apiKey: string): void {
  keptKey = apiKey;
}

/** Hands the host the sign-in that the page works with. */
export async function storeSignIn(source: WorkflowAuthSource = "manual"): Promise<void> {
  const { serverUrl, apiKey, expiresAt, user } = useDesktopStore.getState().connection;
  const signIn = { mode: "remote", serverUrl, apiKey, expiresAt, user, source } as const;
  noteKeptKey((await window.orvantaDesktop.setConnectionInfo(signIn)).apiKey);
}

/**
 * Makes sure that the host has the key of the signed-in user. It lacks it when the server went away in the
 * middle of the sign-in.
 */
export async function keepSignIn(): Promise<void> {
  const { connection } = useDesktopStore.getState();
  if (!isAuthenticatedConnection(connection) || connection.apiKey.trim() === keptKey) return;
  await storeSignIn().catch(showError);
}
