export {
  parseConversationDefaultInputArgs,
  type ConversationDefaultInput,
} from "./conversation-input.ts";
export {
  createServerWorkflowFileStore,
  createWorkflowFileCreationUnavailableError,
  createWorkflowFileStore,
  DEFAULT_WORKFLOW_CREATED_FILE_LIMIT_BYTES,
  type ServerWorkflowFileStoreOptions,
} from "./created-files.ts";
export { createExecutorFileStore, type ExecutorFileStoreOptions } from "./executor-store.ts";
export { createLocalWorkflowFileStore, type LocalWorkflowFileStoreOptions } from "./local-store.ts";
export {
  createPathWorkflowFileReference,
  guessMimeType,
  normalizeWorkflowFileReference,
  parseWorkflowFileReferences,
} from "./references.ts";
export { createResolvedWorkflowFile } from "./resolved-file.ts";
export type * from "./types.ts";
