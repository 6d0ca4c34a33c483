/** What the events of a run bring for the user to see. */
import type { WorkflowOutputItemChunk, WorkflowOutputPayload } from "../../output-items/index.ts";
import type { RuntimeEvent } from "../types.ts";
import { isOutputItemChunk } from "./growing-items.ts";
import { createExecutionItemId, normalizeOutputPayload } from "./output-item.ts";
import { formatRuntimeOutputText } from "./output-text.ts";

type OutputChunkEvent = Extract<RuntimeEvent, { type: "node_chunk" }>;

/** Whether the event is a piece of streamed output. */
export function isOutputChunkEvent(event: RuntimeEvent): event is OutputChunkEvent {
  return event.type === "node_chunk" && event.nodeName === "output";
}

export function readRuntimeEventStreamText(event: RuntimeEvent): string | undefined {
  if (!isOutputChunkEvent(event) || isOutputItemChunk(event.chunk)) return undefined;
  return formatRuntimeOutputText(event.chunk);
}

export function readRuntimeEventOutputItemChunk(
  event: RuntimeEvent,
): WorkflowOutputItemChunk | undefined {
  return isOutputChunkEvent(event) && isOutputItemChunk(event.chunk) ? event.chunk : undefined;
}

/** A finished stream is left out: its output came in pieces. */
export function readRuntimeEventFinishedOutput(
  event: RuntimeEvent,
): WorkflowOutputPayload | undefined {
  return event.type === "node_finished" && event.kind !== "stream-node"
    ? readFinishedOutput(event)
    : undefined;
}

/** What a finished node shows to the user, also at the end of a stream. */
export function readFinishedOutput(
  event: Extract<RuntimeEvent, { type: "node_finished" }>,
): WorkflowOutputPayload | undefined {
  const { nodeName, status, executionId, output, outputVisibility } = event;
  const isShown = nodeName === "output" && outputVisibility !== "hidden";
  return isShown && status === "success" && output !== undefined
    ? normalizeOutputPayload(output, createExecutionItemId(executionId))
    : undefined;
}
