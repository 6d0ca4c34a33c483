import type { ConnectionState } from "../../model/connection/index.ts";
import type { ProjectSource } from "../../model/projects/index.ts";

/** The connection to the Orvanta Server, and on which side of it the user works. */
export interface ConnectionRecord {
  connection: ConnectionState;
  /** Whose projects the lists show. */
  activeWorkspaceId: ProjectSource;
}

export const initialConnection: ConnectionRecord = {
  connection: { mode: "local", serverUrl: "", apiKey: "", dataCacheGeneration: 0, status: "idle" },
  activeWorkspaceId: "local",
};
