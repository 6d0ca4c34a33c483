import { setTimeout } from "node:timers/promises";
import {
  readRequestFailure,
  type HttpReply,
  type HttpRequestOperation,
} from "@orvanta/shared/http-request";
import { readErrorMessage } from "@orvanta/shared/i18n";
import { isRecord, tryParseJson } from "@orvanta/shared/json";
import { WorkflowError } from "../../../base/errors/index.ts";
import { hideKey } from "../hidden-keys.ts";
import type { JsonBody } from "./protocol.ts";

const DEFAULT_RETRIES = 2;
const FIRST_RETRY_MS = 500;
/** A vendor that asks for more patience than this is asked sooner. */
const LONGEST_RETRY_MS = 60_000;
const RETRYABLE_STATUSES = [408, 409, 429];

/** What comes along when a key is copied from a page or a message. No header takes most of it. */
const STRAY_LETTERS = /[^\x20-\x7e\xa1-\xac\xae-\xff]/u;

interface ModelCall {
  url: string;
  apiKey: string;
  headers: Record<string, string>;
  body: JsonBody;
  fetch: HttpRequestOperation;
  maxRetries?: number;
  signal?: AbortSignal;
}

/** A vendor that refused, or couldn't be reached, or broke off. */
export class ModelCallError extends Error {
  override readonly name = "ModelCallError";
  readonly url: string;
  readonly statusCode?: number;
  readonly isRetryable: boolean;
  readonly retryAfterMs?: number;

  constructor(
    message: string,
    url: string,
    details: {
      statusCode?: number;
      isRetryable?: boolean;
      retryAfterMs?: number;
      cause?: unknown;
    } = {},
  ) {
    super(message, details.cause === undefined ? undefined : { cause: details.cause });
    this.url = url.replace(/\/\/[^/@]*@/, "//");
    this.statusCode = details.statusCode;
    this.isRetryable = details.isRetryable ?? false;
    this.retryAfterMs = details.retryAfterMs;
  }
}

/** Posts the request, again where that may help, and answers the reply that accepted it. */
export async function postModelCall(call: ModelCall): Promise<HttpReply> {
  const { url, apiKey, signal, maxRetries = DEFAULT_RETRIES } = call;
  const [strayLetter] = STRAY_LETTERS.exec(apiKey) ?? [];
  if (strayLetter) throw createKeyError(strayLetter, url);
  for (let retries = 0; ; retries += 1) {
    try {
      return await post(call);
    } catch (failure) {
      const isRetryable = failure instanceof ModelCallError && failure.isRetryable;
      if (!isRetryable || retries >= maxRetries) throw failure;
      const delay = failure.retryAfterMs ?? FIRST_RETRY_MS * 2 ** retries;
      await setTimeout(Math.min(delay, LONGEST_RETRY_MS), undefined, { signal });
    }
  }
}

function createKeyError(strayLetter: string, url: string): ModelCallError {
  const code = strayLetter.codePointAt(0)!.toString(16).toUpperCase().padStart(4, "0");
  return new ModelCallError(
    `The API key holds a character that can't be seen or sent (U+${code}). Copy the key again.`,
    url,
  );
}

async function post(call: ModelCall): Promise<HttpReply> {
  const { url, apiKey, headers, body, fetch, signal } = call;
  let reply: HttpReply;
  try {
    reply = await fetch(url, { method: "POST", headers, body: JSON.stringify(body), signal });
  } catch (failure) {
    throw createConnectionError(failure, url, signal);
  }
  if (reply.status >= 200 && reply.status < 300) return reply;
  const { status: statusCode, statusText } = reply;
  // When the explanation breaks off, the status still says something.
  const text = await reply.text().catch(() => "");
  const message = readVendorMessage(tryParseJson(text) ?? readPlainText(reply, text), apiKey);
  throw new ModelCallError(message || statusText || `HTTP ${statusCode}`, url, {
    statusCode,
    isRetryable: statusCode >= 500 || RETRYABLE_STATUSES.includes(statusCode),
    retryAfterMs: readRetryAfter(reply) ?? readWaitInWords(message),
  });
}

/** What the vendor says about a failure. */
export function readVendorMessage(body: unknown, apiKey: string): string | undefined {
  const message = readReason(body);
  return message && hideKey(message, apiKey);
}

/** Where servers give their reason when it is no `error` and no `message`. */
const REASON_FIELDS = ["detail", "errors", "Message", "msg"];

/** A reason may be a text, a record that holds one, or a list of such. */
function readReason(body: unknown): string | undefined {
  if (Array.isArray(body)) {
    return body.flatMap((one) => readReason(one) ?? []).join("; ") || undefined;
  }
  const message = readErrorMessage(body);
  if (message || !isRecord(body)) return message;
  return REASON_FIELDS.map((field) => readReason(body[field])).find(Boolean);
}

/** Some servers say it without JSON. A page of HTML is no reason. */
function readPlainText({ headers }: HttpReply, text: string): string | undefined {
  const isPlain = headers.get("content-type")?.startsWith("text/plain");
  return isPlain && !text.trimStart().startsWith("<") ? text : undefined;
}

/** For a failure on the way. One of the runtime itself, such as a missing credential, says it all. */
export function createConnectionError(
  failure: unknown,
  url: string,
  signal: AbortSignal | undefined,
): Error {
  if (failure instanceof WorkflowError || failure instanceof ModelCallError) return failure;
  if (!signal?.aborted) {
    return new ModelCallError(readRequestFailure(failure), url, { isRetryable: true });
  }
  // The run knows its own abort by the reason.
  return new ModelCallError(readRequestFailure(signal.reason), url, { cause: signal.reason });
}

/** How long the vendor wants us to wait. The standard header holds seconds, or the time when to come back. */
function readRetryAfter({ headers }: HttpReply): number | undefined {
  const wait = headers.get("retry-after") || "unknown";
  const milliseconds = [
    Number(headers.get("retry-after-ms") || Number.NaN),
    Number(wait) * 1000,
    Math.max(0, Date.parse(wait) - Date.now()),
  ];
  return milliseconds.find(Number.isFinite);
}

const UNITS: Record<string, number> = { ms: 1, milli: 1, s: 1000, m: 60_000, h: 3_600_000 };
const TIME = String.raw`(\d+(?:\.\d+)?) ?(ms|milli|[hms])[a-z]*`;
const WAIT = new RegExp(String.raw`\b(?:retry|try again) (?:in|after) (?:${TIME} ?)+`, "i");

/** Some say it in their refusal alone: "Please retry in 38.6s.", "try again in 1m2.5s" or "after 20 seconds". */
function readWaitInWords(message = ""): number | undefined {
  const times = WAIT.exec(message)?.[0].matchAll(new RegExp(TIME, "gi"));
  return times?.reduce(
    (sum, [, count, unit]) => sum + Number(count) * UNITS[unit!.toLowerCase()]!,
    0,
  );
}
