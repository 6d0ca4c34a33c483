/** The node executions of a live run. */
import type { RuntimeEvent } from "../../output/index.ts";
import { measureDuration } from "../../records/index.ts";
import type { RunNodeReport, WorkflowRunStatus } from "../types.ts";
import { KeyedLists } from "./lists.ts";

type NodeEvent<Type> = Extract<RuntimeEvent, { type: Type }>;

const nodeLists = new KeyedLists(({ executionId }: RunNodeReport) => executionId);

export function findNode(nodes: RunNodeReport[], executionId: string): RunNodeReport | undefined {
  return nodeLists.find(nodes, executionId);
}

/** The list with the node at its old place, or behind the others. */
function putNode(nodes: RunNodeReport[], node: RunNodeReport): RunNodeReport[] {
  return nodeLists.put(nodes, nodeLists.findPlace(nodes, node.executionId) ?? nodes.length, node);
}

/** An execution that has finished is not opened again. */
export function startNode(nodes: RunNodeReport[], event: NodeEvent<"node_started">) {
  const found = findNode(nodes, event.executionId);
  if (found && found.status !== "running") return nodes;
  const { executionId, nodeName: name, kind, metadata, startedAt } = event;
  const order = found?.order ?? nodes.length + 1;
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

/** What the node was given is left out: nobody reads it here, and it can be large. */
export function finishNode(
  nodes: RunNodeReport[],
  event: NodeEvent<"node_finished">,
): RunNodeReport[] {
  const found = findNode(nodes, event.executionId);
  return putNode(nodes, {
    ...found,
    order: found?.order ?? nodes.length + 1,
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
