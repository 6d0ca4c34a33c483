/**
 * One file with the summaries of all entries, so that a listing need not open each of them.
 *
 * A write does not renew it: that would cost the more the more is stored. It only adds the names of
 * what it is about to change to the dirty marker. Why listings are right nevertheless:
 *
 * - A write holds the index lock from before it names its entries until they are written. The marker
 *   is removed only under that lock, once the index has taken in what it names. So whatever a
 *   finished or killed write has changed is named in the marker, or in the index already.
 * - A listing reads the marker, then the index, then the named entries anew. If the marker vanishes
 *   in between, the index that it reads is the newer one.
 * - A marker that is not such a list means that anything may have changed, and the index is built
 *   anew: older versions write only a time into it; it may have grown too long; and one from before
 *   the machine last started may lack its last lines.
 */
import { appendFileSync, readFileSync, rmSync, writeFileSync } from "node:fs";
import { uptime } from "node:os";

import { isRecord } from "@orvanta/shared/json";

import {
  createKVEntryIdentity,
  isWorkflowKVScope,
  isWorkflowKVWriteSource,
  normalizeWorkflowKVStoreInput,
} from "../identity.ts";
import type { LocalWorkflowKVEntrySummary, WorkflowKVStoreInput } from "../types.ts";
import { isDateTimeText, isValueDescription, readLocalKVEntrySummary } from "./entries.ts";
import {
  createLocalKVParentFolder,
  forEachInTurns,
  isFullDiskError,
  isMissingPathError,
  readLocalKVJsonFile,
  readRegularFileStatus,
  writeLocalKVFileAtomically,
} from "./files.ts";
import { withLocalKVPathLock } from "./locks.ts";
import { listLocalKVEntryInputs, resolveLocalKVPath } from "./paths.ts";

const LOCAL_KV_INSPECTION_INDEX_VERSION = 1;
/** Up to here a listing rather reads the changed entries than writes the index for those after it. */
const MAX_CHANGES_PER_LISTING = 200;
const MAX_MARKER_BYTES = 4 * 1024 * 1024;

/** What tells where an entry stands in a listing. */
export type LocalKVListingPosition = Pick<
  LocalWorkflowKVEntrySummary,
  "updatedAt" | "scope" | "workflowName" | "conversationId" | "key"
>;

/** Newest first; among equals the names decide, by code units. */
export function compareLocalKVEntryValues(
  left: LocalKVListingPosition,
  right: LocalKVListingPosition,
): number {
  for (const field of ["updatedAt", "scope", "workflowName", "conversationId", "key"] as const) {
    const [a, b] = [left[field] ?? "", right[field] ?? ""];
    if (a !== b) return a < b ? 1 : -1;
  }
  return 0;
}

export function withLocalKVInspectionIndexLock<T>(
  rootDir: string,
  operation: () => T | Promise<T>,
): Promise<T> {
  const lockPath = resolveLocalKVPath(rootDir, ".locks", "inspection", "local-kv-index.v1.lock");
  return withLocalKVPathLock(lockPath, operation);
}

/** Announces changes to these entries. The caller holds the index lock until it has made them. */
export function markLocalKVInspectionIndexDirty(
  rootDir: string,
  changing: WorkflowKVStoreInput[],
): void {
  const markerPath = resolveMarkerPath(rootDir);
  const size = readRegularFileStatus(markerPath)?.size;
  const now = new Date().toISOString();
  if (size !== undefined && size > MAX_MARKER_BYTES) {
    writeFileSync(markerPath, `${now}\n`);
    return;
  }
  const lines: object[] = size === undefined ? [{ changesSince: now }, ...changing] : changing;
  if (size === undefined) createLocalKVParentFolder(markerPath);
  const text = lines.map((line) => `${JSON.stringify(line)}\n`).join("");
  appendFileSync(markerPath, text, { mode: 0o600 });
}

/** The next listing builds it anew. The caller holds the index lock. */
export function dropLocalKVInspectionIndex(rootDir: string): void {
  rmSync(resolveIndexPath(rootDir), { force: true });
}

/** The summaries of all entries, in listing order. */
export async function readLocalKVInspectionIndex(
  rootDir: string,
): Promise<LocalWorkflowKVEntrySummary[]> {
  const current = await readCurrentSummaries(rootDir, MAX_CHANGES_PER_LISTING);
  if (current) return current;
  try {
    return await withLocalKVInspectionIndexLock(rootDir, () => renewIndex(rootDir));
  } catch (error) {
    if (isFullDiskError(error)) return readAllSummaries(rootDir);
    throw error;
  }
}

