export {
  createDisabledWorkflowConversationContext,
  createWorkflowConversationContext,
} from "./context.ts";
export { isWorkflowConversationState } from "./state.ts";
export { createWorkflowConversationStore } from "./store.ts";
export type { WorkflowConversationStore, WorkflowConversationStoreOptions } from "./store.ts";
export type * from "./types.ts";
