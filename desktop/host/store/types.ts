import type { ConversationQueuedInput } from "@orvanta/shared/conversations";
import type {
  ConversationMessage,
  LocalRunRecord,
  StoredFileReference,
} from "@orvanta/shared/live-runs";
import type { WorkflowSchedulePreview, WorkflowScheduleInput } from "@orvanta/shared/schedules";
import type { WorkflowToolPermissionPolicyMap } from "orvanta";

export type { ConversationQueuedInput };
export type {
  ConversationMessage,
  ConversationMessageStatus,
  LocalRunExternal,
  LocalRunRecord,
  LocalRunReport,
  LocalRunScheduleSource,
  StoredFileReference,
  WorkspaceTarget,
} from "@orvanta/shared/live-runs";

export interface WorkflowFileRecord {
  metadata: StoredFileReference;
  /** Relative to the user-data directory, or absolute. */
  storagePath: string;
}

/** What a run has printed. */
export type LocalRunLogs = Pick<LocalRunRecord, "stdout" | "stderr">;

/** A run without its report, and without its logs where they are long. */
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

/** A message, with the conversation that it belongs to. */
export interface StoredMessage {
  workflowId: string;
  conversationId: string;
  message: ConversationMessage;
}

/** What has changed of a workflow's conversations; all else stays as it is stored. */
export interface ConversationChanges {
  /** Those that are new or different, whole. */
  sessions: ConversationSession[];
  /** The messages in them that their runs still write. These stay as they are stored. */
  runningMessageIds: string[];
  /** Named one by one: nobody can remove what he has not read. */
  removedConversationIds: string[];
  /** The active session of each context key. */
  activeConversationIds: Record<string, string>;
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

type ActiveWorkflowScheduleFireStatus = "pending" | "running" | "waiting_for_input";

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
