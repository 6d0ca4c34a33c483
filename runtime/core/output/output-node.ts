/*
 * Provides the two nodes that show results to the user, one for a finished value and one for a
 * stream of chunks. The plain node returns its input, passed through `format` if there is one. The
 * stream node hands out the chunks of the caller's `stream` and, once they are collected, has
 * `format` build the output from them. `createOutputNode` picks the class from the options.
 */
import {
  createOutputStreamAccumulator,
  type WorkflowOutputStreamAccumulator,
  type WorkflowOutputStreamChunk,
} from "@orvanta/shared/output-items";
import { BaseNode, BaseStreamNode } from "../nodes/index.ts";
import type { WorkflowContext } from "../run/context.ts";

interface CommonOptions {
  name?: string;
  historyLimit?: number;
  metadata?: Record<string, unknown>;
}

export interface OutputNodeOptions<Input = unknown, Output = Input> extends CommonOptions {
  format?(input: Input, context: WorkflowContext): Output | Promise<Output>;
}

export interface OutputStreamNodeOptions<Input = unknown, Output = unknown> extends CommonOptions {
  stream(
    input: Input,
    context: WorkflowContext,
  ): AsyncIterable<WorkflowOutputStreamChunk> | Iterable<WorkflowOutputStreamChunk>;
  format(
    stream: WorkflowOutputStreamAccumulator,
    input: Input,
    context: WorkflowContext,
  ): Output | Promise<Output>;
}

/** Shows its output to the user: every successful execution becomes one entry of the run's outputs. */
export class OutputNode<Input = unknown, Output = Input> extends BaseNode<Input, Output> {
  readonly #format?: OutputNodeOptions<Input, Output>["format"];

  constructor(options: OutputNodeOptions<Input, Output> = {}) {
    super({ ...options, name: options.name ?? "output", standardName: "output" });
    // Kept apart from the options object, so `this` inside a `format` written as a method is the
    // node, not the options.
    this.#format = options.format;
  }

  execute(input: Input, context: WorkflowContext): Output | Promise<Output> {
    return this.#format ? this.#format(input, context) : (input as unknown as Output);
  }
}

/** An output node whose chunks the user sees as they come. */
export class OutputStreamNode<Input = unknown, Output = unknown> extends BaseStreamNode<
  Input,
  WorkflowOutputStreamChunk,
  Output
> {
  /**
   * The whole object is kept and its methods are called on it, so `stream` and `format` can reach
   * each other through `this`.
   */
  readonly #options: OutputStreamNodeOptions<Input, Output>;

  constructor(options: OutputStreamNodeOptions<Input, Output>) {
    super({ ...options, name: options.name ?? "output", standardName: "output" });
    this.#options = options;
  }

  createStream(input: Input, context: WorkflowContext) {
    return this.#options.stream(input, context);
  }

  override finalize(
    chunks: WorkflowOutputStreamChunk[],
    context: WorkflowContext,
    input: Input,
  ): Output | Promise<Output> {
    // The collected chunks are gathered in an accumulator first, so `format` reads the stream as a
    // whole. Note the changed order: input before context.
    return this.#options.format(createOutputStreamAccumulator(chunks), input, context);
  }
}

export function createOutputNode<Input = unknown, Output = unknown>(
  options: OutputStreamNodeOptions<Input, Output>,
): OutputStreamNode<Input, Output>;
export function createOutputNode<Input = unknown, Output = Input>(
  options?: OutputNodeOptions<Input, Output>,
): OutputNode<Input, Output>;
export function createOutputNode(options: OutputNodeOptions | OutputStreamNodeOptions = {}) {
  // The presence of the `stream` key decides, not its value. Without options the result is a plain
  // node that returns its input.
  return "stream" in options ? new OutputStreamNode(options) : new OutputNode(options);
}
