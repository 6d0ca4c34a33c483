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
import { KeyedList } from "./keyed-list.ts";
import type { NodeList } from "./nodes.ts";

type NodeEvent<Type> = Extract<RuntimeEvent, { type: Type }>;

/** What still streams is known by its execution, what has finished by its node. */
export type OutputList = KeyedList<RunOutputReport, string | number>;

export function createOutputList(outputs: RunOutputReport[]): OutputList {
  return KeyedList.from(outputs, ({ executionId, nodeOrder }) => executionId ?? nodeOrder);
}

/** An output with the node order 0 belongs to no single execution: whichever streams goes on with it. */
function readOutputKeys(
  { executionId, kind }: NodeEvent<"node_chunk" | "node_finished">,
  node: RunNodeReport | undefined,
): (string | number)[] {
  const keys = [executionId, node?.order, kind === "stream-node" ? 0 : undefined];
  return keys.filter((key) => key !== undefined);
}

export function upsertLiveOutputEvent(
  outputs: OutputList,
  event: NodeEvent<"node_chunk">,
  nodes: NodeList,
): OutputList {
  const { executionId, nodeName, chunk, chunkOrder } = event;
  const node = nodes.find(executionId);
  const places = readOutputKeys(event, node).map((key) => outputs.findPlace(key));
  const place = places.find((known) => known !== undefined) ?? outputs.length;
  const found = outputs.at(place);
  const payload = found?.output ?? createOutputPayloadForLiveStream();
  const items = isOutputItemChunk(chunk)
    ? applyOutputItemChunk(payload.items, chunk)
    : appendRuntimeOutputItems(
        payload.items,
        formatRuntimeOutputText(chunk),
        chunkOrder === 1,
        executionId,
      );
  return outputs.put(place, {
    order: found?.order ?? (outputs.last?.order ?? 0) + 1,
    nodeOrder: node?.order ?? found?.nodeOrder ?? outputs.length + 1,
    nodeName,
    executionId,
    output: { ...payload, items },
  });
}

/** The finished output, in place of what its execution has streamed. */
export function finishOutput(
  outputs: OutputList,
  event: NodeEvent<"node_finished">,
  nodes: NodeList,
  output: WorkflowOutputPayload,
): OutputList {
  const node = nodes.find(event.executionId);
  // The report lists outputs as they finish, and others may still stream behind this one.
  const others = readOutputKeys(event, node).reduce(
    (list, key) => list.remove(key),
    outputs.dropOldest(({ executionId }) => executionId !== undefined),
  );
  const last = findLastFinished(others);
  return others.put(others.length, {
    order: (last?.order ?? 0) + 1,
    nodeOrder: node?.order ?? 0,
    nodeName: event.nodeName,
    output,
  });
}

/** Few outputs stream at once. */
function findLastFinished(outputs: OutputList): RunOutputReport | undefined {
  let place = outputs.length - 1;
  while (outputs.at(place)?.executionId !== undefined) place -= 1;
  return outputs.at(place);
}
