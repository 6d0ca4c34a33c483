/**
 * Some servers that speak the Responses API leave out what its readers rely on: the ids of messages
 * and the annotation lists of texts.
 */
import {
  sendHttpRequest,
  type HttpReply,
  type HttpRequestOperation,
} from "@orvanta/shared/http-request";
import { isRecord, tryParseJson } from "@orvanta/shared/json";
import { Readable } from "node:stream";

/** Repairs whole replies. A streamed one passes untouched, and so does one that needs no repair. */
export function createOpenAIResponsesCompatibilityFetch(
  fetch: HttpRequestOperation = sendHttpRequest,
): HttpRequestOperation {
  return async (url, options) => {
    const reply = await fetch(url, options);
    if (!reply.headers.get("content-type")?.includes("application/json")) return reply;
    const text = await reply.text();
    const body = tryParseJson(text);
    const repaired = normalizeOpenAIResponsesBody(body);
    if (repaired === body) return createTextReply(reply, reply.headers, text);
    const headers = [...reply.headers].filter(([name]) => name !== "content-length");
    return createTextReply(reply, new Map(headers), JSON.stringify(repaired));
  };
}

/** A body can be read only once, so the reader after this one needs a new reply. */
function createTextReply(
  { status, statusText }: HttpReply,
  headers: HttpReply["headers"],
  text: string,
): HttpReply {
  return {
    status,
    statusText,
    headers,
    body: Readable.from([Buffer.from(text)]),
    text: async () => text,
  };
}

export function normalizeOpenAIResponsesBody(body: unknown): unknown {
  if (!isRecord(body) || !Array.isArray(body.output)) return body;
  const responseId = typeof body.id === "string" ? body.id : "response";
  const output = mapChanged(body.output, (item, position) => {
    if (!isRecord(item) || item.type !== "message") return item;
    const id = typeof item.id === "string" ? item.id : `${responseId}-message-${position}`;
    const content = Array.isArray(item.content)
      ? mapChanged(item.content, repairPart)
      : item.content;
    return id === item.id && content === item.content ? item : { ...item, id, content };
  });
  return output === body.output ? body : { ...body, output };
}

function repairPart(part: unknown): unknown {
  const needsList =
    isRecord(part) && part.type === "output_text" && !Array.isArray(part.annotations);
  return needsList ? { ...part, annotations: [] } : part;
}

/** The list itself when no element changes. */
function mapChanged(list: unknown[], change: (element: unknown, index: number) => unknown) {
  const changed = list.map(change);
  return changed.some((element, index) => element !== list[index]) ? changed : list;
}
