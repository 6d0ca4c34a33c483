import type { LiveRunRecord } from "@orvanta/shared/live-runs";

export type { LocalProjectRuntimeEvent } from "../../../host/runs/types.ts";
export type {
  LocalRunExternal,
  RunIds,
  RunnerReport,
  RunNodeReport,
  RunOutputReport,
  RunReport,
  RuntimeEvent,
  RunTimer,
  WorkspaceTarget,
} from "@orvanta/shared/live-runs";
export type { TokenUsageAggregate, WorkflowRunStatus } from "orvanta";

/** A run as the page shows it, from its request to its stored record. */
export type LocalRunRecord = LiveRunRecord;

/** One row of a project's run history. */
export type RunHistoryEntry = Omit<
  LocalRunRecord,
  | "clientRequestId"
  | "stdout"
  | "stderr"
  | "report"
  | "reportHydrated"
  | "localReportStored"
  | "pendingUserInput"
  | "resolvedUserInputs"
>;
