/** The two files of an entry: the value with its identity, and beside it a summary for listings. */
import { rmSync } from "node:fs";

import { describeError } from "@orvanta/shared/errors";
import { isRecord } from "@orvanta/shared/json";
import type { JsonValue } from "@orvanta/shared/json";

import {
  assertKVValue,
  createInvalidKVInputError,
  createKVStorageError,
  isWorkflowKVWriteSource,
} from "../identity.ts";
import { formatStoredJson } from "../stored-json.ts";
import type {
  LocalWorkflowKVEntrySummary,
  WorkflowKVStoreInput,
  WorkflowKVValueType,
  WorkflowKVWriteSource,
} from "../types.ts";
import { readLocalKVJsonFile, readRegularFileStatus, writeLocalKVFileAtomically } from "./files.ts";
import { resolveLocalKVEntryPath, resolveLocalKVMetadataPath } from "./paths.ts";

/**
 * Counted in UTF-16 code units, the three dots of a shortened preview included.
 */
const PREVIEW_LENGTH = 160;
const VALUE_TYPES: readonly unknown[] = ["null", "array", "object", "string", "number", "boolean"];
/**
 * The time shown when a summary file has no usable one; in a listing, newest first, it stands
 * behind later times.
 */
const EPOCH = new Date(0).toISOString();

/** One value to be written. */
export interface LocalKVWrite {
  input: WorkflowKVStoreInput;
  /** The value as compact JSON text. */
  valueText: string;
  source: WorkflowKVWriteSource | undefined;
  /** Now, except for a value that was written earlier and only moves. */
  updatedAt?: string;
}

export type LocalWorkflowKVEntry = WorkflowKVStoreInput & {
  value: JsonValue;
  source?: WorkflowKVWriteSource;
  /**
   * Unknown because `readLocalKVEntry` doesn't check it; `summarizeLocalKVEntry` tests it before
   * use.
   */
  updatedAt?: unknown;
};

type ValueDescription = Pick<
  LocalWorkflowKVEntrySummary,
  "valueType" | "valueSizeBytes" | "valuePreview"
>;

type LocalWorkflowKVEntryMetadata = WorkflowKVStoreInput &
  ValueDescription & {
    version: 1;
    /**
     * File time of the entry that this summary describes. Where it is missing, only the times of
     * the two files are compared.
     */
    entryMtimeMs?: number;
    source?: WorkflowKVWriteSource;
    updatedAt?: string;
  };

/** What is stored, and read back, is the value of this compact JSON text. */
export function serializeLocalKVValue(value: unknown): string {
  assertKVValue(value);
  const message = "Workflow KV value must be JSON serializable.";
  let text: string | undefined;
  try {
    text = formatStoredJson(value);
  } catch (error) {
    throw createInvalidKVInputError(message, { cause: describeError(error) });
  }
  // Getting no text at all is refused with the same message as a serializer that throws.
  if (text === undefined) throw createInvalidKVInputError(message);
  return text;
}

/**
 * The new summary comes last because it records the file time that the entry got. Cut short on the
 * way, a write leaves the old entry or the new one whole, and a listing that finds no summary
 * reads the entry itself.
 */
export function writeLocalKVEntryFiles(rootDir: string, write: LocalKVWrite): void {
  const { input, valueText, source, updatedAt = new Date().toISOString() } = write;
  const entryPath = resolveLocalKVEntryPath(rootDir, input);
  const metadataPath = resolveLocalKVMetadataPath(entryPath);
  // Parsed back from the text, so that the type described and the value stored are those that a
  // later read gives.
  const value = JSON.parse(valueText) as JsonValue;

  // Two writes can carry the same file time. Were this one cut short, the summary of the value
  // before it would pass for the new one's.
  rmSync(metadataPath, { force: true });
  writeJsonFile(entryPath, { ...input, value, source, updatedAt });
  const status = readRegularFileStatus(entryPath);
  if (!status) {
    throw createKVStorageError(
      "Local workflow KV entry disappeared before metadata could be written.",
    );
  }
  const metadata: LocalWorkflowKVEntryMetadata = {
    version: 1,
    entryMtimeMs: status.mtimeMs,
    ...input,
    source,
    updatedAt,
    ...describeValue(value, valueText),
  };
  writeJsonFile(metadataPath, metadata);
}

export function removeLocalKVEntryFiles(rootDir: string, input: WorkflowKVStoreInput): void {
  const entryPath = resolveLocalKVEntryPath(rootDir, input);
  // The summary goes first: if the second removal fails, the entry is still whole and can be
  // described from its own content. With `force` a missing file is no error, so removing twice
  // does no harm.
  rmSync(resolveLocalKVMetadataPath(entryPath), { force: true });
  rmSync(entryPath, { force: true });
}

/** Refuses a file that can't be read, and one that holds another entry than its name says. */
export function readLocalKVEntry(
  entryPath: string,
  expected: WorkflowKVStoreInput,
): { entry: LocalWorkflowKVEntry; modifiedAtMs: number } | undefined {
  // Broken JSON throws here, so that undefined means a missing entry and not one whose content
  // can't be read.
  const file = readLocalKVJsonFile(entryPath, { strict: true });
  if (!file) return undefined;
  const { content, modifiedAtMs } = file;
  // `hasOwn` tells a stored null, which is valid, from a missing value.
  const isValid =
    isRecord(content) &&
    Object.hasOwn(content, "value") &&
    hasIdentity(content, expected) &&
    (content.source === undefined || isWorkflowKVWriteSource(content.source));
  if (isValid) return { entry: content as LocalWorkflowKVEntry, modifiedAtMs };
  throw createKVStorageError("Local workflow KV entry is invalid and cannot be read safely.", {
    path: entryPath,
  });
}

