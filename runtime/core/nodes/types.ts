/*
 * Declares the shapes through which the runtime and its nodes meet; there is no code that runs. A
 * node shares the common base and then offers either `run`, for one result, or `stream`, for
 * chunks that `finalize` may turn into an output.
 */
import type { WorkflowContext } from "../run/context.ts";

export type NodeExecutionStatus = "idle" | "running" | "success" | "failed" | "cancelled";

export interface WorkflowNodeMetadata {
  type: string;
  title: string;
  version: string;
}

export interface NodeExecutionLog {
  message: string;
  timestamp: Date;
  metadata?: Record<string, unknown>;
}

export interface SerializedNodeError {
  name?: string;
  message: string;
  stack?: string;
}

export interface NodeExecutionErrorLog extends NodeExecutionLog {
  error?: SerializedNodeError;
}

/** What a node tells about its own latest execution. */
export interface NodeExecutionInfo {
  name: string;
  status: NodeExecutionStatus;
  startedAt?: Date;
  endedAt?: Date;
  durationMs?: number;
  successLogs: NodeExecutionLog[];
  errorLogs: NodeExecutionErrorLog[];
}

/** What the runtime asks of any node object; deriving from the node bases is not required. */
export interface WorkflowNodeBase {
  name: string;
  standardName?: string;
  metadata?: Record<string, unknown> | WorkflowNodeMetadata;
  /**
   * Optional, so a caller must cope with nodes that report nothing about themselves.
   */
  getExecutionInfo?(): NodeExecutionInfo;
}

export interface WorkflowNode<Input = unknown, Output = unknown> extends WorkflowNodeBase {
  run(input: Input, context: WorkflowContext): Output | Promise<Output>;
}

export interface WorkflowStreamNode<
  Input = unknown,
  Chunk = unknown,
  Output = unknown,
> extends WorkflowNodeBase {
  stream(input: Input, context: WorkflowContext): AsyncIterable<Chunk> | Iterable<Chunk>;
  /**
   * The input comes last here, after the context, unlike in `stream`. An implementation may leave
   * the method out.
   */
  finalize?(chunks: Chunk[], context: WorkflowContext, input: Input): Output | Promise<Output>;
}
