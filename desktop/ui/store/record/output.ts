import { translateOrvantaError } from "@orvanta/shared/i18n";
import type {
  LocalProjectFilesResult,
  LocalWorkspaceFolderFilesResult,
} from "../../../host/local-projects/types.ts";
import type { LocalRunRecord } from "../../model/runs/index.ts";

/** What the last action has to show. */
export type DesktopOutput =
  | { type: "empty" }
  /** `errCode` is -1 for a failure in the window or its host, else that of a server. */
  | { type: "error"; errCode: number; errMessage: string; data?: unknown }
  | { type: "run"; result: LocalRunRecord }
  | { type: "json"; data: Record<string, string> }
  | { type: "load"; result: Record<string, unknown> }
  | { type: "publish"; result: unknown }
  | { type: "local-save"; result: LocalProjectFilesResult }
  | { type: "local-folder-save"; result: LocalWorkspaceFolderFilesResult }
  | { type: "project-group-download"; result: Record<string, unknown> };

export interface OutputRecord {
  output: DesktopOutput;
  /** While something is done to the open project, or to the lists. */
  loading: boolean;
}

export const initialOutput: OutputRecord = { output: { type: "empty" }, loading: false };

export function createErrorOutput(error: unknown, errCode = -1): DesktopOutput {
  return { type: "error", errCode, errMessage: translateOrvantaError(error) };
}
