import type { WorkflowError } from "../../base/errors/index.ts";
import type { CallPlace } from "./call-place.ts";

export type { CallPlace };

/** "node" for plain nodes, "stream-node" for streaming ones, "branch-node" for control flow. */
export type NodeExecutionKind = "node" | "stream-node" | "branch-node";

export interface NodeExecutionEvent {
  executionId: string;
  nodeName: string;
  kind: NodeExecutionKind;
  metadata?: Record<string, unknown>;
  startedAt: Date;
  callPlace?: CallPlace;
  /** Set on what runs inside a workflow that another one calls. */
  isInCalledWorkflow?: true;
}

export interface NodeExecutionChunkEvent extends NodeExecutionEvent {
  chunk: unknown;
  /** 1 for the first chunk of an execution. */
  chunkOrder: number;
  timestamp: Date;
}

export interface NodeExecutionFinishEvent extends NodeExecutionEvent {
  status: "success" | "failed";
  endedAt: Date;
  durationMs: number;
  input: unknown;
  output?: unknown;
  error?: WorkflowError;
  executionInfo?: unknown;
  /** Set on the output nodes of a child workflow whose output is hidden. */
  outputVisibility?: "hidden";
}

/** Observers of node executions; each may return something to wait for. */
export interface NodeExecutionHooks {
  onNodeStart?(event: NodeExecutionEvent): unknown;
  onNodeChunk?(event: NodeExecutionChunkEvent): unknown;
  onNodeSuccess?(event: NodeExecutionFinishEvent): unknown;
  onNodeError?(event: NodeExecutionFinishEvent): unknown;
  onNodeFinish?(event: NodeExecutionFinishEvent): unknown;
}
