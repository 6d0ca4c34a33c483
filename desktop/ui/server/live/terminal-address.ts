import { getCurrentLocale, i18n } from "@orvanta/shared/i18n";
import type { ServerConnection } from "../connection.ts";

/** Where the terminal of a server project listens. A socket can't send headers, so the address has the key. */
export function createTerminalWebSocketUrl(
  { baseUrl, token }: ServerConnection,
  workflow: string,
): string {
  if (baseUrl === "") throw new Error(i18n.t("orvantaServerUrlNotConfigured"));
  const url = new URL(`${baseUrl}/api/terminal`);
  url.protocol = url.protocol === "https:" ? "wss:" : "ws:";
  url.search = String(
    new URLSearchParams({ workflowName: workflow, token, locale: getCurrentLocale() }),
  );
  return url.href;
}
