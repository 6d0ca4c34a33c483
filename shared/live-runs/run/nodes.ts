/** The node executions of a live run. */
import { measureDuration } from "../../records/index.ts";
import type { WorkflowRunStatus } from "orvanta";
import type { RunNodeReport, RuntimeEvent } from "../types.ts";
import { dropOldest, KeyedLists } from "./lists.ts";

type NodeEvent<Type> = Extract<RuntimeEvent, { type: Type }>;

const nodeLists = new KeyedLists(({ executionId }: RunNodeReport) => executionId);

export function findNode(nodes: RunNodeReport[], executionId: string): RunNodeReport | undefined {
  return nodeLists.find(nodes, executionId);
}

/** The list with the node at its old place, or behind the others. */
function putNode(nodes: RunNodeReport[], node: RunNodeReport): RunNodeReport[] {
  const place = nodeLists.findPlace(nodes, node.executionId);
  if (place !== undefined) return nodeLists.put(nodes, place, node);
  const latest = dropOldest(nodes, isRunning);
  return nodeLists.put(latest, latest.length, node);
}

/** An execution that has finished is not opened again. */
export function startNode(nodes: RunNodeReport[], event: NodeEvent<"node_started">) {
  const found = findNode(nodes, event.executionId);
  if (found && found.status !== "running") return nodes;
  const { executionId, nodeName: name, kind, metadata, startedAt } = event;
  const order = found?.order ?? readNextOrder(nodes);
  const started = {
    order,
    executionId,
    name,
    kind,
    metadata,
    status: "running",
    startedAt,
  } as const;
  return putNode(nodes, { ...found, ...started });
}

function readNextOrder(nodes: RunNodeReport[]): number {
  return (nodes.at(-1)?.order ?? 0) + 1;
}

/** What the node was given is left out: nobody reads it here, and it can be large. */
export function finishNode(
  nodes: RunNodeReport[],
  event: NodeEvent<"node_finished">,
): RunNodeReport[] {
  const found = findNode(nodes, event.executionId);
  return putNode(nodes, {
    ...found,
    order: found?.order ?? readNextOrder(nodes),
    executionId: event.executionId,
    name: event.nodeName,
    kind: event.kind,
    metadata: event.metadata,
    status: event.status,
    startedAt: event.startedAt,
    endedAt: event.endedAt,
    durationMs: event.durationMs,
    output: event.output,
    error: event.error,
    executionInfo: event.executionInfo,
  });
}

/** Closes what was still running when the run ended. */
export function finalizeRunningRuntimeNodes(
  nodes: RunNodeReport[],
  runStatus: WorkflowRunStatus,
  endedAt: string,
): RunNodeReport[] {
  if (!nodes.some(isRunning)) return nodes;
  const status = runStatus === "success" ? "success" : "failed";
  return nodes.map((node) => {
    if (!isRunning(node)) return node;
    const durationMs = measureDuration(node.startedAt, endedAt, node.durationMs);
    return { ...node, status, endedAt: node.endedAt ?? endedAt, durationMs };
  });
}

function isRunning(node: RunNodeReport): boolean {
  return node.status === "running";
}
