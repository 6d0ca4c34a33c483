/** The check of sources that did not change since the last time is found without parsing them. */
import { tryParseJson } from "@orvanta/shared/json";
import { readCacheEntry, readInspectionVersion, writeCacheEntry } from "./cache.ts";
import type { WorkflowScript } from "./scripts.ts";
import type { WorkflowInspectionOptions, WorkflowScriptCheck } from "./types.ts";

export function findKnownCheck(
  options: WorkflowInspectionOptions,
  scripts: WorkflowScript[],
): WorkflowScriptCheck | undefined {
  const entry = readCacheEntry("check", options)?.toString();
  if (!entry) return undefined;
  const subject = describeSubject(options, scripts);
  return entry.startsWith(subject)
    ? (tryParseJson(entry.slice(subject.length)) as WorkflowScriptCheck | undefined)
    : undefined;
}

export function rememberCheck(
  options: WorkflowInspectionOptions,
  scripts: WorkflowScript[],
  check: WorkflowScriptCheck,
): void {
  const entry = describeSubject(options, scripts) + JSON.stringify(check);
  writeCacheEntry("check", options, entry);
}

/** All that the result of a check depends on, as one line of text. */
function describeSubject(options: WorkflowInspectionOptions, scripts: WorkflowScript[]): string {
  return `${JSON.stringify([readInspectionVersion(), options, scripts])}\n`;
}
