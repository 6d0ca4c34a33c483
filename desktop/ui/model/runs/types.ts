import type { LiveRunRecord } from "@orvanta/shared/live-runs";
import type { LocalProjectRuntimeEvent as HostRuntimeEvent } from "../../../host/runs/types.ts";
import type { ProjectSource } from "../projects/index.ts";

export type {
  LocalRunExternal,
  RunIds,
  RunnerReport,
  RunNodeReport,
  RunOutputReport,
  RunReport,
  RuntimeEvent,
  RunTimer,
  UserInputRequest,
  UserInputResolved,
  WorkspaceTarget,
} from "@orvanta/shared/live-runs";
export type { TokenUsageAggregate, WorkflowRunStatus } from "orvanta";

/** What happens in a run: the host tells it of local projects, the server of its own. */
export interface LocalProjectRuntimeEvent extends HostRuntimeEvent {
  /** The side on which the project runs: this machine unless told otherwise. */
  source?: ProjectSource;
}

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
