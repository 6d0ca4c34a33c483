/**
 * Joins the pieces of one streaming output item, so that a fast stream is applied once for each frame.
 * The joined event gives the same records as its pieces one after the other.
 */
import { readRuntimeEventOutputItemChunk } from "@orvanta/shared/live-runs";
import type { LocalProjectRuntimeEvent } from "./types.ts";

function readTextDelta({ event }: LocalProjectRuntimeEvent) {
  const chunk = readRuntimeEventOutputItemChunk(event);
  if (event.type !== "node_chunk" || chunk?.type !== "output_item_delta") return undefined;
  const { delta } = chunk;
  return typeof delta === "string" ? { event, chunk: { ...chunk, delta } } : undefined;
}

export function isMergeableRuntimeOutputDeltaEvent(payload: LocalProjectRuntimeEvent): boolean {
  return readTextDelta(payload) !== undefined;
}

/** Equal for the deltas of one item in one execution; only a mergeable event has a key. */
export function getRuntimeDeltaEventKey(payload: LocalProjectRuntimeEvent): string {
  const { projectId, requestId = "", conversationId = "" } = payload;
  const { event, chunk } = readTextDelta(payload)!;
  const { runId, workflowName, executionId, nodeName } = event;
  const { itemId } = chunk;
  return [
    projectId,
    requestId,
    conversationId,
    runId,
    workflowName,
    executionId,
    nodeName,
    itemId,
  ].join("\u001f");
}

/** Both payloads have the same key. */
export function mergeRuntimeDeltaEvents(
  pending: LocalProjectRuntimeEvent | undefined,
  next: LocalProjectRuntimeEvent,
): LocalProjectRuntimeEvent {
  const first = pending && readTextDelta(pending);
  const second = readTextDelta(next);
  if (!first || !second) return next;
  const item = (first.chunk.item ?? second.chunk.item) && {
    ...first.chunk.item,
    ...second.chunk.item,
  };
  const delta = first.chunk.delta + second.chunk.delta;
  return {
    ...next,
    event: { ...second.event, chunk: { ...second.chunk, delta, ...(item && { item }) } },
  };
}
