/** Publishing the open project, and the server's preparation that may outlive the window. */
export { cancelPublish, resetPublishProgress } from "./cancel.ts";
export { monitorRestoredPreparation, waitForServerPreparation } from "./preparation.ts";
export { isPublishRequestCurrent, updatePublishProgress } from "./progress.ts";
export type { PublishOptions } from "./publication.ts";
export { publish } from "./publish.ts";
export { restorePreparation } from "./restore-preparation.ts";
