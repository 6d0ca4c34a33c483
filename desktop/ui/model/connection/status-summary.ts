import { i18n, type MessageKey } from "@orvanta/shared/i18n";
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
  const t = (key: MessageKey<"desktop">) => i18n.t(key, { ns: "desktop" });
  if (!serverUrl) {
    return {
      state: "missing-server",
      title: t("authStatusMissingServerTitle"),
      detail: t("authStatusMissingServerDetail"),
      badgeLabel: t("authStatusMissingServerBadge"),
      serverUrl,
    };
  }
  if (!input.apiKey.trim()) {
    return {
      state: "logged-out",
      title: t("notSignedInAccount"),
      detail: t("loginRequired"),
      badgeLabel: t("notSignedIn"),
      serverUrl,
    };
  }
  if (input.status === "error") {
    return {
      state: "error",
      title: t("authStatusErrorTitle"),
      detail: input.error?.trim() || t("authStatusErrorDetailFallback"),
      badgeLabel: t("authStatusErrorBadge"),
      serverUrl,
    };
  }
  return {
    state: "ready",
    title: t("authStatusReadyTitle"),
    detail: serverUrl,
    badgeLabel: t("authStatusReadyBadge"),
    serverUrl,
  };
}
