/** Lists of output items that grow while a run streams, by the rule that the runtime reports them by. */
import { isRecord } from "../../json/index.ts";
import {
  growOutputItem,
  isOutputItemStreamChunk as isOutputItemChunk,
  type WorkflowOutputItem,
  type WorkflowOutputItemChunk,
  type WorkflowOutputPayload,
} from "../../output-items/index.ts";
import { createExecutionItemId, createOutputItem, readOutputItemFields } from "./output-item.ts";
import { appendRuntimeOutputText, formatRuntimeOutputText } from "./output-text.ts";

export { isOutputItemChunk };

/** An item of a known id takes the place of the old one; without `append`, the whole list is new. */
export function mergeOutputItems(
  current: WorkflowOutputItem[],
  incoming: WorkflowOutputItem[],
  append: boolean,
): WorkflowOutputItem[] {
  return append ? incoming.reduce(putOutputItem, current) : incoming;
}

function putOutputItem(items: WorkflowOutputItem[], item: WorkflowOutputItem) {
  const place = items.findIndex(({ id }) => id === item.id);
  return place < 0 ? [...items, item] : items.with(place, item);
}

/** An item that is started again keeps its place; a delta of an unknown item has nowhere to go. */
export function applyOutputItemChunk(
  items: WorkflowOutputItem[],
  chunk: WorkflowOutputItemChunk,
): WorkflowOutputItem[] {
  if (chunk.type === "output_item_start") {
    // Workflow programs write their chunks by hand.
    const { id, title, content, ...fields } = isRecord(chunk.item) ? chunk.item : {};
    const input = { title, content, ...readOutputItemFields(fields) };
    return putOutputItem(
      items,
      createOutputItem(typeof id === "string" ? { ...input, id } : input),
    );
  }
  if (chunk.type === "output_item_delta") {
    const item = items.find(({ id }) => id === chunk.itemId);
    const grown =
      item && growOutputItem(item, { delta: chunk.delta, item: readOutputItemPatch(chunk.item) });
    return grown ? putOutputItem(items, grown) : items;
  }
  return items;
}

/** The fields that a delta may change. */
function readOutputItemPatch(value: unknown): Partial<WorkflowOutputItem> {
  if (!isRecord(value)) return {};
  return {
    ...(typeof value.title === "string" && { title: value.title }),
    ...readOutputItemFields(value),
  };
}

/**
 * Streamed text goes into one item of its own for each execution of an output node, whatever items
 * the node starts meanwhile. Text of an unknown execution goes on in the last item where that is open
 * Markdown.
 */
export function appendRuntimeOutputItems(
  items: WorkflowOutputItem[],
  content: string,
  separate: boolean,
  executionId?: string,
): WorkflowOutputItem[] {
  if (content === "") return items;
  const id = executionId && createExecutionItemId(executionId);
  const item = id ? items.find((candidate) => candidate.id === id) : findOpenMarkdown(items);
  const current = formatRuntimeOutputText(item?.content);
  const text = appendRuntimeOutputText(current, content, separate);
  return putOutputItem(
    items,
    item
      ? { ...item, content: text }
      : createOutputItem({ id, content: text, contentType: "markdown", collapsed: false }),
  );
}

function findOpenMarkdown(items: WorkflowOutputItem[]): WorkflowOutputItem | undefined {
  const last = items.at(-1);
  return last?.contentType === "markdown" && last.collapsed !== true ? last : undefined;
}

/** Closes what was still going on when its run ended. */
export function finalizeRunningOutputItems(items: WorkflowOutputItem[]): WorkflowOutputItem[] {
  return items.map(finalizeOutputItem);
}

function finalizeOutputItem(item: WorkflowOutputItem): WorkflowOutputItem {
  const { title, content, metadata } = item;
  if (!isRunning(metadata) && !isRunning(content)) return item;
  return {
    ...item,
    // The coding agent writes its activities in these words.
    ...(metadata?.kind === "codex-sdk-item" && {
      title: title.replace(/^Running /, "Cancelled "),
      iconPreset: "error" as const,
    }),
    ...(isRunning(metadata) && { metadata: { ...metadata, status: "failed" } }),
    ...(isRunning(content) && { content: { ...content, status: "failed" } }),
  };
}

function isRunning(value: unknown): value is Record<string, unknown> {
  return isRecord(value) && value.status === "running";
}

export function finalizeRunningOutputPayload(
  payload: WorkflowOutputPayload,
): WorkflowOutputPayload {
  return { ...payload, items: finalizeRunningOutputItems(payload.items) };
}
