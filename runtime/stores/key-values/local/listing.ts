/** What a person sees of a store: its entries in pages, and one entry with its whole value. */
import { isRecord } from "@orvanta/shared/json";

import {
  createInvalidKVInputError,
  createUnsupportedScopeError,
  isWorkflowKVScope,
  normalizeConversationId,
  normalizeWorkflowKVStoreInput,
  normalizeWorkflowName,
} from "../identity.ts";
import type {
  LocalWorkflowKVEntryDetail,
  LocalWorkflowKVEntryPage,
  LocalWorkflowKVEntrySummary,
  LocalWorkflowKVInspectionOptions,
  WorkflowKVStoreInput,
} from "../types.ts";
import { isWorkflowKVValueType, readLocalKVEntry, summarizeLocalKVEntry } from "./entries.ts";
import { isFullDiskError } from "./files.ts";
import { compareLocalKVEntryValues, readLocalKVInspectionIndex } from "./inspection-index.ts";
import type { LocalKVListingPosition } from "./inspection-index.ts";
import { normalizeLocalKVRootDir, resolveLocalKVEntryPath } from "./paths.ts";
import { recoverLocalKVTransactions } from "./transactions.ts";

const DEFAULT_PAGE_SIZE = 50;
const MAX_PAGE_SIZE = 100;

/**
 * The options are checked before anything is read. Then the index is filtered, cut at the cursor
 * and sliced. The cut needs the index in the order of compareLocalKVEntryValues, or pages would
 * skip or repeat entries.
 */
export async function listLocalWorkflowKVEntries(
  options: LocalWorkflowKVInspectionOptions,
): Promise<LocalWorkflowKVEntryPage> {
  // What stays in filter is scope, workflowName, conversationId and valueType. A field added to
  // the result of normalizeInspectionOptions lands there too, and is compared with the entry's
  // field of that name, unless it is taken out here.
  const { rootDir, pageSize, cursor, query, ...filter } = normalizeInspectionOptions(options);
  await recoverIfThereIsRoom(rootDir);

  // An unset filter has to go, since it would otherwise match only entries that lack the field.
  const filters = Object.entries(filter).filter(([, wanted]) => wanted !== undefined);
  const matching = (await readLocalKVInspectionIndex(rootDir)).filter(
    (entry) =>
      filters.every(([field, wanted]) => entry[field as keyof typeof entry] === wanted) &&
      (!query || matchesQuery(entry, query)),
  );
  // A cursor names a place in the order, not a count. With entries A, B, C and pages of two it
  // points at B. If A is deleted before the next request, that page still begins with C, where an
  // offset of two would find nothing.
  const start = decodeCursor(cursor);
  const remaining = start
    ? matching.filter((entry) => compareLocalKVEntryValues(start, entry) < 0)
    : matching;
  const items = remaining.slice(0, pageSize);
  // With 120 matches and pages of 50, the third request has 20 remaining and 20 items, so hasMore
  // is false while total is still 120.
  const hasMore = remaining.length > items.length;
  // More remaining than items means a full page, and pageSize is at least 1, so there is a last
  // item.
  const nextCursor = hasMore && encodeCursor(items.at(-1)!);
  return { items, ...(nextCursor && { nextCursor }), hasMore, total: matching.length };
}

/** Nothing when no such entry is stored. */
export async function getLocalWorkflowKVEntry(
  options: WorkflowKVStoreInput & { rootDir: string },
): Promise<LocalWorkflowKVEntryDetail | undefined> {
  const rootDir = normalizeLocalKVRootDir(options.rootDir);
  await recoverIfThereIsRoom(rootDir);
  const input = normalizeWorkflowKVStoreInput(options);
  const stored = readLocalKVEntry(resolveLocalKVEntryPath(rootDir, input), input);
  if (!stored) return undefined;
  const summary = summarizeLocalKVEntry(input, stored.entry, stored.modifiedAtMs);
  return { ...summary, value: stored.entry.value };
}

