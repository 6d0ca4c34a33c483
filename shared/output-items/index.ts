export {
  DETAILS_OUTPUT_ICON_PRESETS,
  createOutputItem,
  formatOutputText,
  hasOutputItems,
  inferOutputContentType,
  isOutputContentType,
  isWorkflowOutputItem,
  isWorkflowOutputPayload,
  resolveDetailsOutputIcon,
  resolveOutputItemIcon,
} from "./output-item.ts";
export {
  createOutputStreamAccumulator,
  growOutputItem,
  isOutputItemStreamChunk,
  mergeOutputItemContent,
  readOutputItemPatch,
} from "./output-stream.ts";
export type * from "./types.ts";
