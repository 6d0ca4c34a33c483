/**
 * The tools that the user has switched off. Only the page knows them, and a schedule may fire before there is one:
 * what the last page has told lies in a file.
 */
import { existsSync, readFileSync } from "node:fs";
import path from "node:path";
import { replacePrivateFile } from "@orvanta/shared/auth-config";
import { tryParseJson } from "@orvanta/shared/json";
import type { WorkflowToolPermissionPolicyMap } from "orvanta";
import { isSameProject } from "../local-projects/index.ts";
import type { DisabledTools } from "./types.ts";

export function writeDisabledTools(userDataDirectory: string, disabled: DisabledTools[]): void {
  const file = locateFile(userDataDirectory);
  const text = JSON.stringify(disabled);
  // Every page tells it at its start, and mostly nothing has changed.
  if (text !== readText(file)) replacePrivateFile(file, text);
}

/** As a run takes them; none where all are on. Fails rather than let one act that may be off. */
export function readDisabledTools(
  userDataDirectory: string,
  projectId: string,
  entrypointId: string,
): WorkflowToolPermissionPolicyMap | undefined {
  const names = readDisabled(locateFile(userDataDirectory))
    .filter((tools) => tools.entrypointId === entrypointId)
    .filter((tools) => isSameProject(tools.projectId, projectId))
    .flatMap((tools) => tools.names);
  return names.length > 0
    ? Object.fromEntries(names.map((name) => [name, { enabled: false }]))
    : undefined;
}

function readDisabled(file: string): DisabledTools[] {
  const disabled: unknown = tryParseJson(readText(file));
  if (Array.isArray(disabled)) return disabled;
  // The next page writes it anew.
  throw new Error(
    "The list of disabled tools was damaged, so the Workflow did not run. Opening the window restores it.",
  );
}

function locateFile(userDataDirectory: string): string {
  return path.join(userDataDirectory, "disabled-tools.json");
}

function readText(file: string): string {
  return existsSync(file) ? readFileSync(file, "utf8") : "[]";
}
