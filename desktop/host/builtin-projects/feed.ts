/** Reads what the feed offers. It is a static host, to which nothing is told but the address asked for. */
import { createOrvantaLocalizedError } from "@orvanta/shared/i18n";
import { DESKTOP_UPDATE_FEED_HOST } from "../updates/index.ts";
import { BUILTIN_PROJECTS, type BuiltinProjectCatalogEntry } from "./catalog.ts";
import { formatError } from "./failures.ts";
import {
  selectCompatibleBuiltinProjectRelease,
  validateBuiltinProjectIndex,
} from "./release-index.ts";
import type { BuiltinProjectRelease } from "./types.ts";

const BUILTIN_PROJECT_INDEX_MAX_BYTES = 1024 ** 2;

const FEED_ADDRESS_VARIABLE = "WORKFLOW_BUILTIN_PROJECTS_URL";

export interface BuiltinProjectFeed {
  /** Without a slash at its end; empty where none is configured. */
  feedAddress: string;
  desktopVersion: string;
}

/** Beside the updates of the application, unless the user names another place. */
export function readFeedAddress(env: NodeJS.ProcessEnv): string {
  const chosen = env[FEED_ADDRESS_VARIABLE]?.trim();
  if (chosen) return chosen.replace(/\/$/, "");
  return DESKTOP_UPDATE_FEED_HOST && `https://${DESKTOP_UPDATE_FEED_HOST}/builtin-projects`;
}

/** The release that suits this application. */
export async function fetchBuiltinRelease(
  { feedAddress, desktopVersion }: BuiltinProjectFeed,
  { id, name }: BuiltinProjectCatalogEntry,
  signal?: AbortSignal,
): Promise<BuiltinProjectRelease> {
  if (!feedAddress) {
    throw createOrvantaLocalizedError(
      `This build has no feed of built-in projects. Set ${FEED_ADDRESS_VARIABLE} to the address of one.`,
      { orvantaI18n: { namespace: "desktop", key: "builtinFeedMissing" } },
    );
  }
  const indexUrl = `${feedAddress}/${id}/index.json`;
  const response = await fetchBuiltinResource(indexUrl, signal);
  if (!response.ok) {
    await response.body?.cancel();
    throw new Error(`Unable to fetch built-in project index (${response.status}).`);
  }
  const value = await readBuiltinProjectIndexResponse(response);
  const index = validateBuiltinProjectIndex(value, id, indexUrl, BUILTIN_PROJECTS);
  const release = selectCompatibleBuiltinProjectRelease(index, desktopVersion);
  if (release) return release;
  throw new Error(`No ${name} release is compatible with Desktop ${desktopVersion}.`);
}

/** Hosts of static files may redirect to others, which is followed: no key is sent here. */
export async function fetchBuiltinResource(url: string, signal?: AbortSignal): Promise<Response> {
  try {
    return await fetch(url, { cache: "no-store", signal });
  } catch (error) {
    throw new Error(`Unable to fetch built-in resource from ${url}: ${formatError(error)}`);
  }
}

export async function readBuiltinProjectIndexResponse(response: Response): Promise<unknown> {
  if (!response.body) throw new Error("Built-in project index has no response body.");
  const tooLarge = "Built-in project index exceeds the maximum allowed size.";
  const label = "Built-in project index response";
  const declared = readIdentityResponseContentLength(response, label);
  if (declared !== undefined && declared > BUILTIN_PROJECT_INDEX_MAX_BYTES) {
    await response.body.cancel().catch(() => {}); // Nobody reads it.
    throw new Error(tooLarge);
  }

  const chunks: Uint8Array[] = [];
  let size = 0;
  // Leaving the loop by a failure cancels the body.
  for await (const chunk of response.body) {
    size += chunk.length;
    if (size > BUILTIN_PROJECT_INDEX_MAX_BYTES) throw new Error(tooLarge);
    chunks.push(chunk);
  }
  if (declared !== undefined && declared !== size) {
    throw new Error("Built-in project index Content-Length does not match its response body.");
  }
  try {
    return JSON.parse(new TextDecoder().decode(Buffer.concat(chunks))) as unknown;
  } catch (error) {
    throw new Error(`Built-in project index is not valid JSON: ${formatError(error)}`);
  }
}

/** None where the length is not that of the bytes which arrive here. */
export function readIdentityResponseContentLength(
  response: Response,
  label: string,
): number | undefined {
  const encoding = response.headers.get("Content-Encoding")?.trim().toLowerCase();
  if (encoding && encoding !== "identity") return undefined;
  const text = response.headers.get("Content-Length")?.trim();
  if (!text) return undefined;
  const length = Number(text);
  if (/^\d+$/.test(text) && Number.isSafeInteger(length)) return length;
  throw new Error(`${label} has an invalid Content-Length.`);
}
