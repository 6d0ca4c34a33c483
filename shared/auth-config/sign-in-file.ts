/** The command line's sign-in file. Every process may read it; only the command-line tool writes it. */
import { randomUUID } from "node:crypto";
import { mkdirSync, readFileSync, rmSync, writeFileSync } from "node:fs";
import { readFile, rm } from "node:fs/promises";
import path from "node:path";
import { renamePathSync } from "@orvanta/shared/rename";
import {
  readProcessEnv,
  resolveOrvantaCliAuthFilePath,
  type AuthEnvironment,
} from "./directories.ts";
import {
  createEmptyWorkflowAuthConfig,
  normalizeWorkflowAuthConfig,
  type WorkflowAuthConfig,
} from "./record.ts";

function parseAuthConfig(text: string): WorkflowAuthConfig {
  return normalizeWorkflowAuthConfig(JSON.parse(text));
}

/** The saved sign-in; a missing or broken file reads as the empty record. */
export async function readCliAuthConfig(
  env: AuthEnvironment = readProcessEnv(),
): Promise<WorkflowAuthConfig> {
  try {
    return parseAuthConfig(await readFile(resolveOrvantaCliAuthFilePath(env), "utf8"));
  } catch {
    return createEmptyWorkflowAuthConfig();
  }
}

export function readCliAuthConfigSync(env: AuthEnvironment = readProcessEnv()): WorkflowAuthConfig {
  try {
    return parseAuthConfig(readFileSync(resolveOrvantaCliAuthFilePath(env), "utf8"));
  } catch {
    return createEmptyWorkflowAuthConfig();
  }
}

export async function writeCliAuthConfig(
  config: WorkflowAuthConfig,
  env: AuthEnvironment = readProcessEnv(),
): Promise<void> {
  const text = `${JSON.stringify(normalizeWorkflowAuthConfig(config), null, 2)}\n`;
  replacePrivateFile(resolveOrvantaCliAuthFilePath(env), text);
}

/**
 * Replaces a file that holds a key, as a whole; only its owner may read it. Nothing is awaited, so
 * that a change and its saving can be one step.
 */
export function replacePrivateFile(file: string, text: string): void {
  const temporary = `${file}.${randomUUID()}.tmp`;
  mkdirSync(path.dirname(file), { recursive: true });
  try {
    writeFileSync(temporary, text, { mode: 0o600, flag: "wx", flush: true });
    renamePathSync(temporary, file);
  } catch (error) {
    rmSync(temporary, { force: true });
    throw error;
  }
}

export async function clearCliAuthConfig(env: AuthEnvironment = readProcessEnv()): Promise<void> {
  await rm(resolveOrvantaCliAuthFilePath(env), { force: true });
}
