import { readFileSync } from "node:fs";
import { parseRunEnvContent } from "@orvanta/shared/env-file";

/** Adds the variables of a `.env` file to the environment; those that are already set stay. */
export function loadWorkflowEnv(envPath: string): void {
  for (const [name, value] of parseRunEnvContent(readEnvFile(envPath))) {
    process.env[name] ??= value;
  }
}

/** The file is optional, and one that can't be read is treated as missing. */
function readEnvFile(envPath: string): string {
  try {
    return readFileSync(envPath, "utf8");
  } catch {
    return "";
  }
}
