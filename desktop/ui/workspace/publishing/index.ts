/** The dialog in which the open project becomes a new version on the server. */
export { PublishDialog } from "./late-publish-dialog.tsx";
export { findPublishRefusal } from "./refusal.ts";
