/** How the chunks of a streamed output grow into items: one rule for runs and for their live view. */
import { definedFields, isRecord } from "../json/index.ts";
import { createOutputItem, formatOutputText, resolveDetailsOutputIcon } from "./output-item.ts";
import type {
  WorkflowOutputItem,
  WorkflowOutputItemChunk,
  WorkflowOutputItemPatch,
  WorkflowOutputStreamAccumulator,
  WorkflowOutputStreamChunk,
} from "./types.ts";

const CHUNK_TYPES: unknown[] = [
  "output_item_start",
  "output_item_delta",
  "output_item_end",
] satisfies WorkflowOutputItemChunk["type"][];

export function isOutputItemStreamChunk(value: unknown): value is WorkflowOutputItemChunk {
  return isRecord(value) && CHUNK_TYPES.includes(value.type);
}

/** Plain text goes into one item of its own; every other item is started and grown by its id. */
export function createOutputStreamAccumulator(
  chunks: WorkflowOutputStreamChunk[],
): WorkflowOutputStreamAccumulator {
  const texts: string[] = [];
  // An item that is started again keeps its first position.
  const items = new Map<string, WorkflowOutputItem>();
  let textItem: WorkflowOutputItem | undefined;

  for (const chunk of chunks) {
    if (typeof chunk === "string") {
      texts.push(chunk);
      textItem ??= createOutputItem({ content: "", collapsed: false });
      items.set(textItem.id, textItem);
    } else if (isOutputItemStreamChunk(chunk)) {
      applyItemChunk(items, chunk);
    }
  }
  const text = texts.join("");
  if (textItem) textItem.content = text;
  return { text, items: [...items.values()], chunks };
}

function applyItemChunk(
  items: Map<string, WorkflowOutputItem>,
  chunk: WorkflowOutputItemChunk,
): void {
  if (chunk.type === "output_item_start") {
    const item = createOutputItem(chunk.item);
    items.set(item.id, item);
  } else if (chunk.type === "output_item_delta") {
    const item = items.get(chunk.itemId);
    // A delta of an item that was never started has nowhere to go.
    if (item) items.set(item.id, growOutputItem(item, chunk));
  }
}

/** The item after one delta: more content, and the fields that the delta changes. */
export function growOutputItem(
  item: WorkflowOutputItem,
  chunk: Pick<Extract<WorkflowOutputItemChunk, { type: "output_item_delta" }>, "delta" | "item">,
): WorkflowOutputItem {
  const content = mergeOutputItemContent(item.content, chunk.delta);
  return { ...item, content, ...(chunk.item && readOutputItemPatch(chunk.item)) };
}

export function readOutputItemPatch(patch: WorkflowOutputItemPatch): Partial<WorkflowOutputItem> {
  const { title, icon, iconPreset, contentType, collapsed, metadata } = patch;
  return definedFields({
    title: title === undefined ? undefined : formatOutputText(title),
    icon: icon === undefined ? undefined : resolveDetailsOutputIcon(icon).icon,
    iconPreset,
    contentType,
    collapsed,
    metadata,
  });
}

/**
 * Text is appended, so that two deltas give the same as both joined. A list grows by a list and a
 * record takes over the fields of a record, which lets an item report its progress.
 */
export function mergeOutputItemContent(content: unknown, delta: unknown): unknown {
  if (Array.isArray(content) && Array.isArray(delta)) return [...content, ...delta];
  if (isRecord(content) && isRecord(delta)) return { ...content, ...delta };
  const isEmpty = content === undefined || content === null || content === "";
  if (isEmpty && typeof delta === "object" && delta !== null) return delta;
  return formatOutputText(content) + formatOutputText(delta);
}
