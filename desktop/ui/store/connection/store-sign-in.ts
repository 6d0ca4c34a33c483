import type { WorkflowAuthSource } from "@orvanta/shared/auth-config";
import { useDesktopStore } from "../record/index.ts";

/** Hands the host the sign-in that the page works with, for runs and for the next start. */
export async function storeSignIn(source: WorkflowAuthSource = "manual"): Promise<void> {
  const { serverUrl, apiKey, expiresAt, user } = useDesktopStore.getState().connection;
  const signIn = { mode: "remote", serverUrl, apiKey, expiresAt, user, source } as const;
  await window.orvantaDesktop.setConnectionInfo(signIn);
}
