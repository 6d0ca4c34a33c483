import type {
  LocalProjectFilesResult,
  LocalWorkspaceFolderFilesResult,
} from "../../../host/local-projects/types.ts";
import type { LocalRunRecord } from "../../model/runs/index.ts";

declare const madeByShowError: unique symbol;

interface ErrorOutput {
  type: "error";
  /** -1 for a failure in the window or its host, else that of a server. */
  errCode: number;
  errMessage: string;
  /** Of the failed answer. What it describes is put into words each time it is shown. */
  data?: unknown;
  /** What has failed is not tried again by itself: the reason stays to be read, also when the server is back. */
  isFinal?: boolean;
  /** Only for the compiler: nobody else can write an error into the output. */
  [madeByShowError]: true;
}

/** What the last action has to show. */
export type DesktopOutput =
  | { type: "empty" }
  | ErrorOutput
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
