/** What a run shows to the user: its output items. */
export {
  formatRuntimeOutputText,
  normalizeOutputItems,
  readDefaultFailureContentDescriptor,
  type RuntimeEvent,
  type WorkflowOutputItem,
} from "@orvanta/shared/live-runs";
