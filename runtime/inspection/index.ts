/**
 * Reads the sources of projects without running them. This door is light: the parser loads only when
 * there is a text that it has not seen before.
 */
export {
  inspectWorkflowProjectTypeSources,
  inspectWorkflowScripts,
  inspectWorkflowStructure,
} from "./inspect.ts";
export { shouldIncludeWorkflowStructurePreviewPath } from "./preview-paths.ts";
export { readWorkflowScripts } from "./scripts.ts";
export type * from "./types.ts";
