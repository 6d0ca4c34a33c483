import { readStoredRecord, storeText } from "@orvanta/shared/browser-storage";
import { normalizeConnectionServerUrl } from "../../model/connection/index.ts";
import { useDesktopStore } from "../record/index.ts";

const STORAGE_KEY = "orvanta:local-versions:v1";

/** By server and project, the version that the files here were published as, or that was fetched into them. */
let versions = readStoredRecord(STORAGE_KEY);

export function noteLocalVersion(projectId: string, version: string): void {
  versions = { ...versions, [createKey(projectId)]: version };
  storeText(STORAGE_KEY, JSON.stringify(versions));
}

/** Whether nobody has published the project elsewhere since. */
export function isLocalVersion(projectId: string, version: string): boolean {
  return versions[createKey(projectId)] === version;
}

function createKey(projectId: string): string {
  const { serverUrl } = useDesktopStore.getState().connection;
  return `${normalizeConnectionServerUrl(serverUrl)} ${projectId}`;
}
