/*
 * Builds the presentation of one tool call. The title, icon and kind come from createToolSummary,
 * while the sections are collected here in a fixed order: input, result, error, files. Each
 * section depends on its own field, so a call can show a result and an error together.
 */
import { isRecord } from "@orvanta/shared/json";
import {
  listSection,
  openCodeText,
  presentation,
  readArray,
  readString,
  valueSection,
  type ActivityStatus,
  type OpenCodeListEntry,
  type OpenCodeOutputPresentation,
  type OpenCodeOutputSection,
} from "../presentation/index.ts";
import { readErrorDetail } from "./error-text.ts";
import { readFileSourceLabel } from "./file-source.ts";
import { createToolSummary } from "./tool-summary.ts";

export function createToolPresentation(
  content: Record<string, unknown>,
  status: ActivityStatus,
  title: string,
): OpenCodeOutputPresentation {
  // No family matches the name "tool", so a call without a name is told by the item's title or as
  // "Tool".
  const name = readString(content["tool"]) ?? "tool";
  const input = isRecord(content["input"]) ? content["input"] : {};
  const summary = createToolSummary(name, input, status, title);

  const sections: OpenCodeOutputSection[] = [];
  // The raw text stands in while the structured input is empty or absent; a blank one adds no
  // section.
  const written = Object.keys(input).length > 0 ? input : readString(content["rawInput"]);
  if (written) sections.push(valueSection(openCodeText("labels.input"), written));
  // Null is an answer, too.
  if (Object.hasOwn(content, "output")) {
    sections.push(valueSection(openCodeText("labels.result"), content["output"]));
  }
  if (Object.hasOwn(content, "error")) {
    const error = readErrorDetail(content["error"]);
    sections.push(valueSection(openCodeText("labels.error"), error, "error"));
  }
  const attachments = createAttachmentItems(content["attachments"]);
  if (attachments.length > 0) {
    sections.push(listSection(openCodeText("labels.files"), attachments));
  }
  const emptyText = openCodeText(
    status === "running" ? "waitingToolResult" : "noAdditionalDetails",
  );
  return presentation(summary.Icon, summary.kind, status, summary.title, sections, true, emptyText);
}

/**
 * Entries that are no records are removed before numbering, so a nameless file after one dropped
 * entry gets number 1, not 2.
 */
function createAttachmentItems(value: unknown): OpenCodeListEntry[] {
  return readArray(value)
    .filter(isRecord)
    .map(({ filename, source, mime }, place) => ({
      label:
        readString(filename) ??
        readFileSourceLabel(source) ??
        openCodeText("attachmentIndexed", { index: place + 1 }),
      meta: readString(mime),
    }));
}
