/** Output items as the desktop holds them, read from runs, servers and storage. */
import {
  createOutputItem as createSharedOutputItem,
  DETAILS_OUTPUT_ICON_PRESETS,
  isOutputContentType,
  isWorkflowOutputPayload,
  type WorkflowDetailsOutputIconPreset,
  type WorkflowOutputItem,
  type WorkflowOutputItemInput,
  type WorkflowOutputPayload,
} from "../../output-items/index.ts";
import { isRecord, readNumber, readRawString } from "../../json/index.ts";
import { createId } from "../../records/index.ts";

function isOutputIconPreset(value: unknown): value is WorkflowDetailsOutputIconPreset {
  return typeof value === "string" && Object.hasOwn(DETAILS_OUTPUT_ICON_PRESETS, value);
}

/** The shared rule, with an id that no run process gives as well. */
export function createOutputItem(input: WorkflowOutputItemInput): WorkflowOutputItem {
  return createSharedOutputItem({ ...input, id: input.id?.trim() || createId("output-item") });
}

/** What an execution gives without an item of its own stands in one item, from its first word on. */
export function createExecutionItemId(executionId: string): string {
  return `output-item-${executionId}`;
}

/** Whether nobody chose the item's id: a run that is told again gives the same item another one. */
export function hasGeneratedId(item: WorkflowOutputItem): boolean {
  return item.id.startsWith("output-item-");
}

/** Rejects what has no title or no content; an empty content counts. */
export function normalizeOutputItem(value: unknown): WorkflowOutputItem | undefined {
  if (!isRecord(value) || typeof value.title !== "string" || !Object.hasOwn(value, "content")) {
    return undefined;
  }
  const { id, title, content } = value;
  const item = createOutputItem({ title, content, ...readOutputItemFields(value) });
  return typeof id === "string" && id.trim() !== "" ? { ...item, id } : item;
}

/** One bad item makes the whole list absent: half an answer would read like all of it. */
export function normalizeOutputItems(value: unknown): WorkflowOutputItem[] | undefined {
  if (!Array.isArray(value)) return undefined;
  const items = value.map(normalizeOutputItem).filter((item) => item !== undefined);
  return items.length === value.length ? items : undefined;
}

/** What an output node gave, whatever it was; what has no items to read becomes the item of the given id. */
export function normalizeOutputPayload(value: unknown, itemId?: string): WorkflowOutputPayload {
  const payload = isWorkflowOutputPayload(value) ? value : undefined;
  return {
    ...payload,
    errCode: readNumber(payload?.errCode) ?? 0,
    errMessage: readRawString(payload?.errMessage) ?? "",
    items: normalizeOutputItems(payload?.items) ?? [
      createOutputItem({ id: itemId, content: value, collapsed: false }),
    ],
  };
}

export function createOutputPayloadForLiveStream(): WorkflowOutputPayload {
  return { errCode: 0, errMessage: "", items: [] };
}

/** The fields beside title and content, as far as they can be shown. */
export function readOutputItemFields({
  icon,
  iconPreset,
  contentType,
  collapsed,
  metadata,
}: Record<string, unknown>): Partial<WorkflowOutputItem> {
  return {
    ...(typeof icon === "string" && { icon }),
    ...(isOutputIconPreset(iconPreset) && { iconPreset }),
    ...(isOutputContentType(contentType) && { contentType }),
    ...(typeof collapsed === "boolean" && { collapsed }),
    ...(isRecord(metadata) && { metadata }),
  };
}
