/**
 * How an activity of the coding agent is told: one line in plain words, and below it only what a user wants to
 * read. Its raw records never show.
 */
export {
  listSection,
  presentation,
  valueSection,
  type OpenCodeListEntry,
  type OpenCodeOutputPresentation,
  type OpenCodeOutputSection,
} from "./presentation.ts";
export {
  normalizeSummaryText,
  readArray,
  readFirstString,
  readStatus,
  readString,
  type ActivityStatus,
} from "./record-readers.ts";
export { appendOpenCodeTarget, openCodeAction, openCodeText } from "./texts.ts";
