export {
  createUnavailableWorkflowPersistentValueContext,
  createUnavailableWorkflowPersistentValueError,
  createWorkflowKVContext,
  createWorkflowKVNamespace,
  createWorkflowPersistentValueContext,
} from "./context.ts";
export type { WorkflowKVContextOptions } from "./context.ts";
export {
  assertKVValue,
  isWorkflowKVScope,
  isWorkflowKVWriteSource,
  normalizeWorkflowKVNamespaceLockInput,
  normalizeWorkflowKVStoreInput,
  normalizeWorkflowKVWriteSource,
} from "./identity.ts";
export { deleteLocalKVConversation } from "./local/delete-conversation.ts";
export {
  createLocalWorkflowKVStore,
  createLocalWorkflowPersistentValueContext,
} from "./local/store.ts";
export { getLocalWorkflowKVEntry, listLocalWorkflowKVEntries } from "./local/listing.ts";
export { resolveDefaultLocalKVRoot } from "./local/default-root.ts";
export { copyLocalKVWorkflow, renameLocalKVWorkflow } from "./local/rename-workflow.ts";
export { formatStoredJson } from "./stored-json.ts";
export type * from "./types.ts";