async function renewIndex(rootDir: string): Promise<LocalWorkflowKVEntrySummary[]> {
  // Somebody else may have renewed it while this process waited for the lock.
  const current = await readCurrentSummaries(rootDir, 0);
  if (current) return current;

  const entries = await readAllSummaries(rootDir);
  const index = { version: LOCAL_KV_INSPECTION_INDEX_VERSION, entries };
  writeLocalKVFileAtomically(resolveIndexPath(rootDir), `${JSON.stringify(index)}\n`);
  rmSync(resolveMarkerPath(rootDir), { recursive: true, force: true, maxRetries: 3 });
  return entries;
}

async function readAllSummaries(rootDir: string): Promise<LocalWorkflowKVEntrySummary[]> {
  return (
    (await readCurrentSummaries(rootDir, Infinity)) ??
    (await readSummariesInto(new Map(), rootDir, listLocalKVEntryInputs(rootDir)))
  );
}

/** The index brought up to date, if the marker tells how, with at most so many changes. */
async function readCurrentSummaries(
  rootDir: string,
  maxChanges: number,
): Promise<LocalWorkflowKVEntrySummary[] | undefined> {
  const changed = readChangedInputs(rootDir, maxChanges);
  const summaries = changed && readTrustedIndex(rootDir);
  return summaries && readSummariesInto(summaries, rootDir, changed);
}

async function readSummariesInto(
  summaries: Map<string, LocalWorkflowKVEntrySummary>,
  rootDir: string,
  inputs: Iterable<WorkflowKVStoreInput>,
): Promise<LocalWorkflowKVEntrySummary[]> {
  await forEachInTurns(inputs, (input) => {
    const summary = readLocalKVEntrySummary(rootDir, input);
    if (summary) summaries.set(createKVEntryIdentity(input), summary);
    else summaries.delete(createKVEntryIdentity(input));
  });
  return [...summaries.values()].sort(compareLocalKVEntryValues);
}

/** The entries that the marker names, or nothing when it doesn't say which have changed. */
function readChangedInputs(
  rootDir: string,
  maxChanges: number,
): WorkflowKVStoreInput[] | undefined {
  try {
    const [header = "", ...lines] = readFileSync(resolveMarkerPath(rootDir), "utf8").split("\n");
    const { changesSince } = JSON.parse(header) as { changesSince?: unknown };
    const machineStartedAtMs = Date.now() - uptime() * 1000;
    if (!isDateTimeText(changesSince) || Date.parse(changesSince) < machineStartedAtMs) {
      return undefined;
    }
    // What follows the last line feed is a name that is just being written, its entry not yet.
    lines.pop();
    if (lines.length > maxChanges) return undefined;
    return Array.from(new Set(lines), (name) =>
      normalizeWorkflowKVStoreInput(JSON.parse(name) as WorkflowKVStoreInput),
    );
  } catch (error) {
    return isMissingPathError(error) ? [] : undefined;
  }
}

function readTrustedIndex(rootDir: string): Map<string, LocalWorkflowKVEntrySummary> | undefined {
  const index = readLocalKVJsonFile(resolveIndexPath(rootDir))?.content;
  if (!isRecord(index) || index.version !== LOCAL_KV_INSPECTION_INDEX_VERSION) return undefined;
  const entries: unknown = index.entries;
  if (!Array.isArray(entries) || !entries.every(isLocalKVEntrySummary)) return undefined;
  const summaries = new Map(entries.map((entry) => [createKVEntryIdentity(entry), entry]));
  const isSorted = entries.every(
    (entry, position) =>
      position === 0 || compareLocalKVEntryValues(entries[position - 1]!, entry) <= 0,
  );
  return isSorted && summaries.size === entries.length ? summaries : undefined;
}

function isLocalKVEntrySummary(value: unknown): value is LocalWorkflowKVEntrySummary {
  if (!isRecord(value) || !isWorkflowKVScope(value.scope)) return false;
  const { scope, workflowName, conversationId, source } = value;
  return (
    isName(value.key) &&
    (scope === "global" ? workflowName === undefined : isName(workflowName)) &&
    (scope === "conversation" ? isName(conversationId) : conversationId === undefined) &&
    isValueDescription(value) &&
    isDateTimeText(value.updatedAt) &&
    (source === undefined || isWorkflowKVWriteSource(source))
  );
}

function isName(value: unknown): boolean {
  return typeof value === "string" && value.trim() !== "";
}

function resolveIndexPath(rootDir: string): string {
  return resolveLocalKVPath(rootDir, ".inspection", "local-kv-index.v1.json");
}

function resolveMarkerPath(rootDir: string): string {
  return resolveLocalKVPath(rootDir, ".inspection", "local-kv-index.v1.dirty");
}
