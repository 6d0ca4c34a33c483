/** The page's connection to the Orvanta Server. */
import type { WorkflowAuthUser } from "@orvanta/shared/auth-config";

export interface ConnectionState {
  /** "remote" once a server was reached for something that needs it. */
  mode: "local" | "remote";
  serverUrl: string;
  apiKey: string;
  /** The server's id of that key, which is learned from the account. */
  apiKeyId?: string;
  expiresAt?: string;
  user?: WorkflowAuthUser;
  /** Grows with every change of identity; answers that belong to an earlier one are dropped. */
  dataCacheGeneration: number;
  /** Whether the server answers, not whether anybody is signed in. "idle" while nobody has asked. */
  status: "idle" | "connected" | "error";
}
