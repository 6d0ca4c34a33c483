/** The files of a message or a field, to look at, to save and to take away. */
export { AttachmentStrip } from "./attachment-strip.tsx";
export type { AttachmentActions } from "./attachment-actions.ts";
