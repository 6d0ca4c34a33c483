import type { RequestOptions } from "./connection.ts";

/** What an operation sends. `Answer` is what the `data` of its success holds. */
export interface Exchange<Answer> extends RequestOptions {
  path: string;
  /** Never set: it carries the type alone. */
  answer?: Answer;
}

export interface Cancellable {
  signal?: AbortSignal;
}

/** So long the page waits for the answers without which it doesn't know who the user is and what they have. */
export const ANSWER_MS = 30_000;

/** Ends a wait that the caller may give up earlier. */
export function limitWait({ signal }: Cancellable, milliseconds = ANSWER_MS): AbortSignal {
  const limit = AbortSignal.timeout(milliseconds);
  return signal ? AbortSignal.any([signal, limit]) : limit;
}

/** An address in which every value is escaped: `` path`/api/workflows/${id}/files` ``. */
export function path(texts: TemplateStringsArray, ...values: string[]): string {
  return String.raw({ raw: texts }, ...values.map(encodeURIComponent));
}

/** The address with those of the values that are given and not empty; a list has its key several times. */
export function withQuery(
  address: string,
  values: Record<string, string | number | boolean | string[] | undefined>,
): string {
  const entries = Object.entries(values).flatMap(([key, value]) =>
    (Array.isArray(value) ? value : [value]).map((one) => [key, String(one ?? "")]),
  );
  const query = new URLSearchParams(entries.filter(([, value]) => value !== ""));
  return query.size > 0 ? `${address}${address.includes("?") ? "&" : "?"}${query}` : address;
}

/** The fields of a request that sends a record. */
export function withJson(method: string, body: unknown): { method: string; body: string } {
  return { method, body: JSON.stringify(body) };
}

/** The name of a file as a header, which has no room for other letters than those of English. */
export function createFileNameHeader({ name }: File): string {
  return /^[\x20-\x7e]*$/.test(name) ? name : encodeURI(name);
}
