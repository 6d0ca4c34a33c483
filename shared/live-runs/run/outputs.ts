/** The outputs of a live run: each grows while it streams and ends as the report will list it. */
import {
  appendRuntimeOutputItems,
  applyOutputItemChunk,
  createOutputPayloadForLiveStream,
  formatRuntimeOutputText,
  isOutputItemChunk,
  type WorkflowOutputPayload,
} from "../output/index.ts";
import type { RunNodeReport, RunOutputReport, RuntimeEvent } from "../types.ts";
import { dropOldest, KeyedLists } from "./lists.ts";
import { findNode } from "./nodes.ts";

type NodeEvent<Type> = Extract<RuntimeEvent, { type: Type }>;

/** What still streams is known by its execution, what has finished by its node. */
const outputLists = new KeyedLists(
  ({ executionId, nodeOrder }: RunOutputReport): string | number => executionId ?? nodeOrder,
);

/** An output with the node order 0 belongs to no single execution: whichever streams goes on with it. */
function readOutputKeys(
  { executionId, kind }: NodeEvent<"node_chunk" | "node_finished">,
  node: RunNodeReport | undefined,
): (string | number)[] {
  const keys = [executionId, node?.order, kind === "stream-node" ? 0 : undefined];
  return keys.filter((key) => key !== undefined);
}

export function upsertLiveOutputEvent(
  outputs: RunOutputReport[],
  event: NodeEvent<"node_chunk">,
  nodes: RunNodeReport[],
): RunOutputReport[] {
  const { executionId, nodeName, chunk, chunkOrder } = event;
  const node = findNode(nodes, executionId);
  const places = readOutputKeys(event, node).map((key) => outputLists.findPlace(outputs, key));
  const place = places.find((known) => known !== undefined) ?? outputs.length;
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
    order: found?.order ?? (outputs.at(-1)?.order ?? 0) + 1,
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
  // The report lists outputs as they finish, and others may still stream behind this one.
  const others = readOutputKeys(event, node).reduce(
    (list, key) => outputLists.remove(list, key),
    dropOldest(outputs, ({ executionId }) => executionId !== undefined),
  );
  const last = others.findLast((other) => other.executionId === undefined);
  return outputLists.put(others, others.length, {
    order: (last?.order ?? 0) + 1,
    nodeOrder: node?.order ?? 0,
    nodeName: event.nodeName,
    output,
  });
}
