/** The outputs of a live run: each grows while it streams and ends as the report will list it. */
import {
  appendRuntimeOutputItems,
  applyOutputItemChunk,
  createOutputPayloadForLiveStream,
  formatRuntimeOutputText,
  isOutputItemChunk,
  type RuntimeEvent,
  type WorkflowOutputPayload,
} from "../../output/index.ts";
import type { RunNodeReport, RunOutputReport } from "../types.ts";
import { KeyedLists } from "./lists.ts";
import { findNode } from "./nodes.ts";

type NodeEvent<Type> = Extract<RuntimeEvent, { type: Type }>;

/** What still streams is known by its execution, what has finished by its node. */
const outputLists = new KeyedLists(
  ({ executionId, nodeOrder }: RunOutputReport): string | number => executionId ?? nodeOrder,
);

/** An output with the node order 0 belongs to no single execution: whichever streams goes on with it. */
function findPlace(
  outputs: RunOutputReport[],
  { executionId, kind }: NodeEvent<"node_chunk" | "node_finished">,
  node: RunNodeReport | undefined,
): number {
  const keys = [executionId, node?.order, kind === "stream-node" ? 0 : undefined];
  const places = keys.map((key) => key !== undefined && outputLists.findPlace(outputs, key));
  return places.find((place) => typeof place === "number") ?? outputs.length;
}

export function upsertLiveOutputEvent(
  outputs: RunOutputReport[],
  event: NodeEvent<"node_chunk">,
  nodes: RunNodeReport[],
): RunOutputReport[] {
  const { executionId, nodeName, chunk, chunkOrder } = event;
  const node = findNode(nodes, executionId);
  const place = findPlace(outputs, event, node);
  const found = outputs[place];
  const payload = found?.output ?? createOutputPayloadForLiveStream();
  const items = isOutputItemChunk(chunk)
    ? applyOutputItemChunk(payload.items, chunk)
    : appendRuntimeOutputItems(
        payload.items,
        formatRuntimeOutputText(chunk),
        chunkOrder === 1,
        executionId,
      );
  return outputLists.put(outputs, place, {
    order: found?.order ?? outputs.length + 1,
    nodeOrder: node?.order ?? found?.nodeOrder ?? outputs.length + 1,
    nodeName,
    executionId,
    output: { ...payload, items },
  });
}

/** The finished output, in place of what its execution has streamed. */
export function finishOutput(
  outputs: RunOutputReport[],
  event: NodeEvent<"node_finished">,
  nodes: RunNodeReport[],
  output: WorkflowOutputPayload,
): RunOutputReport[] {
  const node = findNode(nodes, event.executionId);
  const place = findPlace(outputs, event, node);
  // The report lists outputs as they finish, and others may still stream behind this one.
  const isLast = place >= outputs.length - 1;
  const others = isLast ? outputs : outputs.toSpliced(place, 1);
  const end = isLast ? place : others.length;
  const last = others.findLast((other, index) => index < end && other.executionId === undefined);
  return outputLists.put(others, end, {
    order: (last?.order ?? 0) + 1,
    nodeOrder: node?.order ?? 0,
    nodeName: event.nodeName,
    output,
  });
}