/** What a listing shows of an entry: from the small file beside it, where that is up to date. */
export function readLocalKVEntrySummary(
  rootDir: string,
  input: WorkflowKVStoreInput,
): LocalWorkflowKVEntrySummary | undefined {
  const entryPath = resolveLocalKVEntryPath(rootDir, input);
  const status = readRegularFileStatus(entryPath);
  if (!status) return undefined;

  // Not strict: a broken summary costs only the detour through the entry.
  const file = readLocalKVJsonFile(resolveLocalKVMetadataPath(entryPath));
  const metadata = file?.content;
  // The summary must be no older than the entry and, where it recorded the entry's time, match it
  // exactly. Say an entry of time 1000 has a summary written at 1005. If a file dated 500 replaces
  // the entry, 1005 is still later than 500, but 1000 differs from 500, and so the entry itself is
  // read.
  if (
    file &&
    file.modifiedAtMs >= status.mtimeMs &&
    isLocalKVEntryMetadata(metadata, input) &&
    (metadata.entryMtimeMs === undefined || metadata.entryMtimeMs === status.mtimeMs)
  ) {
    const updatedAt = isDateTimeText(metadata.updatedAt) ? metadata.updatedAt : EPOCH;
    return createSummary(input, metadata, updatedAt, metadata.source);
  }

  // The entry may have gone since its status was read; then there is nothing to show either.
  const stored = readLocalKVEntry(entryPath, input);
  return stored && summarizeLocalKVEntry(input, stored.entry, stored.modifiedAtMs);
}

export function summarizeLocalKVEntry(
  input: WorkflowKVStoreInput,
  { value, source, updatedAt }: LocalWorkflowKVEntry,
  modifiedAtMs: number,
): LocalWorkflowKVEntrySummary {
  const time = isDateTimeText(updatedAt) ? updatedAt : new Date(modifiedAtMs).toISOString();
  // Compact text again, so that the size leaves out the indentation of the file.
  return createSummary(input, describeValue(value, JSON.stringify(value)), time, source);
}

function createSummary(
  { scope, key, ...names }: WorkflowKVStoreInput,
  { valueType, valueSizeBytes, valuePreview }: ValueDescription,
  updatedAt: string,
  source: WorkflowKVWriteSource | undefined,
): LocalWorkflowKVEntrySummary {
  const summary = { scope, key, ...names, valueType, valueSizeBytes, valuePreview, updatedAt };
  // Without a source the property is left out altogether, not set to undefined.
  return source ? { ...summary, source } : summary;
}

/**
 * The size counts the UTF-8 bytes of the JSON text, quotes included, while the preview of a string
 * goes without them: "abc" has 5 bytes and the preview abc.
 */
function describeValue(value: JsonValue, valueText: string): ValueDescription {
  return {
    valueType: getWorkflowKVValueType(value),
    valueSizeBytes: Buffer.byteLength(valueText),
    valuePreview: createWorkflowKVValuePreview(typeof value === "string" ? value : valueText),
  };
}

function createWorkflowKVValuePreview(text: string): string {
  // A text of 161 code units becomes its first 157 and three dots, 160 in all; one of exactly 160
  // stays as it is.
  return text.length > PREVIEW_LENGTH ? `${text.slice(0, PREVIEW_LENGTH - 3)}...` : text;
}

function getWorkflowKVValueType(value: JsonValue): WorkflowKVValueType {
  // `typeof` gives "object" for null and for arrays, so both are picked out before it.
  if (value === null) return "null";
  if (Array.isArray(value)) return "array";
  return typeof value as WorkflowKVValueType;
}

export function isWorkflowKVValueType(value: unknown): value is WorkflowKVValueType {
  return VALUE_TYPES.includes(value);
}

export function isDateTimeText(value: unknown): value is string {
  return typeof value === "string" && !Number.isNaN(Date.parse(value));
}

function isLocalKVEntryMetadata(
  value: unknown,
  expected: WorkflowKVStoreInput,
): value is LocalWorkflowKVEntryMetadata {
  return (
    isRecord(value) &&
    value.version === 1 &&
    hasIdentity(value, expected) &&
    isValueDescription(value) &&
    (value.entryMtimeMs === undefined || Number.isFinite(value.entryMtimeMs)) &&
    (value.updatedAt === undefined || typeof value.updatedAt === "string") &&
    (value.source === undefined || isWorkflowKVWriteSource(value.source))
  );
}

export function isValueDescription(value: Record<string, unknown>): boolean {
  return (
    isWorkflowKVValueType(value.valueType) &&
    Number.isInteger(value.valueSizeBytes) &&
    (value.valueSizeBytes as number) >= 0 &&
    typeof value.valuePreview === "string"
  );
}

/**
 * A name absent on both sides compares equal as undefined, but an entry that carries a
 * conversation doesn't match an input without one.
 */
function hasIdentity(value: Record<string, unknown>, expected: WorkflowKVStoreInput): boolean {
  const identity: Record<string, unknown> = expected;
  return ["scope", "workflowName", "conversationId", "key"].every(
    (field) => value[field] === identity[field],
  );
}

function writeJsonFile(filePath: string, content: object): void {
  writeLocalKVFileAtomically(filePath, `${JSON.stringify(content, null, 2)}\n`);
}
