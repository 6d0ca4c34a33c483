/** Fills the process environment from `.env` files, before any option is read. */
import path from "node:path";
import { parseRunEnvContent, readEnvFile } from "@orvanta/shared/env-file";
import { findWorkspaceRepositoryRoot } from "./repository.ts";

/**
 * The working directory's file wins over the repository's. Answers the server that a file has named:
 * the files may have come with somebody else's project.
 */
export function loadCliEnv(): string | undefined {
  const isServerChosen = process.env["ORVANTA_SERVER_URL"] !== undefined;
  const workingDir = process.cwd();
  const namedRoot = readNamedRoot();
  const repositoryRoot = namedRoot ?? findWorkspaceRepositoryRoot(workingDir) ?? workingDir;
  loadEnvFiles([workingDir, repositoryRoot].map(envFileOf));
  // One of them may name another repository.
  loadEnvFiles([envFileOf(readNamedRoot() ?? repositoryRoot)]);
  return isServerChosen ? undefined : process.env["ORVANTA_SERVER_URL"];
}

function readNamedRoot(): string | undefined {
  const root = process.env["WORKFLOW_REPO_ROOT"];
  return root ? path.resolve(root) : undefined;
}

function envFileOf(directory: string): string {
  return path.join(directory, ".env");
}

/** A variable that is present, even with an empty value, is never replaced. */
export function loadEnvFiles(files: readonly string[]): void {
  for (const file of files) {
    for (const [name, value] of parseRunEnvContent(readEnvFile(file))) {
      process.env[name] ??= value;
    }
  }
}
