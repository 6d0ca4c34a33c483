/** The `.env` files of projects: how the environment dialog reads and writes them, and what a run gets. */
import { parseEnv } from "node:util";
import { tryParseJson } from "@orvanta/shared/json";

const ENV_KEY_PATTERN = /^[A-Za-z_][A-Za-z0-9_]*$/;

/** Values by variable name. */
export type EnvVariables = Map<string, string>;

/** The variables as the dialog shows them: one to a line, and all that follows the "=" is the value. */
export function parseEnvContent(content: string): EnvVariables {
  const variables: EnvVariables = new Map();
  for (const [name, written] of readAssignments(content)) {
    variables.set(name, readWrittenValue(written));
  }
  return variables;
}

/**
 * The variables as a run gets them. Files written by hand follow the usual rules of the format, with
 * comments behind a value and values over several lines; what `serializeEnv` wrote is taken back as
 * it was, which those rules alone don't do for quotes and backslashes.
 */
export function parseRunEnvContent(content: string): EnvVariables {
  const variables: EnvVariables = new Map(
    Object.entries(parseEnv(content)).map(([name, value]) => [name, value ?? ""]),
  );
  for (const [name, written] of readAssignments(content)) {
    const value = readJsonText(written);
    if (value !== undefined) variables.set(name, value);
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
 * The text of a new `.env`. A value that stays as it is in `previousContent` is written as it was
 * there: the dialog shows a comment behind a value as part of it, and a run must not get it as such.
 */
export function serializeEnv(variables: EnvVariables, previousContent = ""): string {
  const previous = readAssignments(previousContent);
  return [...variables]
    .sort(([a], [b]) => a.localeCompare(b))
    .map(([name, value]) => {
      const written = previous.get(name);
      const kept = written !== undefined && readWrittenValue(written) === value;
      return `${name}=${kept ? written : formatEnvValue(value)}\n`;
    })
    .join("");
}

/** What stands behind the "=" of each variable; the last line of a name counts. */
function readAssignments(content: string): Map<string, string> {
  const assignments = new Map<string, string>();
  for (const line of content.split("\n")) {
    const separator = line.indexOf("=");
    const name = line.slice(0, Math.max(separator, 0)).trim();
    if (ENV_KEY_PATTERN.test(name)) assignments.set(name, line.slice(separator + 1).trim());
  }
  return assignments;
}

function readWrittenValue(written: string): string {
  return readJsonText(written) ?? written.replace(/^(["'])(.*)\1$/s, "$2");
}

function readJsonText(written: string): string | undefined {
  const value = written.startsWith('"') ? tryParseJson(written) : undefined;
  return typeof value === "string" ? value : undefined;
}

function formatEnvValue(value: string): string {
  return /^[A-Za-z0-9_./:@-]*$/.test(value) ? value : JSON.stringify(value);
}
