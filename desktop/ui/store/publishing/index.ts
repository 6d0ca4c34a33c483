/** Publishing the open project. */
export { cancelPublish, resetPublishProgress, stopPublishingWithOwner } from "./cancel.ts";
export type { PublishOptions } from "./publication.ts";
export { publish } from "./publish.ts";
export { checkPublishable } from "./refusal.ts";
