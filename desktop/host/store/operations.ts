import type { CompactWorkflowExecutionReport } from "./compact-reports/index.ts";
import type { HandedOverRuns } from "../runs/live-runs.ts";
import type {
  ConversationChanges,
  LocalDesktopStateSnapshot,
  LocalRunLogs,
  LocalRunRecord,
  LocalRunSummary,
  RecentLocalRunTaskPage,
  RuntimeConversationSnapshot,
  WorkflowConversations,
} from "./types.ts";

/** A run that is still going on, with the message that it writes into its conversation. */
interface LocalRuntimeSnapshot {
  runRecord: LocalRunRecord;
  conversation?: RuntimeConversationSnapshot;
}

/** The conversations and runs that are kept. */
export interface StoredStateOperations {
  /** What the page starts from, with the runs that go on. */
  readLocalDesktopState(): Promise<LocalDesktopStateSnapshot & HandedOverRuns>;
  /** Takes over the conversations that an older page kept in the browser. */
  migrateLocalConversations(
    conversations: Record<string, WorkflowConversations>,
  ): Promise<LocalDesktopStateSnapshot>;
  /** Replaces all conversations. */
  saveLocalConversations(
    conversations: Record<string, WorkflowConversations>,
  ): Promise<LocalDesktopStateSnapshot>;
  /** Stores what has changed of the conversations, by workflow id. */
  saveLocalConversationChanges(changes: Record<string, ConversationChanges>): Promise<void>;
  completeLocalDesktopStateMigration(): Promise<void>;

  /** Newest first; 20 unless told otherwise. */
  listLocalRunRecords(workflowId: string, limit?: number): Promise<LocalRunSummary[]>;
  /** The newest run of each schedule and conversation, and every other run. */
  listRecentLocalRunTasks(limit?: number, offset?: number): Promise<RecentLocalRunTaskPage>;
  /** Of long logs it has the end alone, and a mark that says so. */
  getLocalRunRecord(workflowId: string, runId: string): Promise<LocalRunRecord | null>;
  getLocalRunLogs(workflowId: string, runId: string): Promise<LocalRunLogs | null>;
  getLocalRunStorageReport(
    workflowId: string,
    runId: string,
  ): Promise<{ report: CompactWorkflowExecutionReport } | null>;
  /** Keeps a run as far as it has come. The host does so itself with every run that it has started. */
  saveLocalRuntimeSnapshot(workflowId: string, snapshot: LocalRuntimeSnapshot): Promise<void>;
  deleteLocalRunRecord(workflowId: string, runId: string): Promise<{ deleted: boolean }>;
}
