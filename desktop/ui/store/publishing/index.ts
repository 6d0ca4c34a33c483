/** What a publishing shares with the rest of the page: its progress, and the server's preparation. */
export { isPublishRequestCurrent, updatePublishProgress } from "./progress.ts";
export { monitorRestoredPreparation, waitForServerPreparation } from "./preparation.ts";
