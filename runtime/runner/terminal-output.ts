/*
 * Prints the text of nodes named "output" through two hooks that share one map, keyed by
 * execution. The chunk hook writes pieces as they arrive and leaves an entry behind; the finish
 * hook uses that entry to tell streamed output from output it must still print whole. Both get
 * their text from formatCliOutputContent, which calls itself again for nested items.
 */
import { isRecord } from "@orvanta/shared/json";
import { hasOutputItems } from "@orvanta/shared/output-items";
import { formatBriefJson } from "../base/safe-json/index.ts";
import type { NodeExecutionHooks } from "../core/control-flow/types.ts";
import { isOutputItemStreamChunk, type WorkflowOutputItemChunk } from "../core/output/index.ts";
import { waitForReader } from "./process.ts";

/** Writes what a workflow's output nodes show to standard output, as it comes. */
export function createCliOutputStreamHooks(): NodeExecutionHooks {
  /** By execution: the first half of a letter whose other half is yet to come, else nothing. */
  const streamed = new Map<string, string>();
  const write = (text: string) => {
    if (text !== "") process.stdout.write(text);
  };
  return {
    onNodeChunk({ nodeName, executionId, chunk }) {
      if (nodeName !== "output") return;
      const text = (streamed.get(executionId) ?? "") + formatCliOutputChunk(chunk);
      const [half = ""] = /[\ud800-\udbff]$/.exec(text) ?? [];
      // Set even when empty, since the entry's presence marks the execution as streamed.
      streamed.set(executionId, half);
      write(text.slice(0, text.length - half.length));
      return waitForReader();
    },
    onNodeFinish({ nodeName, executionId, status, output, outputVisibility }) {
      if (nodeName !== "output" || outputVisibility === "hidden") return;
      const rest = streamed.get(executionId);
      streamed.delete(executionId);
      // What has failed shows only what it had said by then.
      if (rest === undefined && status === "failed") return;
      // An empty rest is not nullish, so streamed output is not printed a second time.
      write(rest ?? formatCliOutputContent(output));
      write("\n");
      return waitForReader();
    },
  };
}

function formatCliOutputChunk(chunk: unknown): string {
  if (typeof chunk === "string") return chunk;
  if (!isOutputItemStreamChunk(chunk)) return "";
  const part: WorkflowOutputItemChunk = chunk;
  switch (part.type) {
    case "output_item_start":
      return `\n${formatCliOutputContent(part.item.title).trim() || "Output"}\n`;
    case "output_item_delta":
      return formatCliOutputContent(part.delta);
    case "output_item_end":
      return "\n";
  }
}

function formatCliOutputContent(value: unknown): string {
  if (hasOutputItems(value)) {
    // Items without text are dropped, or the join would leave blank lines for them.
    return value.items.map(formatCliOutputItem).filter(Boolean).join("\n");
  }
  if (value === undefined || value === null) return "";
  if (["string", "number", "boolean", "bigint"].includes(typeof value)) return String(value);
  return formatBriefJson(value, 2);
}

function formatCliOutputItem(item: unknown): string {
  if (!isRecord(item) || typeof item.title !== "string") return formatCliOutputContent(item);
  const title = item.title.trim();
  const content = formatCliOutputContent(item.content);
  return title === "" ? content : `${title}\n${content}`;
}
