/** The check of sources that did not change since the last time is found without parsing them. */
import path from "node:path";
import { tryParseJson } from "@orvanta/shared/json";
import { createFingerprint, readCacheEntry, writeCacheEntry } from "./cache.ts";
import type { WorkflowScript } from "./scripts.ts";
import type { WorkflowInspectionOptions, WorkflowScriptCheck } from "./types.ts";

interface KnownCheck {
  /** Stands for the texts that were checked. */
  fingerprint: string;
  check: WorkflowScriptCheck;
}

export function findKnownCheck(
  options: WorkflowInspectionOptions,
  scripts: WorkflowScript[],
): WorkflowScriptCheck | undefined {
  const content = readCacheEntry(nameEntry(options));
  const known = content && (tryParseJson(content.toString()) as KnownCheck | undefined);
  return known?.fingerprint === createScriptsFingerprint(scripts) ? known.check : undefined;
}

export function rememberCheck(
  options: WorkflowInspectionOptions,
  scripts: WorkflowScript[],
  check: WorkflowScriptCheck,
): void {
  const known: KnownCheck = { fingerprint: createScriptsFingerprint(scripts), check };
  writeCacheEntry(nameEntry(options), JSON.stringify(known));
}

function nameEntry({ cwd, workflowName, workflowDir }: WorkflowInspectionOptions): string {
  return `${createFingerprint(path.resolve(cwd), path.resolve(workflowDir), workflowName)}.check`;
}

function createScriptsFingerprint(scripts: WorkflowScript[]): string {
  return createFingerprint(...scripts.map((script) => createFingerprint(script.path, script.text)));
}
