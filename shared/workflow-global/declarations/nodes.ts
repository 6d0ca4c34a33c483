/** Nodes, timers, questions to the user and control flow. */
export const NODE_DECLARATIONS = `
declare type WorkflowNodeMetadataInput = Record<string, unknown>;

/**
 * Built by the create... members, or an object of your own: with "run" for runNode, with "stream" for
 * runStreamNode.
 */
declare interface WorkflowNode<Input, Output> {
  name: string;
  run?(input: Input, context: WorkflowContext): Output | Promise<Output>;
  stream?(input: Input, context: WorkflowContext): AsyncIterable<unknown> | Iterable<unknown>;
  /** The output, once the stream has ended. */
  finalize?(chunks: any[], context: WorkflowContext, input: Input): Output | Promise<Output>;
}

declare interface WorkflowStreamNodeResult<Output> {
  output?: Output;
  chunks: unknown[];
}

declare type WorkflowTimerStatus = "running" | "success" | "failed" | "cleared";

declare interface WorkflowTimerPayload extends WorkflowPayload {
  timerId: string;
  title: string;
  startedAt: string;
  metadata?: Record<string, unknown>;
}

declare interface WorkflowTimerRecord extends WorkflowTimerPayload {
  status: WorkflowTimerStatus;
  endedAt?: string;
  durationMs?: number;
  message?: string;
}

declare interface WorkflowTimerNodeInput {
  title?: string;
  timerId?: string;
  metadata?: Record<string, unknown>;
}

declare interface WorkflowTimerNodeOptions extends WorkflowNodeSettings {
  title?: string;
}

declare interface WorkflowTimerFinishOptions {
  status?: "success" | "failed";
  message?: string;
  metadata?: Record<string, unknown>;
}

declare interface WorkflowTimerContext {
  start(input?: WorkflowTimerNodeInput): Promise<WorkflowTimerPayload>;
  finish(
    input: WorkflowTimerFinishOptions & { timer: WorkflowTimerPayload | string },
  ): Promise<WorkflowTimerRecord>;
  getTimers(): WorkflowTimerRecord[];
}

declare interface WorkflowUserInputRequestDefinition {
  title?: string;
  description?: string;
  params?: readonly WorkflowRunParamDefinition[];
  defaultValues?: Record<string, unknown>;
}

declare interface WorkflowUserInputPayload extends WorkflowPayload {
  requestId: string;
  /** By parameter name, in the form that the parameter's type gives them. */
  values: Record<string, any>;
  submittedAt: string;
}

declare interface WorkflowUserInputNodeOptions<
  Input,
  Output = WorkflowUserInputPayload,
> extends WorkflowUserInputRequestDefinition, WorkflowNodeSettings {
  resolveRequest?(
    input: Input,
    context: WorkflowContext,
  ):
    | WorkflowUserInputRequestDefinition
    | undefined
    | Promise<WorkflowUserInputRequestDefinition | undefined>;
  /** Asking again in one run needs an id of its own, the same whenever the run starts anew. */
  createRequestId?(
    input: Input,
    context: WorkflowContext,
  ): string | undefined | Promise<string | undefined>;
  format?(
    payload: WorkflowUserInputPayload,
    input: Input,
    context: WorkflowContext,
  ): Output | Promise<Output>;
}

declare interface WorkflowRunIfBranch<Input, Result> {
  label?: string;
  description?: string;
  condition(input: Input, context: WorkflowContext): unknown;
  run(input: Input, context: WorkflowContext): Result | Promise<Result>;
}

declare interface WorkflowRunIfOptions<Input, Result> {
  name?: string;
  metadata?: WorkflowNodeMetadataInput;
  /** Tried in order; the first whose condition is true runs. */
  branches: WorkflowRunIfBranch<Input, Result>[];
  else?: Omit<WorkflowRunIfBranch<Input, Result>, "condition">;
}

declare interface WorkflowRunForOptions<Value, Item> {
  name?: string;
  metadata?: WorkflowNodeMetadataInput;
  /** 1000 unless given; a loop that goes on beyond it fails. */
  maxIterations?: number;
  items(
    input: Value,
    context: WorkflowContext,
  ): Iterable<Item> | AsyncIterable<Item> | Promise<Iterable<Item> | AsyncIterable<Item>>;
  run(
    current: Value,
    item: Item,
    iteration: number,
    context: WorkflowContext,
  ): Value | Promise<Value>;
}

declare interface WorkflowRunWhileOptions<Value> {
  name?: string;
  metadata?: WorkflowNodeMetadataInput;
  /** 100 unless given; a loop that goes on beyond it fails. */
  maxIterations?: number;
  condition(current: Value, context: WorkflowContext, iteration: number): unknown;
  run(current: Value, context: WorkflowContext, iteration: number): Value | Promise<Value>;
}

declare interface RunWorkflowOptions {
  name?: string;
  metadata?: WorkflowNodeMetadataInput;
  /** False leaves the call itself out of the report. */
  emitNode?: boolean;
  /** 16 unless given. */
  maxDepth?: number;
  conversationMode?: "shared" | "shared-readonly";
  kvMode?: "shared" | "isolated";
  outputVisibility?: "visible" | "hidden";
  onOutputChunk?(chunk: unknown, event: unknown): unknown;
  onOutput?(output: unknown, event?: unknown): unknown;
}
`;
