import { describeError } from "@orvanta/shared/errors";
import { OutputBridgeFailure } from "./execution.ts";
import type { NodeExecutionChunkEvent, NodeExecutionFinishEvent } from "./types.ts";

export interface OutputBridgeHandlers {
  /** Receives every chunk of the child's output nodes. */
  onOutputChunk?(chunk: unknown, event: NodeExecutionChunkEvent): unknown;
  /**
   * Receives what the child's output nodes give without streaming, or what the child returns when it
   * runs no output node; then there is no event.
   */
  onOutput?(output: unknown, event?: NodeExecutionFinishEvent): unknown;
}

/** Hands the output of one child workflow to its caller. */
export interface RunWorkflowOutputBridge {
  onChunk(event: NodeExecutionChunkEvent): Promise<void>;
  onFinish(event: NodeExecutionFinishEvent): Promise<void>;
  onReturn(output: unknown): Promise<void>;
  /** The first failure of a handler. No handler is called after it. */
  readonly failure?: { error: unknown };
}

export function createRunWorkflowOutputBridge(
  handlers: OutputBridgeHandlers,
): RunWorkflowOutputBridge | undefined {
  if (!handlers.onOutputChunk && !handlers.onOutput) return undefined;
  const streamed = new Set<string>();
  let hasOutputNode = false;
  let failure: { error: unknown } | undefined;

  async function callHandler(handler: () => unknown): Promise<void> {
    if (failure) return;
    try {
      await handler();
    } catch (error) {
      failure = { error };
      throw new OutputBridgeFailure(describeError(error), { cause: error });
    }
  }

  return {
    async onChunk(event) {
      if (!isOutputExecution(event)) return;
      hasOutputNode = true;
      streamed.add(event.executionId);
      await callHandler(() => handlers.onOutputChunk?.(event.chunk, event));
    },
    async onFinish(event) {
      if (!isOutputExecution(event)) return;
      hasOutputNode = true;
      if (event.status !== "success" || streamed.has(event.executionId)) return;
      await callHandler(() => handlers.onOutput?.(event.output, event));
    },
    async onReturn(output) {
      if (!hasOutputNode) await callHandler(() => handlers.onOutput?.(output));
    },
    get failure() {
      return failure;
    },
  };
}

export function isOutputExecution(event: { nodeName: string }): boolean {
  return event.nodeName === "output";
}

/** Tells of both failures when a handler failed, whatever became of the child then. */
export function createRunWorkflowCombinedError(
  workflowError: unknown,
  outputBridgeError: unknown,
): Error {
  const message =
    `Workflow failed after output bridge handler failed: ${describeError(outputBridgeError)}; ` +
    `workflow error: ${describeError(workflowError)}`;
  // Users read the innermost message of a cause chain, so the pair of failures carries it too.
  const error = new Error(message, { cause: { message, workflowError, outputBridgeError } });
  error.name = "RunWorkflowOutputBridgeError";
  return error;
}
