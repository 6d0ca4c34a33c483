import type {
  TokenUsageAggregate,
  WorkflowExecutionReport,
  WorkflowFailure,
  WorkflowReportedResult,
  WorkflowRuntimeEvent,
  WorkflowToolPermissionPolicyMap,
  WorkflowUserInputRequest,
  WorkflowUserInputResolved,
} from "orvanta";
import type { ConversationMessageStatus, StoredFileReference } from "../conversations/index.ts";
import type { WorkspaceTarget } from "../developer-assistant/index.ts";
import type { AsJson } from "../json/index.ts";
import type { WorkflowOutputItem } from "../output-items/index.ts";

export type { ConversationMessageStatus, StoredFileReference, WorkspaceTarget };

/** A runtime event as a run process prints it. */
export type RuntimeEvent = AsJson<WorkflowRuntimeEvent>;

/** A question that a run stops with. */
export type UserInputRequest = AsJson<WorkflowUserInputRequest>;

/** The answer to a question. */
export type UserInputResolved = AsJson<WorkflowUserInputResolved>;

/** The schedule and fire that started a run. */
export interface LocalRunScheduleSource {
  source: "schedule";
  scheduleId: string;
  scheduleName: string;
  fireId: string;
  scheduledFor: string;
  triggerKind: "cron" | "window-interval";
}

/** The context of a run that its report does not hold. */
export interface LocalRunExternal {
  source?: "schedule";
  conversationId?: string;
  toolPermissionPolicies?: WorkflowToolPermissionPolicyMap;
  assistantTarget?: WorkspaceTarget;
  /** The older form of a project as target. */
  assistantTargetProjectId?: string;
}

/** How the process of a run ended, and what it printed. */
export interface LocalRunRunner {
  exitCode?: number;
  target?: string;
  resolvedTarget?: string;
  stdout?: string;
  stderr?: string;
}

/**
 * The report as the run process printed it; the desktop adds the schedule and the process's end. That
 * of a live run is built from its events: it has no end yet, and a failed one names its error.
 */
export type LocalRunReport = Omit<AsJson<WorkflowExecutionReport>, "endedAt" | "result"> &
  Partial<LocalRunScheduleSource> & {
    endedAt?: string;
    result: AsJson<WorkflowReportedResult | WorkflowFailure>;
    runner?: LocalRunRunner;
  };

/** One local run. It may carry further fields, which are kept as they are. */
export interface LocalRunRecord extends Partial<LocalRunScheduleSource> {
  runId: string;
  workflowName: string;
  entrypointId?: string;
  entrypointTitle?: string;
  conversationId?: string;
  target: string;
  resolvedTarget: string;
  args: string[];
  external?: LocalRunExternal;
  /** A `WorkflowRunStatus` as a rule; also "waiting". */
  status: string;
  createdAt: string;
  durationMs: number;
  exitCode: number;
  stdout: string;
  stderr: string;
  pendingUserInput?: UserInputRequest;
  resolvedUserInputs?: UserInputResolved[];
  /** The run was still open when the desktop last looked after its process had gone. */
  interrupted?: true;
  report: LocalRunReport | null;
  /** The page's request id of a live record; never stored. */
  clientRequestId?: string;
  /** Marks a summary, whose report was not read; it can't be written back. */
  reportHydrated?: false;
  /** Marks a record that was read from the store. */
  localReportStored?: true;
  /** Marks a record that has only a part of its logs; never stored. */
  hasLongLogs?: true;
}

/** One output of a run; while it streams, it names the execution that it comes from. */
export type RunOutputReport = LocalRunReport["outputs"][number] & { executionId?: string };

export type RunNodeReport = LocalRunReport["nodes"][number];
export type RunTimer = NonNullable<LocalRunReport["timers"]>[number];

/** How the process of a run ended; a server also tells where and how it was started. */
export type RunnerReport = LocalRunRunner & { runtimeDir?: string; command?: string };

export interface RunReport extends Omit<LocalRunReport, "outputs" | "runner"> {
  outputs: RunOutputReport[];
  runner?: RunnerReport;
}

/** A run from its request on; its report grows with its events. */
export interface LiveRunRecord extends Omit<LocalRunRecord, "report"> {
  report: RunReport;
}

/** What names a run: its own id once it is known, and the request that it was started by. */
export interface RunIds {
  runId?: string;
  requestId?: string;
}

export interface ConversationMessage {
  id: string;
  role: "user" | "assistant";
  content: string;
  items?: WorkflowOutputItem[];
  status: ConversationMessageStatus;
  createdAt: string;
  updatedAt: string;
  runId?: string;
  requestId?: string;
  attachments?: StoredFileReference[];
  tokenUsage?: TokenUsageAggregate;
}
