import { readTrimmedString } from "@orvanta/shared/json";
import { WorkflowError, createWorkflowFailure, toWorkflowError } from "../../base/errors/index.ts";
import type { WorkflowDefinition } from "../executor/types.ts";
import type { WorkflowExecutorResult } from "../report/types.ts";
import type { WorkflowContext } from "../run/context.ts";
import { readCallPlace, type CallPlace } from "./call-place.ts";
import {
  createReadonlyConversationContext,
  createRunWorkflowIsolatedKVContext,
  createRunWorkflowNodeHooks,
  type RunWorkflowOutputVisibility,
} from "./child-context.ts";
import {
  finishNodeExecution,
  resolveLimit,
  startNodeExecution,
  throwIfContextAborted,
} from "./execution.ts";
import {
  createRunWorkflowCombinedError,
  createRunWorkflowOutputBridge,
  type OutputBridgeHandlers,
  type RunWorkflowOutputBridge,
} from "./output-bridge.ts";
import { giveTurn, isTurnDue } from "./turns.ts";

export const DEFAULT_RUN_WORKFLOW_MAX_DEPTH = 16;

/** Where a context's metadata tells how deep its workflow is nested; the run's own is at depth 0. */
export const RUN_WORKFLOW_DEPTH_METADATA_KEY = "__orvantaRunWorkflowDepth";

export type RunWorkflowConversationMode = "shared" | "shared-readonly";
export type RunWorkflowKVMode = "shared" | "isolated";

export interface RunWorkflowOptions extends OutputBridgeHandlers {
  name?: string;
  metadata?: Record<string, unknown>;
  /** False leaves the call itself out of the report; the child's nodes still appear. */
  emitNode?: boolean;
  maxDepth?: number;
  conversationMode?: RunWorkflowConversationMode;
  kvMode?: RunWorkflowKVMode;
  /** The output of a hidden child does not count as output of the run. */
  outputVisibility?: RunWorkflowOutputVisibility;
}

export interface WorkflowCallExecutionInfo {
  workflowName: string;
  conversationMode: RunWorkflowConversationMode;
  kvMode: RunWorkflowKVMode;
  outputVisibility: RunWorkflowOutputVisibility;
  outputBridge: boolean;
}

/** Returns the definition as it is; programs call it for its type. */
export function defineWorkflow<Input, Output>(
  definition: WorkflowDefinition<Input, Output>,
): WorkflowDefinition<Input, Output> {
  return definition;
}

/** Runs a workflow; a failure becomes the result. */
export async function safeRunWorkflow<Input, Output>(
  workflow: WorkflowDefinition<Input, Output>,
  input: Input,
  context: WorkflowContext,
): Promise<WorkflowExecutorResult<Output>> {
  try {
    return { ok: true, data: await workflow.run(input, context) };
  } catch (failure) {
    return createWorkflowFailure(failure);
  }
}

/**
 * Runs another workflow inside this run. The child shares the run's signal, stores and events; the
 * options say how much of the conversation, of the key-value data and of the output it shares.
 */
export async function runWorkflow<Input, Output>(
  workflow: WorkflowDefinition<Input, Output>,
  input: Input,
  context: WorkflowContext,
  options: RunWorkflowOptions = {},
): Promise<Output> {
  const callPlace = readCallPlace();
  const depth = resolveLimit(context.metadata?.[RUN_WORKFLOW_DEPTH_METADATA_KEY], 0);
  assertDepth(workflow.name, depth, options);
  const bridge = createRunWorkflowOutputBridge(options);
  const call: WorkflowCallExecutionInfo = {
    workflowName: workflow.name,
    conversationMode: options.conversationMode ?? "shared",
    kvMode: options.kvMode ?? "shared",
    outputVisibility: options.outputVisibility ?? "visible",
    outputBridge: bridge !== undefined,
  };
  const childContext = createChildContext(context, call, bridge, depth + 1);
  if (isTurnDue()) await giveTurn();
  const finish = await startCall(workflow.name, input, context, options, call, callPlace);
  try {
    throwIfContextAborted(context, workflow.name);
    const output = await workflow.run(input, childContext);
    await bridge?.onReturn(output);
    // The child may have caught the failure of a handler and gone on.
    if (bridge?.failure) throw bridge.failure.error;
    await finish({ status: "success", output });
    return output;
  } catch (failure) {
    const error = toCallError(workflow.name, failure, bridge);
    await finish({ status: "failed", error });
    throw error;
  }
}

function assertDepth(workflow: string, depth: number, options: RunWorkflowOptions): void {
  const maxDepth = resolveLimit(options.maxDepth, DEFAULT_RUN_WORKFLOW_MAX_DEPTH);
  if (depth < maxDepth) return;
  throw new WorkflowError({
    type: "workflow_execution",
    message: `runWorkflow exceeded maxDepth (${maxDepth}) while calling "${workflow}".`,
    metadata: { workflow, maxDepth, depth },
  });
}

function createChildContext(
  context: WorkflowContext,
  call: WorkflowCallExecutionInfo,
  bridge: RunWorkflowOutputBridge | undefined,
  depth: number,
): WorkflowContext {
  const { kv, conversation, nodeHooks } = context;
  return {
    ...context,
    kv:
      kv && call.kvMode === "isolated"
        ? createRunWorkflowIsolatedKVContext(kv, call.workflowName)
        : kv,
    conversation:
      conversation && call.conversationMode === "shared-readonly"
        ? createReadonlyConversationContext(conversation)
        : conversation,
    metadata: { ...context.metadata, [RUN_WORKFLOW_DEPTH_METADATA_KEY]: depth },
    nodeHooks: createRunWorkflowNodeHooks(nodeHooks, bridge, call.outputVisibility),
  };
}

type CallEnd = Pick<Parameters<typeof finishNodeExecution>[2], "status" | "output" | "error">;

/** Reports the call as an execution of its own, unless the caller doesn't want it. */
async function startCall(
  workflowName: string,
  input: unknown,
  context: WorkflowContext,
  options: RunWorkflowOptions,
  executionInfo: WorkflowCallExecutionInfo,
  callPlace: CallPlace | undefined,
): Promise<(end: CallEnd) => Promise<void>> {
  if (options.emitNode === false) return async () => {};
  const displayName = readTrimmedString(options.name) ?? workflowName;
  const { type = "workflow", title = displayName, version = "1.0.0" } = options.metadata ?? {};
  const metadata = { type, title, version };
  const execution = await startNodeExecution(
    context,
    "run-workflow",
    "branch-node",
    metadata,
    callPlace,
  );
  return (end) => finishNodeExecution(context, execution, { input, executionInfo, ...end });
}

/** The child's error keeps its type, so that a question or an abort inside it ends the whole run. */
function toCallError(
  workflow: string,
  failure: unknown,
  bridge: RunWorkflowOutputBridge | undefined,
): WorkflowError {
  const handlerFailure = bridge?.failure;
  return toWorkflowError(failure, {
    type: "workflow_execution",
    message: `Workflow "${workflow}" failed.`,
    cause: handlerFailure
      ? createRunWorkflowCombinedError(failure, handlerFailure.error)
      : describeCause(failure),
    metadata: { workflow, ...(handlerFailure && { outputBridgeFailed: true }) },
  });
}

/** The failure as a link of the new error's causes, with its own causes: they tell what went wrong. */
function describeCause(failure: unknown): unknown {
  if (!(failure instanceof WorkflowError)) return failure;
  const { name, message, safeCause: cause } = failure;
  return { name, message, cause };
}
