import type { LiveRunRecord, RuntimeEvent } from "@orvanta/shared/live-runs";
import type { TokenUsageAggregate } from "orvanta";
import type { DesktopConfig } from "../configuration/index.ts";
import type { AssistantHost } from "../developer-assistant/index.ts";
import type { DesktopBuildInfo } from "../runtime-paths/index.ts";
import type { HostStore, LocalRunRecord, LocalRunReport } from "../store/index.ts";
import type { ToolRequests, ToolSettings } from "../tool/index.ts";
import type { LiveRuns } from "./live-runs.ts";
import type { LocalRunContext } from "./run-record.ts";

/** What running workflows needs of the application. */
export interface RunHost extends AssistantHost {
  readonly options: ToolSettings & { config: DesktopConfig; buildInfo: DesktopBuildInfo };
  readonly toolRequests: ToolRequests;
  readonly store: Pick<
    HostStore,
    | "getLocalDesktopStore"
    | "localWorkflowFilesRoot"
    | "withLocalRunFileReferenceWrite"
    | "withMigrationFileReferenceWrite"
  >;
  readonly liveRuns: LiveRuns;
  readonly schedules: {
    /** Settles the fire of a schedule that the run belongs to. */
    reconcileLocalWorkflowScheduleRun(run: LocalRunRecord): void;
  };
  /** Tells the page. */
  send(event: "onLocalProjectRuntimeEvent", payload: LocalProjectRuntimeEvent): void;
}

/** What of it the process of a run meets. */
export type ProcessHost = Pick<RunHost, "options" | "toolRequests" | "store" | "send">;

/** How a run process is started. */
export interface LocalRunOptions extends LocalRunContext {
  /** The caller's id of this request, by which it can be cancelled. */
  requestId?: string;
  /** Given when a run goes on. */
  runId?: string;
  /** Every answer that the run has got so far, oldest first. */
  resolvedUserInputs?: NonNullable<LocalRunRecord["resolvedUserInputs"]>;
  /** What the run had used when it asked its last question. */
  earlierTokenUsage?: TokenUsageAggregate;
  /** For the environment of the process. */
  runtimeEnv?: Record<string, string>;
  /** The page's language. */
  runtimeLocale?: string;
}

/** What a page may say about a run that it asks for. */
export interface LocalRunRequestOptions extends Pick<
  LocalRunOptions,
  | "requestId"
  | "entrypointId"
  | "entrypointTitle"
  | "conversationId"
  | "toolPermissionPolicies"
  | "assistantTarget"
  | "assistantTargetProjectId"
  | "runtimeLocale"
> {
  /** The message of the conversation in which the run answers. */
  answerMessageId?: string;
}

export interface LocalRunResult {
  /** Of the process; 130 when the run was cancelled before there was one. */
  exitCode: number;
  /** What the process printed beside events and report. */
  stdout: string;
  stderr: string;
  report: LocalRunReport | null;
  /** Absent when the run was cancelled before its process started. */
  runRecord?: LocalRunRecord;
  cancelled: boolean;
  /** Why the record could not be stored. */
  storageFailure?: string;
}

/** The same as a page gets it: what the record has in common with the outcome is sent once. */
export interface LocalRunAnswer extends Omit<LocalRunResult, "runRecord"> {
  runRecord?: Omit<LocalRunRecord, "stdout" | "stderr" | "report"> &
    Partial<Pick<LocalRunRecord, "report">>;
}

export interface LocalProjectRuntimeEvent {
  projectId: string;
  requestId?: string;
  conversationId?: string;
  event: RuntimeEvent;
  /** With the first event of a run: how it began, for a page that hasn't started it. */
  start?: LiveRunRecord;
  /** Counts the events of all runs. */
  order?: number;
}

/** The user's answer to the question that a run waits with. */
export interface UserInputSubmission {
  /** The id of the question. */
  requestId: string;
  /** A new id for the process that goes on with the run. */
  executionRequestId: string;
  values: Record<string, unknown>;
  runtimeLocale?: string;
}
