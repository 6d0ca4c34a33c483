/** Formatted text. Its reader is loaded with the first text that needs it. */
export { MarkdownBody } from "./late-markdown-body.tsx";
