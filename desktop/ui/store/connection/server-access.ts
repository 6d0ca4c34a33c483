/** What an action notes before it waits for the server, and what it says when it can't reach it. */
import { translateDesktop } from "@orvanta/shared/i18n";
import { showError, useDesktopStore, type DesktopState } from "../record/index.ts";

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
    isCurrent: () =>
      useDesktopStore.getState().connection.dataCacheGeneration === dataCacheGeneration,
  };
}

/** For what needs an account: where there is no server or no key for it, the user is asked to sign in. */
export function noteAccountConnection(): NotedConnection | undefined {
  const server = noteConnection();
  if (server.serverUrl && server.apiKey) return server;
  askToSignIn();
  return undefined;
}

/** For a server that does not answer. */
export function showServerLost(change?: Partial<DesktopState>): void {
  showError(translateDesktop("serverConnectionFailed"), -1, { change });
}

/** 401 is how the page asks the user to sign in. */
export function askToSignIn(change?: Partial<DesktopState>): void {
  showError(translateDesktop("loginRequired"), 401, { change });
}
