/** Requests to the Orvanta Server. None has a time limit: a run may take as long as it takes. */
import { createReadStream } from "node:fs";
import { stat } from "node:fs/promises";
import path from "node:path";
import { readRequestFailure, sendHttpRequest } from "@orvanta/shared/http-request";
import { getCurrentLocale, i18n } from "@orvanta/shared/i18n";
import { isRecord, tryParseJson } from "@orvanta/shared/json";
import type { ServerConnection } from "../arguments.ts";
import type { ExecutionTargets } from "../execution-targets.ts";
import type { ApiResponse } from "./response.ts";

interface ApiRequest {
  /** Default "GET". */
  method?: string;
  /** Goes out as JSON, without the fields that are undefined. */
  body?: unknown;
  /** False for what anybody may ask. */
  auth?: boolean;
}

/** Answers the envelope as the server sent it, whatever the HTTP status was. */
export function fetchApi<Data>(
  connection: ServerConnection,
  address: string,
  { method, body, auth = true }: ApiRequest = {},
): Promise<ApiResponse<Data>> {
  return exchange(connection.server, address, {
    method,
    headers: {
      ...(auth && createAuthHeader(connection)),
      ...(body !== undefined && { "content-type": "application/json" }),
      ...createLocaleHeader(),
    },
    body: JSON.stringify(body),
  });
}

/** Streams the file, so that its size is no matter. */
export async function sendArchive<Data>(
  connection: ServerConnection,
  address: string,
  archivePath: string,
  targets?: ExecutionTargets,
  headers: Record<string, string> = {},
): Promise<ApiResponse<Data>> {
  const fileName = path.basename(archivePath);
  const query = new URLSearchParams({ fileName });
  if (targets) {
    query.set("serverRuntime", String(targets.server));
    for (const platform of targets.desktop) query.append("desktopPlatform", platform);
  }
  const { size } = await stat(archivePath);
  return exchange(connection.server, `${address}?${query}`, {
    method: "POST",
    headers: {
      ...createAuthHeader(connection),
      "content-type": "application/octet-stream",
      "content-length": String(size),
      // A header has no room for other letters.
      "x-workflow-package-name": /^[\x20-\x7e]*$/.test(fileName) ? fileName : encodeURI(fileName),
      ...headers,
    },
    body: () => createReadStream(archivePath),
  });
}

export function createLocaleHeader(): Record<string, string> {
  return { "x-workflow-locale": getCurrentLocale() };
}

function createAuthHeader({ token }: ServerConnection): Record<string, string> {
  return { authorization: `Bearer ${token}` };
}

async function exchange<Data>(
  server: string,
  address: string,
  options: Parameters<typeof sendHttpRequest>[1],
): Promise<ApiResponse<Data>> {
  const url = createUrl(server, address);
  let status: number;
  let answer: unknown;
  try {
    const reply = await sendHttpRequest(url, options);
    status = reply.status;
    answer = tryParseJson(await reply.text());
  } catch (failure) {
    throw new Error(readRequestFailure(failure), { cause: failure });
  }
  // What else stands in the answer is left out here: some servers repeat the request, key included.
  if (!isRecord(answer)) throw new Error(i18n.t("orvantaServerInvalidResponse", { status }));
  return answer as unknown as ApiResponse<Data>;
}

function createUrl(server: string, address: string): string {
  const url = trimTrailingSlash(server) + address;
  const protocol = URL.parse(url)?.protocol;
  if (protocol === undefined) throw new Error(i18n.t("orvantaServerUrlInvalid"));
  if (!["http:", "https:"].includes(protocol)) {
    throw new Error(i18n.t("orvantaServerUrlProtocolInvalid"));
  }
  return url;
}

function trimTrailingSlash(text: string): string {
  return text.replace(/\/+$/, "");
}
