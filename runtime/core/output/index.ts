export {
  DETAILS_OUTPUT_ICON_PRESETS,
  createOutputItem,
  createOutputStreamAccumulator,
  isOutputItemStreamChunk,
  isWorkflowOutputItem,
  isWorkflowOutputPayload,
} from "@orvanta/shared/output-items";
export {
  createDetailsOutputNode,
  type WorkflowDetailsOutputNodeOptions,
} from "./details-output-node.ts";
export {
  OutputNode,
  OutputStreamNode,
  createOutputNode,
  type OutputNodeOptions,
  type OutputStreamNodeOptions,
} from "./output-node.ts";
export { addOutputItem, createOutputItemChunk, createOutputPayload } from "./output-payload.ts";
export type * from "./types.ts";
