import type { WorkflowContext } from "../run/context.ts";
import { NodeExecutionStore } from "./execution-store.ts";
import type { WorkflowNode, WorkflowStreamNode } from "./types.ts";

/** A node that turns one input into one output. Workflow programs run it with `workflow.runNode`. */
export abstract class BaseNode<Input = unknown, Output = unknown>
  extends NodeExecutionStore
  implements WorkflowNode<Input, Output>
{
  async run(input: Input, context: WorkflowContext): Promise<Output> {
    this.beginExecution();
    try {
      const output = await this.execute(input, context);
      this.completeExecution();
      return output;
    } catch (failure) {
      this.failExecution(failure);
      throw failure;
    }
  }

  abstract execute(input: Input, context: WorkflowContext): Output | Promise<Output>;
}

/**
 * A node that yields its result piece by piece. Workflow programs run it with
 * `workflow.runStreamNode`; a subclass with `finalize` turns all pieces into an output.
 */
export abstract class BaseStreamNode<Input = unknown, Chunk = unknown, Output = unknown>
  extends NodeExecutionStore
  implements WorkflowStreamNode<Input, Chunk, Output>
{
  async *stream(input: Input, context: WorkflowContext): AsyncGenerator<Chunk, void, undefined> {
    this.beginExecution();
    try {
      yield* this.createStream(input, context);
      this.completeExecution();
    } catch (failure) {
      this.failExecution(failure);
      throw failure;
    } finally {
      // Whoever reads the chunks has stopped before the end.
      if (this.status === "running") this.cancelExecution();
    }
  }

  abstract createStream(
    input: Input,
    context: WorkflowContext,
  ): AsyncIterable<Chunk> | Iterable<Chunk>;

  finalize?(chunks: Chunk[], context: WorkflowContext, input: Input): Output | Promise<Output>;
}
