/** Publishing the open project, and the server's preparation that may outlive the window. */
export { cancelPublish, resetPublishProgress } from "./cancel.ts";
export { waitForServerPreparation } from "./preparation.ts";
export type { PublishOptions } from "./publication.ts";
export { publish } from "./publish.ts";
export { monitorRestoredPreparation, restorePreparation } from "./restore-preparation.ts";
