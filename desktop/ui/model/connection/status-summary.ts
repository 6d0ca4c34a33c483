import { translateDesktop } from "@orvanta/shared/i18n";
import type { ConnectionState } from "./connection.ts";

/** How it stands with the account, in words. */
export interface ConnectionStatusSummary {
  state: "missing-server" | "logged-out" | "error" | "ready";
  title: string;
  detail: string;
  badgeLabel: string;
  /** Trimmed; empty when there is none. */
  serverUrl: string;
}

export interface ConnectionStatusInput extends Pick<
  ConnectionState,
  "serverUrl" | "apiKey" | "status"
> {
  /** What the last attempt to reach the server said. */
  error?: string;
}

/** In the current language. An address and a key without an error count as ready, whoever they belong to. */
export function summarizeConnectionStatus(input: ConnectionStatusInput): ConnectionStatusSummary {
  const serverUrl = input.serverUrl.trim();
  if (!serverUrl) {
    return {
      state: "missing-server",
      title: translateDesktop("authStatusMissingServerTitle"),
      detail: translateDesktop("authStatusMissingServerDetail"),
      badgeLabel: translateDesktop("authStatusMissingServerBadge"),
      serverUrl,
    };
  }
  if (!input.apiKey.trim()) {
    return {
      state: "logged-out",
      title: translateDesktop("notSignedInAccount"),
      detail: translateDesktop("loginRequired"),
      badgeLabel: translateDesktop("notSignedIn"),
      serverUrl,
    };
  }
  if (input.status === "error") {
    return {
      state: "error",
      title: translateDesktop("authStatusErrorTitle"),
      detail: input.error?.trim() || translateDesktop("authStatusErrorDetailFallback"),
      badgeLabel: translateDesktop("authStatusErrorBadge"),
      serverUrl,
    };
  }
  return {
    state: "ready",
    title: translateDesktop("authStatusReadyTitle"),
    detail: serverUrl,
    badgeLabel: translateDesktop("authStatusReadyBadge"),
    serverUrl,
  };
}
