/** The entries of the output column. */
export {
  addFallbackMarkdown,
  createRunOutputBlocks,
  type RunOutputBlock,
} from "./output-blocks.ts";
