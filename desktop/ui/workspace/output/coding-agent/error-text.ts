/*
 * Reduces an error of unknown shape to one text. A translatable descriptor goes first, then a
 * message, a message inside data, a nested error, and the name; a record with none of them is
 * printed as JSON. Undefined means that there is nothing to tell, and the caller decides what to
 * show then.
 */
import { readOrvantaI18nDescriptor, translateOrvantaI18nDescriptor } from "@orvanta/shared/i18n";
import { isRecord } from "@orvanta/shared/json";
import { formatOutputJson } from "../../../model/output/index.ts";
import { openCodeText } from "../presentation/index.ts";

/** What an error says, whatever shape the agent or a tool has given it. */
export function readErrorDetail(value: unknown): string | undefined {
  const descriptor = readOrvantaI18nDescriptor(value);
  if (descriptor) return translateOrvantaI18nDescriptor(descriptor, readErrorFallback(value));
  if (value === undefined) return undefined;
  if (!isRecord(value)) return String(value);
  const { message, data, error, name } = value;
  if (typeof message === "string") return message;
  if (isRecord(data) && typeof data["message"] === "string") return data["message"];
  // The nested error runs through the same steps, so {error: {message: "cause"}} gives "cause". It
  // is asked before the name, which says less.
  const cause = readErrorDetail(error);
  if (cause !== undefined) return cause;
  if (name === undefined) return formatOutputJson(value);
  return typeof name === "string" ? name : undefined;
}

function readErrorFallback(value: unknown): string {
  const { message, data } = isRecord(value) ? value : {};
  const text = typeof message === "string" ? message : data;
  return typeof text === "string" && text.trim() ? text : openCodeText("unknownError");
}
