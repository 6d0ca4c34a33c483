/** What a run shows to the user: its output items. */
export {
  isFailureOutputItem,
  normalizeOutputItems,
  type RuntimeEvent,
  type WorkflowOutputItem,
} from "@orvanta/shared/live-runs";
export { inferOutputContentType } from "@orvanta/shared/output-items";
export { readAudioOutputContent } from "./audio.ts";
export { CODE_BLOCK, readTextWithoutPictures } from "./embedded-pictures.ts";
export {
  formatOutputItemText,
  hasMoreToSay,
  isInlineOutputItem,
  localizeOutputItem,
} from "./shown-item.ts";
export { formatOutputJson, formatOutputText } from "./value-texts.ts";
