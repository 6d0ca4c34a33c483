import { readFileReference } from "../../conversations/index.ts";
import { tryParseJson } from "../../json/index.ts";
import { createOutputItem, type WorkflowOutputItem } from "../../output-items/index.ts";
import type { WorkflowParamDefinition } from "../../workflow-params/index.ts";
import type { UserInputResolved } from "../types.ts";

/** What the user was asked and has answered, as the conversation keeps it. Whether a tool may be called is no part of it. */
export function createAnsweredQuestionItem({
  requestId,
  request,
  values,
}: UserInputResolved): WorkflowOutputItem | undefined {
  if (!request || request.metadata?.["type"] === "tool-approval") return undefined;
  const answers = request.params.flatMap((param) => {
    const text = formatAnswer(param, values[param.name]);
    const label = param.label || param.name;
    // A label may be a question itself, which needs no colon.
    return text ? [`${label}${/[?？]$/.test(label) ? "" : ":"} ${text}`] : [];
  });
  return createOutputItem({
    id: `answer-${requestId}`,
    title: request.title,
    content: [...(request.description ? [request.description] : []), ...answers].join("\n"),
    contentType: "text",
  });
}

/** An answer as its reader knows it: options by their labels, files by their names. */
export function formatAnswer(
  { type, options = [] }: WorkflowParamDefinition,
  value: unknown,
): string {
  // It is stored for readers of every language.
  if (type === "boolean") return value === true ? "✓" : "✗";
  if (type === "file") {
    const files = [tryParseJson(formatUnknownValue(value))].flat();
    return files.flatMap((file) => readFileReference(file)?.name ?? []).join(", ");
  }
  if (options.length === 0) return formatUnknownValue(value);
  const readLabel = (item: unknown) => {
    const text = formatUnknownValue(item);
    return options.find((option) => option.value === text)?.label ?? text;
  };
  return Array.isArray(value) ? value.map(readLabel).join(", ") : readLabel(value);
}

export function formatUnknownValue(value: unknown): string {
  if (value === undefined || value === null) return "";
  return typeof value === "object" ? JSON.stringify(value) : String(value);
}
