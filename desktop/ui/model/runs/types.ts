import type {
  LocalRunRecord as StoredLocalRunRecord,
  LocalRunReport,
  LocalRunRunner,
} from "../../../host/store/types.ts";

export type { LocalProjectRuntimeEvent } from "../../../host/runs/types.ts";
export type { RuntimeEvent } from "../output/index.ts";
export type { TokenUsageAggregate, WorkflowRunStatus } from "orvanta";
export type { LocalRunExternal, WorkspaceTarget } from "../../../host/store/types.ts";

/** How the process of a run ended; a server also tells where and how it was started. */
export type RunnerReport = LocalRunRunner & { runtimeDir?: string; command?: string };

/** One output of a run; while it streams, it names the execution that it comes from. */
export type RunOutputReport = LocalRunReport["outputs"][number] & { executionId?: string };

export type RunNodeReport = LocalRunReport["nodes"][number];
export type RunTimer = NonNullable<LocalRunReport["timers"]>[number];

export interface RunReport extends Omit<LocalRunReport, "outputs" | "runner"> {
  outputs: RunOutputReport[];
  runner?: RunnerReport;
}

/** A run as the page shows it, from its request to its stored record. */
export interface LocalRunRecord extends Omit<StoredLocalRunRecord, "report"> {
  report: RunReport;
}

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

/** What names a run: its own id once it is known, and the request that it was started by. */
export interface RunIds {
  runId?: string;
  requestId?: string;
}
