/*
 * Connects nodes to a model provider, once for a complete answer and once for a stream. Both find
 * the provider through the run's context, build the request with the author's `mapInput`, and
 * leave recording of the execution to their base class. The complete answer can be reshaped by
 * `mapOutput`; the streamed one is passed on chunk by chunk, and `finalize` joins its text
 * afterwards.
 */
import { getLLMProvider } from "../../../stores/models/index.ts";
import type {
  WorkflowLLMChatInput,
  WorkflowLLMChatResult,
  WorkflowLLMProviderSource,
  WorkflowLLMStreamChunk,
} from "../../../stores/models/types.ts";
import type { WorkflowContext } from "../../run/context.ts";
import { BaseNode, BaseStreamNode } from "../index.ts";

type MaybePromise<T> = T | Promise<T>;

export interface LLMStreamNodeOptions<Input = unknown> {
  name?: string;
  /** What serves the node, unless the run points it at another provider. */
  provider?: WorkflowLLMProviderSource;
  /**
   * Called once per execution. If it throws or rejects, the model is not asked and the execution
   * fails.
   */
  mapInput(input: Input, context: WorkflowContext): MaybePromise<WorkflowLLMChatInput>;
  historyLimit?: number;
  metadata?: Record<string, unknown>;
}

export interface LLMNodeOptions<
  Input = unknown,
  Output = WorkflowLLMChatResult,
> extends LLMStreamNodeOptions<Input> {
  mapOutput?(
    output: WorkflowLLMChatResult,
    input: Input,
    context: WorkflowContext,
  ): MaybePromise<Output>;
}

/** Asks a model for one complete answer. */
export class LLMNode<Input = unknown, Output = WorkflowLLMChatResult> extends BaseNode<
  Input,
  Output
> {
  readonly #options: LLMNodeOptions<Input, Output>;

  constructor(options: LLMNodeOptions<Input, Output>) {
    super({ ...options, name: options.name ?? "llm", standardName: "llm" });
    this.#options = options;
  }

  async execute(input: Input, context: WorkflowContext): Promise<Output> {
    const { provider, mapOutput } = this.#options;
    // The provider is looked up before the input is mapped, so a failing lookup ends the execution
    // before `mapInput` runs. It goes by the node's own name, which the author can choose, not by
    // the shared standard name.
    const model = getLLMProvider(context, this.name, provider);
    const answer = await model.chat(await createChatInput(this.#options, input, context));
    // Without `mapOutput` the model's result is returned as it is; the cast is right only while
    // `Output` keeps its default.
    return mapOutput ? mapOutput(answer, input, context) : (answer as unknown as Output);
  }
}

/** Asks a model for an answer that arrives piece by piece; the output is the whole text. */
export class LLMStreamNode<Input = unknown> extends BaseStreamNode<
  Input,
  WorkflowLLMStreamChunk,
  string
> {
  readonly #options: LLMStreamNodeOptions<Input>;

  constructor(options: LLMStreamNodeOptions<Input>) {
    super({ ...options, name: options.name ?? "llm-stream", standardName: "llm-stream" });
    this.#options = options;
  }

  async *createStream(
    input: Input,
    context: WorkflowContext,
  ): AsyncGenerator<WorkflowLLMStreamChunk, void, undefined> {
    const model = getLLMProvider(context, this.name, this.#options.provider);
    // Delegating with `yield*` also hands on an early stop: when the reader quits, the provider's
    // stream is asked to return and can clean up.
    yield* model.stream(await createChatInput(this.#options, input, context));
  }

  /**
   * Chunks of other types add nothing: text deltas "Hel" and "lo" with another chunk between them
   * give "Hello". No chunks give an empty string.
   */
  override finalize(chunks: WorkflowLLMStreamChunk[]): string {
    return chunks.map((chunk) => (chunk.type === "text-delta" ? chunk.text : "")).join("");
  }
}

/** The run's signal always goes with the request, so that an aborted run cancels it. */
async function createChatInput<Input>(
  options: LLMStreamNodeOptions<Input>,
  input: Input,
  context: WorkflowContext,
): Promise<WorkflowLLMChatInput> {
  // Stands after the spread, so a signal that `mapInput` returned is replaced by the run's own.
  return { ...(await options.mapInput(input, context)), abortSignal: context.abortSignal };
}

export function createLLMNode<Input = unknown, Output = WorkflowLLMChatResult>(
  options: LLMNodeOptions<Input, Output>,
): LLMNode<Input, Output> {
  return new LLMNode(options);
}

export function createLLMStreamNode<Input = unknown>(
  options: LLMStreamNodeOptions<Input>,
): LLMStreamNode<Input> {
  return new LLMStreamNode(options);
}
