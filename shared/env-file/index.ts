/** The `.env` files of projects: how the environment dialog reads and writes them, and what a run gets. */
import { readFileSync } from "node:fs";
import { parseEnv } from "node:util";
import { tryParseJson } from "@orvanta/shared/json";

const ENV_KEY_PATTERN = /^[A-Za-z_][A-Za-z0-9_]*$/;

/** A line, or the lines over which a quoted value goes. */
const ENTRY_PATTERN =
  /(?![^\S\n]*#)([^=\n]*)=[^\S\n]*(?:"[^"]*"|'[^']*'|`[^`]*`)?[^\n]*\n?|[^\n]*\n|[^\n]+/g;

/** A value whose quote is never closed: what follows the line would become part of it. */
const OPEN_LINE_PATTERN = /^(?!\s*#)[^=]*=\s*(?:"[^"]*|'[^']*|`[^`]*)$/;

/** Values by variable name. */
type EnvVariables = Map<string, string>;

interface EnvEntry {
  /** As it stands in the file, with its line feed. */
  text: string;
  /** Absent for what the dialog doesn't show: comments, values over several lines, shell syntax. */
  name?: string;
  /** What stands behind the "=". */
  written: string;
}

/**
 * The text of a file, empty where there is none: a folder `.env` is Python's environment. A file that can't be read now
 * is not empty: saving would make it so.
 */
export function readEnvFile(file: string): string {
  try {
    const content = readFileSync(file);
    return content.toString(isUtf16(content) ? "utf-16le" : "utf8");
  } catch (error) {
    if (["ENOENT", "EISDIR"].includes((error as NodeJS.ErrnoException).code!)) return "";
    throw error;
  }
}

/** PowerShell's `echo A=1 > .env` writes such a text. */
export function isUtf16(content: Buffer): boolean {
  return content[0] === 0xff && content[1] === 0xfe;
}

/** The variables as the dialog shows them: one to a line, with the value that a run gets. */
export function parseEnvContent(content: string): EnvVariables {
  const variables: EnvVariables = new Map();
  for (const entry of readEntries(content)) {
    if (entry.name !== undefined) variables.set(entry.name, readRunValue(entry));
  }
  return variables;
}

/**
 * The variables as a run gets them: as Node.js itself reads such files, except that what the dialog
 * wrote comes back as it was, also quotes and backslashes.
 */
export function parseRunEnvContent(content: string): EnvVariables {
  const variables: EnvVariables = new Map();
  for (const { text, name, written } of readEntries(content)) {
    // Each by itself: behind an empty value with a blank, Node.js takes the next line for that value.
    for (const [key, value = ""] of Object.entries(parseEnv(text))) variables.set(key, value);
    const dialogText = readDialogText(written);
    if (name !== undefined && dialogText !== undefined) variables.set(name, dialogText);
  }
  return variables;
}

/** Reads the rows of the dialog. An empty row is no variable; a later row of the same name wins. */
export function normalizeEnvEntries(
  entries: readonly { key: string; value: string }[],
): EnvVariables {
  const variables: EnvVariables = new Map();
  for (const { key, value } of entries) {
    const name = key.trim();
    if (name === "" && value.trim() === "") continue;
    if (!ENV_KEY_PATTERN.test(name)) {
      throw new Error(`Invalid environment variable name "${name}".`);
    }
    variables.set(name, value);
  }
  return variables;
}

/**
 * The text of a new `.env`, sorted by name. Where the previous one holds anything that the dialog
 * doesn't show, that stays, and every line keeps its place.
 *
 * A value that stays as it is in `previousContent` is written as it was there, with the comment behind it.
 */
export function serializeEnv(variables: EnvVariables, previousContent = ""): string {
  const previous = readEntries(previousContent);
  const lastEntries = new Map(previous.map((entry) => [entry.name, entry]));
  const kept = previous.filter(
    (entry) =>
      entry.name === undefined ||
      (variables.has(entry.name) && lastEntries.get(entry.name) === entry),
  );
  const added = [...variables.keys()].filter((name) => !lastEntries.has(name)).sort(compareNames);
  const lines: { name?: string; line: string }[] = [
    ...kept.map((entry) => {
      const { name, written, text } = entry;
      if (name === undefined) return { line: text.replace(/\n?$/, "\n") };
      const value = variables.get(name)!;
      const isSame = readRunValue(entry) === value;
      return { name, line: `${name}=${isSame ? written : formatEnvValue(value)}\n` };
    }),
    ...added.map((name) => ({ name, line: `${name}=${formatEnvValue(variables.get(name)!)}\n` })),
  ];
  if (!lastEntries.has(undefined)) lines.sort((a, b) => compareNames(a.name!, b.name!));
  const isOpen = ({ line }: { line: string }) => OPEN_LINE_PATTERN.test(line);
  const ordered = [...lines.filter((line) => !isOpen(line)), ...lines.filter(isOpen)];
  return ordered.map(({ line }) => line).join("");
}

function compareNames(a: string, b: string): number {
  return a.localeCompare(b);
}

function readEntries(content: string): EnvEntry[] {
  const lines = content.replace(/^\uFEFF/, ""); // Some editors of Windows begin every file with it.
  return Array.from(lines.matchAll(ENTRY_PATTERN), ([text, key = ""]) => {
    const name = key.trim();
    const isShown = ENV_KEY_PATTERN.test(name) && !text.trimEnd().includes("\n");
    const written = text.slice(key.length + 1).trim();
    return { text, written, ...(isShown && { name }) };
  });
}

function readRunValue({ text, name = "", written }: EnvEntry): string {
  return readDialogText(written) ?? parseEnv(text)[name] ?? "";
}

/** Only a text that the dialog would write so is taken as its own: "C:\temp" is a path, and no tab. */
function readDialogText(written: string): string | undefined {
  const value = written.startsWith('"') ? tryParseJson(written) : undefined;
  return typeof value === "string" && formatEnvValue(value) === written ? value : undefined;
}

function formatEnvValue(value: string): string {
  if (/^[A-Za-z0-9_./:@-]*$/.test(value)) return value;
  return JSON.stringify(value).replace(/\\./g, (escape) => LONG_ESCAPES[escape] ?? escape);
}

/** The short forms of these stand in paths of Windows that were written by hand. */
const LONG_ESCAPES: Record<string, string> = {
  "\\b": "\\u0008",
  "\\t": "\\u0009",
  "\\f": "\\u000c",
  "\\r": "\\u000d",
};
