/** Formatted text that nobody has checked. Its reader is loaded with the first text that needs it. */
export { readEmbeddedImage } from "./addresses.ts";
export {
  LateMarkdownContent,
  MarkdownBody,
  MarkdownContent,
  type MarkdownProps,
} from "./late-markdown.tsx";
export { resolveDetailsSummaryIcon } from "./summary-icons.ts";
