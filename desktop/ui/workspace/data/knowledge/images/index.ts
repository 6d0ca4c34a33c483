/** What a document shows besides its text, and how much of it at once. */
export { takeOutEmbeddedImages } from "./embedded-images.ts";
export { KnowledgeImages } from "./knowledge-images.ts";
export {
  countMarkdownImages,
  getKnowledgeMarkdownByteLength,
  INLINE_IMAGE_MANUAL_LOAD_LIMIT,
  LARGE_MARKDOWN_PREVIEW_LIMIT,
} from "./preview-limits.ts";
