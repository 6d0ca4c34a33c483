/** A parameter with several values keeps them in one text of its form, as a JSON list. */
import { tryParseJson } from "@orvanta/shared/json";

/** A text that is no JSON list is one value, without the blanks around it. Items that no field can show are left out. */
export function readMultiParamValues(text: string): string[] {
  const trimmed = text.trim();
  if (trimmed === "") return [];
  const list = tryParseJson(trimmed);
  if (!Array.isArray(list)) return [trimmed];
  return list.filter((item) => ["string", "number", "boolean"].includes(typeof item)).map(String);
}

export function writeMultiParamValues(values: string[]): string {
  return values.length === 0 ? "" : JSON.stringify(values);
}

export function normalizeMultiParamValue(text: string): string {
  return writeMultiParamValues(readMultiParamValues(text));
}
