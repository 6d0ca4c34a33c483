/** Streamed output as text: what is no output item of its own is shown as Markdown. */
import { isRecord } from "../../json/index.ts";

export function formatRuntimeOutputText(value: unknown): string {
  if (value === undefined || value === null) return "";
  if (isRecord(value) && Object.hasOwn(value, "content")) {
    return formatRuntimeOutputText(value.content);
  }
  return typeof value === "object" ? JSON.stringify(value, null, 2) : String(value);
}

/** `separate` begins a new line, for the output of another node. */
export function appendRuntimeOutputText(
  current: string,
  content: string,
  separate: boolean,
): string {
  if (content === "") return current;
  // Only a text that must be separated is looked into: that would copy a long stream every time.
  const needsBreak = separate && current.trim() !== "" && !current.endsWith("\n");
  return current + (needsBreak ? "\n" : "") + content;
}
