/** What a run shows to the user: its output items, how they grow, and how a failure is told. */
export type {
  WorkflowOutputItem,
  WorkflowOutputItemChunk,
  WorkflowOutputPayload,
} from "../../output-items/index.ts";
export {
  createFailureOutputItem,
  appendFailureOutputItem,
  isCancellationReason,
  isFailureOutputItem,
  type FailureOutput,
} from "./failure-item.ts";
export {
  mergeOutputItems,
  applyOutputItemChunk,
  appendRuntimeOutputItems,
  finalizeRunningOutputItems,
  finalizeRunningOutputPayload,
  isOutputItemChunk,
} from "./growing-items.ts";
export {
  isOutputChunkEvent,
  readRuntimeEventStreamText,
  readRuntimeEventOutputItemChunk,
  readRuntimeEventFinishedOutput,
  readFinishedOutput,
} from "./output-events.ts";
export {
  hasGeneratedId,
  normalizeOutputItem,
  normalizeOutputItems,
  normalizeOutputPayload,
  createOutputPayloadForLiveStream,
} from "./output-item.ts";
export { appendRuntimeOutputText, formatRuntimeOutputText } from "./output-text.ts";
