/** The open project's versions on the server, and the preparation of a new one. */
export { isLocalVersion, noteLocalVersion } from "./local-versions.ts";
export { isUploadReplaced, waitForServerPreparation } from "./preparation.ts";
export {
  endPublishProgress,
  failPublishProgress,
  isPublishRequestCurrent,
  updatePublishProgress,
} from "./progress.ts";
export { monitorRestoredPreparation, noteClosedPreparation } from "./restore-preparation.ts";
export { loadVersions, readVersions } from "./versions.ts";
