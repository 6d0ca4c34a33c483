/*
 * Provides a node that hands its input on, through an optional parser. The parser may return a
 * promise, which the inherited `run` awaits, so a parser that throws or rejects is recorded as a
 * failed execution.
 */
import type { WorkflowContext } from "../run/context.ts";
import { BaseNode } from "./base-node.ts";

export interface InputNodeOptions<Input = unknown, Output = Input> {
  name?: string;
  parse?(input: Input, context: WorkflowContext): Output | Promise<Output>;
  historyLimit?: number;
  metadata?: Record<string, unknown>;
}

/** Passes the run's input on, parsed when the author gives a parser. */
export class InputNode<Input = unknown, Output = Input> extends BaseNode<Input, Output> {
  readonly #parse?: InputNodeOptions<Input, Output>["parse"];

  constructor(options: InputNodeOptions<Input, Output> = {}) {
    // The names come after the spread so that they win; "input" stays the standard name even when
    // the author renames the node.
    super({ ...options, name: options.name ?? "input", standardName: "input" });
    this.#parse = options.parse;
  }

  execute(input: Input, context: WorkflowContext): Output | Promise<Output> {
    // Without a parser the value goes out unchanged, and the cast holds only if `Output` was left
    // equal to `Input`.
    return this.#parse ? this.#parse(input, context) : (input as unknown as Output);
  }
}

export function createInputNode<Input = unknown, Output = Input>(
  options?: InputNodeOptions<Input, Output>,
): InputNode<Input, Output> {
  return new InputNode(options);
}