/** On a full disk the writes of killed processes wait, and everything else can be read. */
async function recoverIfThereIsRoom(rootDir: string): Promise<void> {
  try {
    await recoverLocalKVTransactions(rootDir);
  } catch (error) {
    if (!isFullDiskError(error)) throw error;
  }
}

/** The options come from the page as they are, so each is checked here. */
function normalizeInspectionOptions(options: LocalWorkflowKVInspectionOptions) {
  const rootDir = normalizeLocalKVRootDir(options.rootDir);
  const { scope, valueType, pageSize = DEFAULT_PAGE_SIZE, query, cursor } = options;
  if (scope !== undefined && !isWorkflowKVScope(scope)) throw createUnsupportedScopeError(scope);
  const workflowName =
    options.workflowName === undefined ? undefined : normalizeWorkflowName(options.workflowName);
  const conversationId =
    options.conversationId === undefined
      ? undefined
      : normalizeConversationId(options.conversationId);

  if (conversationId && !workflowName) {
    throw createInvalidKVInputError(
      "Local workflow KV conversation filters require a workflow name.",
    );
  }
  // A conversation id needs no check of its own here: without a workflow name it has failed above.
  if (scope === "global" && workflowName) {
    throw createInvalidKVInputError(
      "Local workflow KV global scope cannot filter by workflow or conversation.",
    );
  }
  if (scope === "workflow" && conversationId) {
    throw createInvalidKVInputError(
      "Local workflow KV workflow scope cannot filter by conversation.",
    );
  }
  if (valueType !== undefined && !isWorkflowKVValueType(valueType)) {
    throw createInvalidKVInputError(`Unsupported workflow KV value type: ${String(valueType)}.`);
  }
  if (!Number.isInteger(pageSize) || pageSize < 1 || pageSize > MAX_PAGE_SIZE) {
    throw createInvalidKVInputError("Local workflow KV pageSize must be an integer from 1 to 100.");
  }
  // The cursor goes on unchecked, because decodeCursor turns a bad one into the first page. The
  // query is put in small letters here, since matchesQuery does that only to the entry's texts.
  // One of mere blanks becomes empty and filters nothing.
  return {
    rootDir,
    scope,
    workflowName,
    conversationId,
    valueType,
    pageSize,
    cursor,
    query: query?.trim().toLowerCase(),
  };
}

function matchesQuery(entry: LocalWorkflowKVEntrySummary, query: string): boolean {
  const { key, valuePreview, workflowName, conversationId, source } = entry;
  // The search sees the preview, not the stored value. An absent field counts as no match.
  return [
    key,
    valuePreview,
    workflowName,
    conversationId,
    source?.workflowName,
    source?.runId,
    source?.conversationId,
  ].some((text) => text?.toLowerCase().includes(query));
}

/** The position of a page's last item; it holds also when that entry has changed since. */
function encodeCursor(entry: LocalKVListingPosition): string {
  const { updatedAt, scope, key, workflowName, conversationId } = entry;
  // Picking the fields keeps the preview and the rest of a summary out of the cursor. JSON drops
  // the undefined ones, and isListingPosition accepts them as missing.
  const position = { updatedAt, scope, key, workflowName, conversationId };
  return Buffer.from(JSON.stringify(position)).toString("base64url");
}

/** Anything that is no cursor starts from the beginning. */
function decodeCursor(cursor: string | undefined): LocalKVListingPosition | undefined {
  if (!cursor) return undefined;
  try {
    // Buffer.from doesn't throw on characters that are no base64url, so garbage shows only in
    // JSON.parse or in the check of the shape.
    const position: unknown = JSON.parse(Buffer.from(cursor, "base64url").toString("utf8"));
    return isListingPosition(position) ? position : undefined;
  } catch {
    return undefined;
  }
}

function isListingPosition(value: unknown): value is LocalKVListingPosition {
  const isOptionalText = (text: unknown) => text === undefined || typeof text === "string";
  return (
    isRecord(value) &&
    typeof value.updatedAt === "string" &&
    isWorkflowKVScope(value.scope) &&
    typeof value.key === "string" &&
    isOptionalText(value.workflowName) &&
    isOptionalText(value.conversationId)
  );
}
