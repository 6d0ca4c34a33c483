import { isRecord, readFilledString, readRawString } from "@orvanta/shared/json";
import { hasOutputItems, isOutputContentType } from "@orvanta/shared/output-items";
import { copyReadableFields, readUnknownProperty } from "../../base/errors/index.ts";
import { createOutputItem } from "../output/index.ts";
import type {
  WorkflowOutputItem,
  WorkflowOutputPayload,
  WorkflowPayload,
} from "../output/types.ts";

/** The result code of what a workflow or an output node returned; a text of digits counts too. */
export function readPayloadErrCode(value: unknown): number | undefined {
  if (!isRecord(value)) return undefined;
  const errCode = readUnknownProperty(value, "errCode");
  const isNumeric = typeof errCode === "string" && errCode.trim() !== "";
  const code = isNumeric ? Number(errCode) : errCode;
  return typeof code === "number" && Number.isFinite(code) ? code : undefined;
}

export function readPayloadErrMessage(value: unknown): string | undefined {
  return isRecord(value) ? readFilledString(readUnknownProperty(value, "errMessage")) : undefined;
}

export function normalizeWorkflowOutputItem(value: unknown): WorkflowOutputItem {
  if (!isRecord(value)) return createOutputItem({ title: "Output", content: value });
  const { id, title, content, icon, iconPreset, contentType, collapsed, metadata } =
    copyReadableFields(value);
  return createOutputItem({
    id: readRawString(id),
    title: readRawString(title) ?? "Output",
    content,
    icon: readRawString(icon),
    iconPreset: readRawString(iconPreset) as WorkflowOutputItem["iconPreset"],
    contentType: isOutputContentType(contentType) ? contentType : undefined,
    collapsed: typeof collapsed === "boolean" ? collapsed : undefined,
    metadata: isRecord(metadata) ? metadata : undefined,
  });
}

/** The payload of one output node, whatever the node returned. */
export function normalizeWorkflowOutputPayload(value: unknown): WorkflowOutputPayload {
  const isPayload = isRecord(value) && Array.isArray(readUnknownProperty(value, "items"));
  const fields = isPayload ? copyReadableFields(value) : {};
  return { errCode: 0, errMessage: "", ...fields, items: readItems(value) };
}

/** One payload for everything that a run returned or showed. */
export function createWorkflowExecutorOutput(values: unknown[]): WorkflowOutputPayload {
  return {
    ...mergePayloadFields(values),
    items: values.flatMap(readItems),
  };
}

/**
 * The fields of all payloads but their items. A failure is never undone by a later success; a later
 * failure replaces an earlier one.
 */
export function mergePayloadFields(values: unknown[]): WorkflowPayload {
  const merged: WorkflowPayload = { errCode: 0, errMessage: "" };
  for (const value of values.filter(isRecord)) {
    const errCode = readPayloadErrCode(value);
    for (const [field, content] of Object.entries(copyReadableFields(value))) {
      if (field === "errCode") {
        merged.errCode = errCode || merged.errCode;
      } else if (field === "errMessage") {
        // A success has an empty message, which must not hide why an earlier output failed.
        const isMessage = typeof content === "string" && (content !== "" || errCode);
        const replaces = merged.errMessage === "" || merged.errCode !== 0;
        if (isMessage && replaces) merged.errMessage = content;
      } else if (field !== "items") {
        merged[field] = content;
      }
    }
  }
  return merged;
}

/** What has no items of its own is one, unless it is nothing. */
function readItems(value: unknown): WorkflowOutputItem[] {
  if (value === undefined) return [];
  const payload = { items: isRecord(value) ? readUnknownProperty(value, "items") : undefined };
  return hasOutputItems(payload)
    ? payload.items.map(normalizeWorkflowOutputItem)
    : [createOutputItem({ title: "Output", content: value, collapsed: false })];
}
