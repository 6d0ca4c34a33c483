/** What a child workflow sees of its caller's context. */
import type { WorkflowConversationContext } from "../../stores/conversations/types.ts";
import type { WorkflowKVContext, WorkflowKVNamespace } from "../../stores/key-values/types.ts";
import { isOutputExecution, type RunWorkflowOutputBridge } from "./output-bridge.ts";
import type { NodeExecutionFinishEvent, NodeExecutionHooks } from "./types.ts";

export type RunWorkflowOutputVisibility = "visible" | "hidden";

/** Reads the caller's conversation; what the child writes is dropped without an error. */
export function createReadonlyConversationContext(
  conversation: WorkflowConversationContext,
): WorkflowConversationContext {
  const { enabled, conversationId } = conversation;

  async function readUnchanged() {
    if (enabled) return conversation.getValue();
    const now = new Date().toISOString();
    return {
      conversationId: conversationId ?? "disabled",
      workflowName: "disabled",
      createdAt: now,
      updatedAt: now,
      messages: [],
      values: {},
    };
  }
  return {
    enabled,
    conversationId,
    getValue: () => conversation.getValue(),
    setValue: readUnchanged,
    appendMessage: readUnchanged,
    setTitle: async () => (enabled ? conversation.getValue() : undefined),
  };
}

/**
 * Keeps what the child stores for its workflow and conversation apart from the caller's own entries,
 * under a prefix. Global values stay shared.
 */
export function createRunWorkflowIsolatedKVContext(
  kv: WorkflowKVContext,
  workflowName: string,
): WorkflowKVContext {
  const prefix = `runWorkflow:${workflowName}`;
  return {
    getValue: (key) => kv.getValue(key),
    setValue: (key, value) => kv.setValue(key, value),
    updateValue: (key, updater) => kv.updateValue(key, updater),
    workflow: prefixKeys(kv.workflow, prefix),
    conversation: prefixKeys(kv.conversation, `${prefix}:conversation`),
  };
}

function prefixKeys(namespace: WorkflowKVNamespace, prefix: string): WorkflowKVNamespace {
  // A blank key stays blank, so that the store refuses it as it does without a prefix.
  const toKey = (key: string) => (key.trim() === "" ? key : `${prefix}:${key.trim()}`);
  return {
    getValue: (key) => namespace.getValue(toKey(key)),
    setValue: (key, value) => namespace.setValue(toKey(key), value),
    updateValue: (key, updater) => namespace.updateValue(toKey(key), updater),
  };
}

/** The caller's observers behind the output bridge, which sees the child's output first. */
export function createRunWorkflowNodeHooks(
  hooks: NodeExecutionHooks | undefined,
  bridge: RunWorkflowOutputBridge | undefined,
  visibility: RunWorkflowOutputVisibility,
): NodeExecutionHooks | undefined {
  if (!hooks && !bridge) return undefined;
  const isHidden = (event: { nodeName: string }) =>
    visibility === "hidden" && isOutputExecution(event);
  const mark = (event: NodeExecutionFinishEvent): NodeExecutionFinishEvent =>
    isHidden(event) ? { ...event, outputVisibility: "hidden" } : event;
  return {
    ...hooks,
    onNodeStart: (event) => hooks?.onNodeStart?.({ ...event, isInCalledWorkflow: true }),
    async onNodeChunk(event) {
      await bridge?.onChunk(event);
      if (!isHidden(event)) await hooks?.onNodeChunk?.(event);
    },
    onNodeSuccess: (event) => hooks?.onNodeSuccess?.(mark(event)),
    onNodeError: (event) => hooks?.onNodeError?.(mark(event)),
    async onNodeFinish(event) {
      await bridge?.onFinish(event);
      await hooks?.onNodeFinish?.(mark(event));
    },
  };
}
