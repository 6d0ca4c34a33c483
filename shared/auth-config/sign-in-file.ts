/** The command line's sign-in file. Every process may read it; only the command-line tool writes it. */
import { randomUUID } from "node:crypto";
import { readFileSync } from "node:fs";
import { mkdir, readFile, rename, rm, writeFile } from "node:fs/promises";
import path from "node:path";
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

/** Replaces the whole file at once; it holds a key, so only its owner may read it. */
export async function writeCliAuthConfig(
  config: WorkflowAuthConfig,
  env: AuthEnvironment = readProcessEnv(),
): Promise<void> {
  const file = resolveOrvantaCliAuthFilePath(env);
  const text = `${JSON.stringify(normalizeWorkflowAuthConfig(config), null, 2)}\n`;
  await mkdir(path.dirname(file), { recursive: true });
  const temporary = `${file}.${randomUUID()}.tmp`;
  try {
    await writeFile(temporary, text, { mode: 0o600, flag: "wx", flush: true });
    await rename(temporary, file);
  } catch (error) {
    await rm(temporary, { force: true });
    throw error;
  }
}

export async function clearCliAuthConfig(env: AuthEnvironment = readProcessEnv()): Promise<void> {
  await rm(resolveOrvantaCliAuthFilePath(env), { force: true });
}
