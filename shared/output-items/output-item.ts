import { definedFields, isRecord, readTrimmedString } from "../json/index.ts";
import type {
  WorkflowDetailsOutputIconPreset,
  WorkflowOutputContentType,
  WorkflowOutputItem,
  WorkflowOutputItemInput,
  WorkflowOutputPayload,
} from "./types.ts";

export const DETAILS_OUTPUT_ICON_PRESETS: Record<WorkflowDetailsOutputIconPreset, string> = {
  info: "[i]",
  success: "[ok]",
  warning: "[!]",
  error: "[x]",
  note: "[note]",
  code: "[code]",
  list: "[list]",
  quote: "[quote]",
  none: "",
};

interface ResolvedOutputIcon {
  icon: string;
  iconPreset?: WorkflowDetailsOutputIconPreset;
}

let generatedIds = 0;

export function createOutputItem(input: WorkflowOutputItemInput): WorkflowOutputItem {
  const { content, collapsed, metadata } = input;
  return {
    id: formatOutputText(input.id).trim() || generateItemId(),
    title: formatOutputText(input.title).trim() || "Output",
    // JSON would leave an absent one out, and nobody could tell the item from other data.
    content: content ?? null,
    ...definedFields({
      ...resolveOutputItemIcon(input),
      contentType: input.contentType ?? inferOutputContentType(content),
      collapsed,
      metadata,
    }),
  };
}

function generateItemId(): string {
  generatedIds += 1;
  return `output-item-${Date.now().toString(36)}-${generatedIds.toString(36)}`;
}

/** A value as text that the user can read; records and lists become a fenced JSON block. */
export function formatOutputText(value: unknown): string {
  if (value === undefined || value === null) return "";
  if (typeof value !== "object") return String(value);
  return ["```json", JSON.stringify(value, null, 2), "```"].join("\n");
}

const CONTENT_TYPES: unknown[] = [
  "markdown",
  "text",
  "json",
  "audio",
] satisfies WorkflowOutputContentType[];

export function isOutputContentType(value: unknown): value is WorkflowOutputContentType {
  return CONTENT_TYPES.includes(value);
}

export function inferOutputContentType(content: unknown): WorkflowOutputContentType {
  return typeof content === "object" && content !== null ? "json" : "markdown";
}

export function resolveOutputItemIcon(
  input: Pick<WorkflowOutputItemInput, "icon" | "iconPreset">,
): Partial<ResolvedOutputIcon> {
  const { icon, iconPreset } = input;
  if (iconPreset) return { icon: icon ?? DETAILS_OUTPUT_ICON_PRESETS[iconPreset], iconPreset };
  return readIcon(icon) ?? {};
}

/** The icon of a details block, which always has one. */
export function resolveDetailsOutputIcon(icon: unknown): ResolvedOutputIcon {
  return readIcon(icon) ?? { icon: DETAILS_OUTPUT_ICON_PRESETS.info, iconPreset: "info" };
}

/** An icon is written as the name of a preset or as the text to show. */
function readIcon(icon: unknown): ResolvedOutputIcon | undefined {
  const text = readTrimmedString(icon);
  if (text === undefined) return undefined;
  if (!Object.hasOwn(DETAILS_OUTPUT_ICON_PRESETS, text)) return { icon: text };
  const iconPreset = text as WorkflowDetailsOutputIconPreset;
  return { icon: DETAILS_OUTPUT_ICON_PRESETS[iconPreset], iconPreset };
}

export function isWorkflowOutputItem(value: unknown): value is WorkflowOutputItem {
  return (
    isRecord(value) &&
    typeof value.id === "string" &&
    typeof value.title === "string" &&
    "content" in value
  );
}

export function isWorkflowOutputPayload(value: unknown): value is WorkflowOutputPayload {
  return isRecord(value) && Array.isArray(value.items);
}

/** Whether the list called `items` is meant to be shown piece by piece: orders and search hits are called so, too. */
export function hasOutputItems(value: unknown): value is { items: unknown[] } {
  if (!isWorkflowOutputPayload(value)) return false;
  const items: unknown[] = value.items;
  return items.length === 0 || items.some((item) => isRecord(item) && "content" in item);
}
