/*
 * Runs one node, plain or streaming, as an execution that the context's hooks can follow. Both
 * runners take the same path: they note the caller's place, give up a turn if one is due, check
 * for an abort, report the start, run the node and report its end. The execution returned by the
 * start is handed on to the later reports and ties them together. A failure inside the node is
 * turned into a WorkflowError, reported unless it is an interruption, and thrown to the caller.
 */
import { WorkflowError, toWorkflowError } from "../../base/errors/index.ts";
import type { WorkflowNode, WorkflowNodeBase, WorkflowStreamNode } from "../nodes/types.ts";
import type { WorkflowContext } from "../run/context.ts";
import { readCallPlace } from "./call-place.ts";
import {
  callHook,
  finishNodeExecution,
  startNodeExecution,
  throwIfContextAborted,
} from "./execution.ts";
import { giveTurn, isTurnDue } from "./turns.ts";
import type { NodeExecutionEvent } from "./types.ts";

export interface WorkflowStreamNodeResult<Output = unknown, Chunk = unknown> {
  chunks: Chunk[];
  /**
   * Absent, not merely undefined, when the node has no finalize.
   */
  output?: Output;
}

/** Runs a node as one reported execution and returns its output. */
export async function runNode<Input, Output>(
  node: WorkflowNode<Input, Output>,
  input: Input,
  context: WorkflowContext,
): Promise<Output> {
  // Comes before the first await, while the caller is still on the stack.
  const callPlace = readCallPlace();
  const name = readNodeName(node);
  if (isTurnDue()) await giveTurn();
  // Stands before the start and outside the try, so that a run already aborted reports no
  // execution at all.
  throwIfContextAborted(context, name);
  const execution = await startNodeExecution(context, name, "node", node.metadata, callPlace);
  try {
    // Catches an abort that came while the start was being reported; the node's own code is then
    // not entered.
    throwIfContextAborted(context, name);
    if (typeof node.run !== "function") throw createWrongCallError(node);
    const output = await node.run(input, context);
    // Inside the try because reporting can fail too: when a calling workflow's onOutput handler
    // throws, the execution ends as failed.
    await finishNode(node, context, execution, { status: "success", input, output });
    return output;
  } catch (failure) {
    // These values are for foreign failures. An error that already is an abort or a question keeps
    // its type, and failNode depends on that.
    const error = toWorkflowError(failure, {
      type: "node_execution",
      message: `Node "${name}" failed.`,
      nodeName: name,
    });
    throw await failNode(node, context, execution, input, error);
  }
}

/**
 * Runs a stream node and reports each chunk as it comes. The node is asked for the next chunk only
 * when the observers have finished with the last one.
 */
export async function runStreamNode<Input, Chunk, Output>(
  node: WorkflowStreamNode<Input, Chunk, Output>,
  input: Input,
  context: WorkflowContext,
): Promise<WorkflowStreamNodeResult<Output, Chunk>> {
  const callPlace = readCallPlace();
  const name = readNodeName(node);
  if (isTurnDue()) await giveTurn();
  throwIfContextAborted(context, name);
  const execution = await startNodeExecution(
    context,
    name,
    "stream-node",
    node.metadata,
    callPlace,
  );
  try {
    throwIfContextAborted(context, name);
    if (typeof node.stream !== "function") throw createWrongCallError(node);
    const chunks: Chunk[] = [];
    for await (const chunk of node.stream(input, context)) {
      if (isTurnDue()) await giveTurn();
      // Throwing from the loop body drops this chunk and makes for await close the source, so the
      // generator's finally blocks run.
      throwIfContextAborted(context, name);
      chunks.push(chunk);
      // Taken after the push, so the first chunk has order 1.
      const chunkOrder = chunks.length;
      const timestamp = new Date();
      await callHook(context, "onNodeChunk", { ...execution, chunk, chunkOrder, timestamp });
    }
    // Without finalize this is undefined, and spreading it below adds no output key.
    const result = node.finalize && { output: await node.finalize(chunks, context, input) };
    await finishNode(node, context, execution, { status: "success", input, ...result });
    return { chunks, ...result };
  } catch (failure) {
    const error = toWorkflowError(failure, {
      type: "stream_interrupted",
      message: `Stream node "${name}" failed.`,
      nodeName: name,
    });
    throw await failNode(node, context, execution, input, error);
  }
}

/** Tells the call that the node is made for. */
function createWrongCallError(node: Partial<WorkflowNode & WorkflowStreamNode>): WorkflowError {
  const { name } = node;
  const advice = node.stream
    ? `streams: run it with workflow.runStreamNode`
    : node.run
      ? `doesn't stream: run it with workflow.runNode`
      : `has neither "run" nor "stream"`;
  return new WorkflowError({ type: "node_execution", message: `Node "${name}" ${advice}.` });
}

/**
 * A standardName that is a string goes before name, so events may carry another name than the
 * node's own.
 */
function readNodeName(node: WorkflowNodeBase): string {
  return typeof node.standardName === "string" ? node.standardName : node.name;
}

async function finishNode(
  node: WorkflowNodeBase,
  context: WorkflowContext,
  execution: NodeExecutionEvent,
  end: Omit<Parameters<typeof finishNodeExecution>[2], "executionInfo">,
): Promise<void> {
  // Read after the node has run, so the info can reflect what happened during the run.
  const executionInfo = node.getExecutionInfo?.();
  await finishNodeExecution(context, execution, { ...end, executionInfo });
}

/** Reports the failure and gives it back. A node that pauses or meets an abort stays running. */
async function failNode(
  node: WorkflowNodeBase,
  context: WorkflowContext,
  execution: NodeExecutionEvent,
  input: unknown,
  error: WorkflowError,
): Promise<WorkflowError> {
  const isInterrupted = error.type === "user_input_required" || error.type === "execution_aborted";
  const end = { status: "failed", input, error } as const;
  // An interrupted node gets no finish report, but its error still goes back to the runner, which
  // throws it.
  if (!isInterrupted) await finishNode(node, context, execution, end);
  return error;
}
