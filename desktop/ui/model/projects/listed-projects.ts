/** The server's list of projects, read as far as it can be used: no odd field keeps the page from drawing it. */
import {
  isRecord,
  readFilledString,
  readRawString,
  sanitizeStringRecord,
} from "@orvanta/shared/json";
import type { WorkflowProjectInfo } from "@orvanta/shared/project-info";
import type { ServerWorkflowSummary, WorkflowVersionEntry } from "./types.ts";

/**
 * An entry that is no record, or that yields no id, is dropped by the empty array; the others keep
 * the server's order. Anything but an array gives an empty list.
 */
export function readListedProjects(listed: unknown): ServerWorkflowSummary[] {
  return readRecords(listed).flatMap((fields) => {
    const id = readFilledString(fields.id);
    return id ? [readProject(id, fields)] : [];
  });
}

/**
 * The raw fields are spread first so that the checked ones overwrite them; whatever is not named
 * here passes through unchecked behind the cast. A list of versions that is no array becomes
 * empty, while such a list of online versions becomes undefined, so "none" and "not told" stay
 * apart.
 */
function readProject(id: string, fields: Record<string, unknown>): ServerWorkflowSummary {
  const { projectType, projectInfo, latest, versions, onlineVersions, invalid } = fields;
  return {
    ...(fields as unknown as ServerWorkflowSummary),
    id,
    name: readFilledString(fields.name) ?? id,
    projectType: (readFilledString(projectType) ??
      "workflow") as ServerWorkflowSummary["projectType"],
    projectInfo: readProjectInfo(isRecord(projectInfo) ? projectInfo : {}),
    latest: readFilledString(latest) ?? null,
    versions: readVersions(versions),
    onlineVersions: Array.isArray(onlineVersions) ? readVersions(onlineVersions) : undefined,
    nextVersion: readFilledString(fields.nextVersion) ?? "0.0.1",
    invalid: isRecord(invalid) ? { message: readRawString(invalid.message) } : undefined,
  };
}

/**
 * Only the mode "specific" keeps its platforms; a missing or unknown mode reads as "agnostic". Ids
 * are checked for being texts, not for being known.
 */
function readProjectInfo(fields: Record<string, unknown>): WorkflowProjectInfo {
  const { localizedNames, declarations, platformSupport } = fields;
  const { mode, platforms } = isRecord(platformSupport) ? platformSupport : {};
  return {
    localizedNames: sanitizeStringRecord(localizedNames),
    declarations: readTexts(declarations),
    platformSupport:
      mode === "specific" ? { mode, platforms: readTexts(platforms) } : { mode: "agnostic" },
  };
}

/**
 * Only the version itself is checked: the other fields of an entry have the type's word alone.
 */
function readVersions(entries: unknown): WorkflowVersionEntry[] {
  return readRecords(entries).filter(
    (entry): entry is Record<string, unknown> & WorkflowVersionEntry =>
      typeof entry.version === "string",
  );
}

function readRecords(values: unknown): Record<string, unknown>[] {
  return Array.isArray(values) ? values.filter(isRecord) : [];
}

/**
 * Drops single items, not the list: ["windows", 3] gives ["windows"].
 */
function readTexts(values: unknown): string[] {
  return Array.isArray(values) ? values.filter((value) => typeof value === "string") : [];
}
