/** How an action reaches the server, and what it says when it can't. */
import { i18n } from "@orvanta/shared/i18n";
import { apiClient } from "../../server/index.ts";
import { createErrorOutput } from "../record/output.ts";
import { useDesktopStore, type DesktopOutput } from "../record/index.ts";
import { isConnectionDataGenerationCurrent } from "./connection-patch.ts";

/** The connection as it was before a wait. */
export interface NotedConnection {
  serverUrl: string;
  apiKey: string;
  /** False as soon as the server shows other data: answers to earlier requests no longer count. */
  isCurrent(): boolean;
}

export function noteConnection(): NotedConnection {
  const { serverUrl, apiKey, dataCacheGeneration } = useDesktopStore.getState().connection;
  return {
    serverUrl: serverUrl.trim(),
    apiKey: apiKey.trim(),
    isCurrent: () => isConnectionDataGenerationCurrent(dataCacheGeneration),
  };
}

/** Points the shared client at the user's server; asks them to sign in where there is none or no key. */
export function openServer(): NotedConnection | undefined {
  const noted = noteConnection();
  if (!noted.serverUrl || !noted.apiKey) {
    useDesktopStore.setState({ output: createLoginRequiredOutput() });
    return undefined;
  }
  apiClient.configure(noted.serverUrl, noted.apiKey);
  return noted;
}

/** 401 is how the page asks the user to sign in. */
export function createLoginRequiredOutput(): DesktopOutput {
  return createErrorOutput(i18n.t("loginRequired", { ns: "desktop" }), 401);
}
