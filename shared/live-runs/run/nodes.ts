/** The node executions of a live run. */
import { isRecord } from "../../json/index.ts";
import { measureDuration } from "../../records/index.ts";
import type { WorkflowRunStatus } from "orvanta";
import type { RunNodeReport, RuntimeEvent } from "../types.ts";
import { KeyedList } from "./keyed-list.ts";

type NodeEvent<Type> = Extract<RuntimeEvent, { type: Type }>;

/** By the id of their execution. */
export type NodeList = KeyedList<RunNodeReport, string>;

export function createNodeList(nodes: RunNodeReport[]): NodeList {
  return KeyedList.from(nodes, ({ executionId }) => executionId);
}

/** The list with the node at its old place, where it may have had another id, or behind the others. */
function putNode(nodes: NodeList, node: RunNodeReport, oldId = node.executionId): NodeList {
  const place = nodes.findPlace(oldId);
  if (place !== undefined) return nodes.put(place, node);
  const latest = nodes.dropOldest(isRunning);
  return latest.put(latest.length, node);
}

/** An execution that has finished is not opened again. */
export function startNode(nodes: NodeList, event: NodeEvent<"node_started">): NodeList {
  const found = nodes.find(event.executionId);
  if (found && found.status !== "running") return nodes;
  const { executionId, nodeName: name, kind, metadata, startedAt } = event;
  const { location, isInCalledWorkflow } = event;
  const order = found?.order ?? readNextOrder(nodes);
  const started = {
    order,
    executionId,
    name,
    kind,
    metadata,
    location,
    isInCalledWorkflow,
    status: "running",
    startedAt,
  } as const;
  return putNode(nodes, { ...found, ...started });
}

function readNextOrder(nodes: NodeList): number {
  return (nodes.last?.order ?? 0) + 1;
}

/** `isResumed` tells that the run has gone on after an answer. */
export function finishNode(
  nodes: NodeList,
  event: NodeEvent<"node_finished">,
  isResumed: boolean,
): NodeList {
  const found =
    nodes.find(event.executionId) ?? (isResumed ? findInterrupted(nodes, event) : undefined);
  const order = found?.order ?? readNextOrder(nodes);
  const finished: RunNodeReport = {
    ...found,
    order,
    executionId: event.executionId,
    name: event.nodeName,
    kind: event.kind,
    metadata: event.metadata,
    location: event.location ?? found?.location,
    status: event.status,
    startedAt: event.startedAt,
    endedAt: event.endedAt,
    durationMs: event.durationMs,
    startedByEnd: Math.max(order, nodes.last?.order ?? 0),
    input: event.input,
    output: event.output,
    error: event.error,
    executionInfo: event.executionInfo,
  };
  return putNode(nodes, finished, found?.executionId);
}

/**
 * After an answer, the steps around the question end in another process than the one that began them, so
 * under new ids. They end from the inside out.
 */
function findInterrupted(
  nodes: NodeList,
  { nodeName, location }: NodeEvent<"node_finished">,
): RunNodeReport | undefined {
  const isSame = (node: RunNodeReport) =>
    node.name === nodeName && isSamePlace(node.location, location);
  return nodes.toArray().findLast((node) => isRunning(node) && isSame(node));
}

/**
 * Questions may be asked side by side. Where a place is missing, it may be any; and before the answer, an edit may
 * have moved the call.
 */
function isSamePlace(a: RunNodeReport["location"], b: RunNodeReport["location"]): boolean {
  if (!a || !b) return true;
  if (a.file !== b.file) return false;
  return a.call && b.call ? a.call === b.call : a.line === b.line && a.column === b.column;
}

/** With its answer, the steps that had failed with a question are under way again. */
export function reopenAskingNodes(nodes: RunNodeReport[], requestId?: string): RunNodeReport[] {
  const isAsking = ({ error }: RunNodeReport) =>
    error?.type === "user_input_required" && readAskedId(error.metadata) === requestId;
  if (!nodes.some(isAsking)) return nodes;
  return nodes.map((node) => {
    if (!isAsking(node)) return node;
    const { order, executionId, name, kind, metadata, startedAt } = node;
    const { location, isInCalledWorkflow } = node;
    const call = { order, executionId, name, kind, metadata, location, isInCalledWorkflow };
    return { ...call, startedAt, status: "running" };
  });
}

function readAskedId(metadata?: Record<string, unknown>): unknown {
  return isRecord(metadata?.request) ? metadata.request.requestId : undefined;
}

/** Closes what was still running when the run ended. */
export function finalizeRunningRuntimeNodes(
  nodes: RunNodeReport[],
  runStatus: WorkflowRunStatus,
  endedAt: string,
): RunNodeReport[] {
  if (!nodes.some(isRunning)) return nodes;
  const status = runStatus === "success" ? "success" : "failed";
  const startedByEnd = nodes.at(-1)!.order;
  return nodes.map((node) => {
    if (!isRunning(node)) return node;
    const durationMs = measureDuration(node.startedAt, endedAt, node.durationMs);
    return { ...node, status, endedAt: node.endedAt ?? endedAt, durationMs, startedByEnd };
  });
}

function isRunning(node: RunNodeReport): boolean {
  return node.status === "running";
}
