import {
  createEmptyWorkflowAuthConfig,
  type WorkflowAuthConfig,
} from "@orvanta/shared/auth-config";
import { readTrimmedString } from "@orvanta/shared/json";
import { writeConfig, type DesktopConfig } from "./config.ts";

/** What the page sends to connect to a server, or to work without one. */
export interface ConnectionChange extends Partial<WorkflowAuthConfig> {
  mode: "local" | "remote";
}

/** Changes the application's connection and saves it. Runs that are under way keep the old one. */
export function setConnection(
  userDataDirectory: string,
  config: DesktopConfig,
  change: ConnectionChange,
): void {
  const { mode, expiresAt, user, source = "manual" } = change;
  const serverUrl = readTrimmedString(change.serverUrl) ?? "";
  const apiKey = readTrimmedString(change.apiKey) ?? "";
  config.mode = mode === "remote" ? "remote" : "local";
  config.auth =
    mode === "remote"
      ? { serverUrl, apiKey, expiresAt, user, source }
      : createEmptyWorkflowAuthConfig();
  writeConfig(userDataDirectory, config);
}
