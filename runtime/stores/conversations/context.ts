/*
 * Builds the conversation context for a run, in an enabled and a disabled form. The enabled one
 * checks its key-value context and its id at creation, then passes on the functions of the
 * conversation store made from them. The disabled one needs no configuration.
 */
import { WorkflowError } from "../../base/errors/index.ts";
import { createWorkflowConversationStore } from "./store.ts";
import type { WorkflowConversationStoreOptions } from "./store.ts";
import type { WorkflowConversationContext } from "./types.ts";

/** The conversation that a run belongs to. */
export function createWorkflowConversationContext({
  kv,
  ...options
}: Omit<WorkflowConversationStoreOptions, "conversationId" | "kv"> &
  Partial<
    Pick<WorkflowConversationStoreOptions, "conversationId" | "kv">
  >): WorkflowConversationContext {
  const refuse = (message: string) =>
    new WorkflowError({
      type: "input_validation",
      message,
      metadata: { workflow: options.workflowName },
    });
  if (!kv) {
    throw refuse("Workflow conversation is enabled, but no workflow KV context was configured.");
  }
  // The trimmed id goes to the store and into the result: " talk " becomes "talk", and an id of
  // blanks counts as none.
  const conversationId = options.conversationId?.trim();
  if (!conversationId) {
    throw refuse("Workflow conversation is enabled, but no conversation id was configured.");
  }
  // readState is split off to be offered as getValue; the store's other members keep their names.
  const { readState, ...changes } = createWorkflowConversationStore({
    ...options,
    conversationId,
    kv,
  });
  return { enabled: true, conversationId, getValue: readState, ...changes };
}

/** What a run outside of any conversation has: it says so on use, except for a title, which it drops. */
export function createDisabledWorkflowConversationContext(): WorkflowConversationContext {
  // Async, so the error arrives as a rejected promise instead of being thrown at the call.
  const refuse = async () => {
    throw createDisabledConversationError();
  };
  return {
    enabled: false,
    getValue: refuse,
    setValue: refuse,
    appendMessage: refuse,
    setTitle: async () => undefined,
  };
}

function createDisabledConversationError(): WorkflowError {
  return new WorkflowError({
    type: "input_validation",
    message:
      'Workflow conversation context is disabled. Set executor.projectType to "conversation" before using context.conversation.',
  });
}
