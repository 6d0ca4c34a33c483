import { readStoredText } from "@orvanta/shared/browser-storage";
import type { ConnectionState } from "../../model/connection/index.ts";
import type { ProjectSource } from "../../model/projects/index.ts";

/** The connection to the Orvanta Server, and on which side of it the user works. */
export interface ConnectionRecord {
  connection: ConnectionState;
  /** Whose projects the lists show. */
  activeWorkspaceId: ProjectSource;
}

export const ACTIVE_WORKSPACE_STORAGE_KEY = "orvanta:active-workspace:v1";

/** Earlier versions named one of several servers behind "server:". */
function normalizeWorkspaceId(stored: string | null): ProjectSource {
  return stored === "server" || stored?.startsWith("server:") ? "server" : "local";
}

export const initialConnection: ConnectionRecord = {
  connection: { mode: "local", serverUrl: "", apiKey: "", dataCacheGeneration: 0, status: "idle" },
  activeWorkspaceId: normalizeWorkspaceId(readStoredText(ACTIVE_WORKSPACE_STORAGE_KEY)),
};
