/** One reported execution: its events, and the checks that every run call makes. */
import { WorkflowError } from "../../base/errors/index.ts";
import { normalizePositiveInteger } from "../abort/index.ts";
import type { WorkflowContext } from "../run/context.ts";
import type { CallPlace } from "./call-place.ts";
import type {
  NodeExecutionEvent,
  NodeExecutionFinishEvent,
  NodeExecutionHooks,
  NodeExecutionKind,
} from "./types.ts";

/**
 * A failure of the handlers to which a child workflow's caller sends its output. It is the one thing
 * that an observer of an execution can fail it with.
 */
export class OutputBridgeFailure extends Error {
  override readonly name = "RunWorkflowOutputBridgeHandlerError";
}

let executions = 0;

export async function startNodeExecution(
  context: WorkflowContext,
  nodeName: string,
  kind: NodeExecutionKind,
  metadata: object | undefined,
  callPlace: CallPlace | undefined,
): Promise<NodeExecutionEvent> {
  executions += 1;
  const execution: NodeExecutionEvent = {
    executionId: `${Date.now()}-${executions}-${nodeName}`,
    nodeName,
    kind,
    ...(metadata && { metadata: { ...metadata } }),
    startedAt: new Date(),
    ...(callPlace && { callPlace }),
  };
  await callHook(context, "onNodeStart", execution);
  return execution;
}

export async function finishNodeExecution(
  context: WorkflowContext,
  execution: NodeExecutionEvent,
  end: Pick<NodeExecutionFinishEvent, "status" | "input" | "output" | "error" | "executionInfo">,
): Promise<void> {
  const endedAt = new Date();
  const durationMs = Math.max(0, endedAt.getTime() - execution.startedAt.getTime());
  const event: NodeExecutionFinishEvent = { ...execution, endedAt, durationMs, ...end };
  await callHook(context, end.status === "success" ? "onNodeSuccess" : "onNodeError", event);
  await callHook(context, "onNodeFinish", event);
}

/** Observers can slow an execution down, but not fail it. */
export async function callHook<Name extends keyof NodeExecutionHooks>(
  context: WorkflowContext,
  name: Name,
  event: Parameters<NonNullable<NodeExecutionHooks[Name]>>[0],
): Promise<void> {
  try {
    const hooks = context.nodeHooks as Record<Name, ((event: unknown) => unknown) | undefined>;
    await hooks?.[name]?.(event);
  } catch (failure) {
    // Whoever combined the observers has told of a failing one already.
    if (failure instanceof OutputBridgeFailure) throw failure;
  }
}

export function throwIfContextAborted(context: WorkflowContext, name: string): void {
  const { abortSignal } = context;
  if (!abortSignal?.aborted) return;
  const reason: unknown = abortSignal.reason;
  throw new WorkflowError({
    type: "execution_aborted",
    message:
      reason instanceof Error
        ? reason.message
        : `Execution aborted before "${name}" could continue.`,
    nodeName: name,
    cause: reason,
  });
}

/** A limit that is no positive number counts as none given. */
export function resolveLimit(limit: unknown, fallback: number): number {
  return normalizePositiveInteger(limit) ?? fallback;
}
