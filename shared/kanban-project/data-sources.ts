/*
 * Reads the data sources that a project's package.json declares for its boards, and decides
 * whether a board may read a key through one of them. Parsing stops at the first fault with an
 * error that names the field, and returns new records built from checked values. Ids are unique
 * across the list, so a later read finds its source by id alone and then needs a prefix that fits
 * the key.
 */
import { isRecord, readTrimmedString } from "@orvanta/shared/json";
import { isWorkflowUuid } from "@orvanta/shared/workflow-ids";
import { kanbanBridgeFailure } from "./bridge-errors.ts";

/**
 * One lower-case letter and up to 63 more characters. The bridge script rebuilds the pattern in
 * the page from its `source` alone, so a flag added here would be lost there.
 */
export const KANBAN_DATA_SOURCE_ID_PATTERN = /^[a-z][a-z0-9_-]{0,63}$/;
export const MAX_KANBAN_DATA_SOURCES = 32;
export const MAX_KANBAN_DATA_SOURCE_PREFIXES = 32;
/** Of a prefix, and of a key that is read through a data source. */
export const MAX_KANBAN_DATA_SOURCE_KEY_LENGTH = 1024;

/** Key-value data of a workflow project that a board may read. */
export interface KanbanDataSource {
  /** The name that board scripts use. */
  id: string;
  kind: "workflow-kv";
  /** The package id of the workflow project, compared exactly. */
  projectId: string;
  keyPrefixes: string[];
}

const FIELDS = ["id", "kind", "projectId", "keyPrefixes"];
const ROOT = "package.json orvanta.kanban.dataSources";

export function parseKanbanDataSources(value: unknown): KanbanDataSource[] {
  // A missing field means no sources, but null is refused as not being an array.
  if (value === undefined) return [];
  if (!Array.isArray(value)) throw new Error(`${ROOT} must be an array.`);
  if (value.length > MAX_KANBAN_DATA_SOURCES) {
    throw new Error(`${ROOT} supports at most ${MAX_KANBAN_DATA_SOURCES} items.`);
  }
  // Shared by all items of one call, so the second source with an id is the one that fails.
  const seenIds = new Set<string>();
  return value.map((source, index) => parseDataSource(source, `${ROOT}[${index}]`, seenIds));
}

function parseDataSource(value: unknown, field: string, seenIds: Set<string>): KanbanDataSource {
  if (!isRecord(value)) throw new Error(`${field} must be an object.`);
  // An unknown name is an error, so a misspelt field is reported by this check and not passed
  // over.
  if (Object.keys(value).some((name) => !FIELDS.includes(name))) {
    throw new Error(`${field} contains unsupported fields.`);
  }

  const id = readText(value.id, `${field}.id`);
  if (!KANBAN_DATA_SOURCE_ID_PATTERN.test(id)) throw new Error(`${field}.id is invalid.`);
  if (seenIds.has(id)) throw new Error(`${ROOT} contains duplicate id "${id}".`);
  seenIds.add(id);

  if (value.kind !== "workflow-kv") throw new Error(`${field}.kind is unsupported.`);

  const projectId = readText(value.projectId, `${field}.projectId`);
  if (!isWorkflowUuid(projectId)) throw new Error(`${field}.projectId must be a UUID.`);

  const keyPrefixes = parseKeyPrefixes(value.keyPrefixes, `${field}.keyPrefixes`);
  return { id, kind: value.kind, projectId, keyPrefixes };
}

function parseKeyPrefixes(value: unknown, field: string): string[] {
  const max = MAX_KANBAN_DATA_SOURCE_PREFIXES;
  // At least one prefix is required, because a source without any would match no key.
  if (!Array.isArray(value) || value.length < 1 || value.length > max) {
    throw new Error(`${field} must contain 1 to ${max} items.`);
  }
  const prefixes = value.map((item, index) => {
    const prefix = readText(item, `${field}[${index}]`);
    if (prefix.length > MAX_KANBAN_DATA_SOURCE_KEY_LENGTH || prefix.includes("\0")) {
      throw new Error(`${field}[${index}] is invalid.`);
    }
    return prefix;
  });
  // Only equal prefixes clash: "a/" twice leaves a set of 1 for 2 items. "a/" beside "a/b/"
  // passes, though the first covers the second.
  if (new Set(prefixes).size < prefixes.length) throw new Error(`${field} contains duplicates.`);
  return prefixes;
}

function readText(value: unknown, field: string): string {
  const text = readTrimmedString(value);
  if (text === undefined) throw new Error(`${field} must be a non-empty string.`);
  return text;
}

/** The source that a board's read of `key` may use. The code of the refusal is one that a page may see. */
export function resolveKanbanWorkflowKvDataSource(
  dataSources: readonly KanbanDataSource[],
  sourceId: string,
  key: string,
): KanbanDataSource {
  // With the prefix "books/", the key "books/1" passes and "book" doesn't. An unknown source, a
  // key that is too long and a key outside the prefixes all get the same code, so the page can't
  // tell which it was.
  const source = dataSources.find((candidate) => candidate.id === sourceId);
  if (
    !source ||
    key.length > MAX_KANBAN_DATA_SOURCE_KEY_LENGTH ||
    !source.keyPrefixes.some((prefix) => key.startsWith(prefix))
  ) {
    throw kanbanBridgeFailure("KANBAN_DATA_SOURCE_UNAVAILABLE");
  }
  return source;
}
