import { isRecord, tryParseJson } from "@orvanta/shared/json";

const QUOTE = '"'.charCodeAt(0);
const BACKSLASH = "\\".charCodeAt(0);
const OPENING_BRACE = "{".charCodeAt(0);
const CLOSING_BRACE = "}".charCodeAt(0);

export interface FinalJson {
  value: Record<string, unknown>;
  startIndex: number;
}

/** The JSON object that an output ends with, whatever was printed before it. */
export function findFinalJson(output: string): FinalJson | null {
  const text = output.trimEnd();
  const startIndex = findObjectStart(text);
  if (startIndex === undefined) return null;
  const value = tryParseJson(text.slice(startIndex));
  return isRecord(value) ? { value, startIndex } : null;
}

/**
 * Goes backwards to the brace that matches the last one. No other brace can begin an object that reaches
 * the end of the text, so a long output is parsed once and not from every brace in it.
 */
function findObjectStart(text: string): number | undefined {
  let depth = 0;
  for (let index = text.length - 1; index >= 0; index -= 1) {
    const character = text.charCodeAt(index);
    if (character === QUOTE) index = findOpeningQuote(text, index);
    else if (character === CLOSING_BRACE) depth += 1;
    else if (character === OPENING_BRACE) depth -= 1;
    if (depth === 0) return character === OPENING_BRACE ? index : undefined;
  }
  return undefined;
}

/** -1 when there is none. */
function findOpeningQuote(text: string, closingQuote: number): number {
  let index = closingQuote;
  do {
    if (index === 0) return -1;
    index = text.lastIndexOf('"', index - 1);
  } while (index > 0 && isEscaped(text, index));
  return index;
}

function isEscaped(text: string, index: number): boolean {
  let backslashes = 0;
  while (text.charCodeAt(index - 1 - backslashes) === BACKSLASH) backslashes += 1;
  return backslashes % 2 === 1;
}
