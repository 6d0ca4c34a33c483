import type { AsJson } from "@orvanta/shared/json";
import type { WorkflowSchedulePreview, WorkflowScheduleInput } from "@orvanta/shared/schedules";
import type {
  TokenUsageAggregate,
  WorkflowExecutionReport,
  WorkflowFailure,
  WorkflowFileKind,
  WorkflowOutputItem,
  WorkflowReportedResult,
  WorkflowToolPermissionPolicyMap,
  WorkflowUserInputRequest,
  WorkflowUserInputResolved,
} from "orvanta";

/** A managed file as the desktop keeps it: its content lies on this machine or on the server. */
export interface StoredFileReference {
  id: string;
  name: string;
  mimeType: string;
  size: number;
  kind: WorkflowFileKind;
  storage: "local" | "server";
  workflowId?: string;
  conversationId?: string;
  createdAt: string;
}

export interface WorkflowFileRecord {
  metadata: StoredFileReference;
  /** Relative to the user-data directory, or absolute. */
  storagePath: string;
}

/** What the developer assistant works on. */
export type WorkspaceTarget =
  { kind: "project"; projectId: string } | { kind: "folder"; folderId: string };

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
  pendingUserInput?: AsJson<WorkflowUserInputRequest>;
  resolvedUserInputs?: AsJson<WorkflowUserInputResolved>[];
  /** The run was still open when the desktop last looked after its process had gone. */
  interrupted?: true;
  report: LocalRunReport | null;
  /** The page's request id of a live record; never stored. */
  clientRequestId?: string;
  /** Marks a summary, whose report was not read; it can't be written back. */
  reportHydrated?: false;
  /** Marks a record that was read from the store. */
  localReportStored?: true;
}

/** A run without its report. */
export interface LocalRunSummary extends LocalRunRecord {
  report: null;
  reportHydrated: false;
  localReportStored: true;
}

/** The newest run of a schedule, of a conversation, or a single run. */
export interface RecentLocalRunTask {
  workflowId: string;
  runId: string;
  conversationId?: string;
  workflowName: string;
  status: string;
  createdAt: string;
  durationMs: number;
  args: string[];
  record: LocalRunSummary;
  /** This and the fields below only for a schedule. */
  scheduleId?: string;
  scheduleName?: string;
  runCount?: number;
  /** Runs that failed or timed out; stopped ones don't count. */
  failedCount?: number;
}

export interface RecentLocalRunTaskPage {
  /** Counts tasks, not runs. */
  total: number;
  items: RecentLocalRunTask[];
}

export type ConversationMessageStatus = "queued" | "running" | "success" | "failed";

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

/** An input that waits for its turn in a conversation. */
export interface ConversationQueuedInput {
  id: string;
  args: string[];
  messageText: string;
  attachments?: StoredFileReference[];
  createdAt: string;
  updatedAt: string;
}

export interface ConversationSession {
  conversationId: string;
  /** "" for the workflow's own conversations; the developer assistant has one key for each target. */
  contextKey: string;
  title: string;
  titleLocked: boolean;
  composerParamValues?: Record<string, string>;
  toolPermissionPolicies?: WorkflowToolPermissionPolicyMap;
  createdAt: string;
  updatedAt: string;
  /** Oldest first. */
  messages: ConversationMessage[];
  queuedInputs?: ConversationQueuedInput[];
}

/** The conversations of one workflow. */
export interface WorkflowConversations {
  activeConversationId?: string;
  /** The active session of each context key. */
  activeConversationIds?: Record<string, string>;
  /** The one that changed last comes first. */
  sessions: ConversationSession[];
}

/** One message of a session, written while its run streams. */
export interface RuntimeConversationSnapshot {
  conversationId: string;
  contextKey: string;
  /** Whether this is the active session of its context. */
  active: boolean;
  title: string;
  titleLocked: boolean;
  createdAt: string;
  updatedAt: string;
  message: ConversationMessage;
}

/** What the page starts from. Both maps are keyed by workflow id. */
export interface LocalDesktopStateSnapshot {
  workflowConversations: Record<string, WorkflowConversations>;
  localRunRecords: Record<string, LocalRunSummary[]>;
}

/** A named set of values for the parameters of a board. */
export interface KanbanConfiguration {
  id: string;
  name: string;
  values: Record<string, string>;
  createdAt: string;
  updatedAt: string;
}

export interface KanbanConfigurationState {
  /** Oldest first. */
  configurations: KanbanConfiguration[];
  activeConfigurationId?: string;
}

export interface WorkflowScheduleRecord extends WorkflowScheduleInput {
  id: string;
  workflowId: string;
  createdByUserId: string;
  /** The next due time; only while the schedule is enabled. */
  nextFireAt?: string;
  createdAt: string;
  updatedAt: string;
}

export interface PreviewedWorkflowSchedule extends WorkflowScheduleRecord {
  preview: WorkflowSchedulePreview;
}

export type ActiveWorkflowScheduleFireStatus = "pending" | "running" | "waiting_for_input";

export type WorkflowScheduleFireStatus =
  | ActiveWorkflowScheduleFireStatus
  | "success"
  | "failed"
  | "skipped_overlap"
  | "skipped_missed"
  /** Only fires of schedules on the server have it. */
  | "skipped_authorization"
  | "skipped_invalid_target";

/** One occurrence of a schedule, or one run at once: the run that it started, or why it was skipped. */
export interface WorkflowScheduleFire {
  id: string;
  scheduleId: string;
  workflowId: string;
  scheduledFor: string;
  status: WorkflowScheduleFireStatus;
  runId?: string;
  reason?: string;
  startedAt?: string;
  finishedAt?: string;
  createdAt: string;
  updatedAt: string;
}

export type WorkflowScheduleClaim =
  | { kind: "none" }
  /** A fire was skipped. */
  | { kind: "advanced"; fire: WorkflowScheduleFire }
  /** The fire is the caller's to run. */
  | {
      kind: "claimed";
      claim: { schedule: WorkflowScheduleRecord; fire: WorkflowScheduleFire };
    };
