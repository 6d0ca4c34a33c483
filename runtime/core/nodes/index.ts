export { BaseNode, BaseStreamNode } from "./base-node.ts";
export {
  NodeExecutionStore,
  serializeError,
  type NodeExecutionStoreOptions,
} from "./execution-store.ts";
export { InputNode, createInputNode, type InputNodeOptions } from "./input-node.ts";
export { createWorkflowNodeMetadata } from "./metadata.ts";
export type * from "./types.ts";
