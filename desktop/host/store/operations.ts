import type { CompactWorkflowExecutionReport } from "./compact-reports/index.ts";
import type {
  LocalDesktopStateSnapshot,
  LocalRunRecord,
  LocalRunSummary,
  RecentLocalRunTaskPage,
  RuntimeConversationSnapshot,
  WorkflowConversations,
} from "./types.ts";

/** A run that is still going on, with the message that it writes into its conversation. */
export interface LocalRuntimeSnapshot {
  runRecord: LocalRunRecord;
  conversation?: RuntimeConversationSnapshot;
}

/** The conversations and runs that are kept. */
export interface StoredStateOperations {
  /** What the page starts from. Runs that are still open had a page that is gone, and count as interrupted. */
  readLocalDesktopState(): Promise<LocalDesktopStateSnapshot>;
  /** Takes over the conversations that an older page kept in the browser. */
  migrateLocalConversations(
    conversations: Record<string, WorkflowConversations>,
  ): Promise<LocalDesktopStateSnapshot>;
  /** Replaces all conversations. */
  saveLocalConversations(
    conversations: Record<string, WorkflowConversations>,
  ): Promise<LocalDesktopStateSnapshot>;
  completeLocalDesktopStateMigration(): Promise<void>;

  /** Newest first; 20 unless told otherwise. */
  listLocalRunRecords(workflowId: string, limit?: number): Promise<LocalRunSummary[]>;
  /** The newest run of each schedule and conversation, and every other run. */
  listRecentLocalRunTasks(limit?: number, offset?: number): Promise<RecentLocalRunTaskPage>;
  getLocalRunRecord(workflowId: string, runId: string): Promise<LocalRunRecord | null>;
  getLocalRunStorageReport(
    workflowId: string,
    runId: string,
  ): Promise<{ report: CompactWorkflowExecutionReport } | null>;
  /** Keeps a run as far as it has come. Of the snapshots that follow each other, only the newest waits. */
  saveLocalRuntimeSnapshot(workflowId: string, snapshot: LocalRuntimeSnapshot): Promise<void>;
  deleteLocalRunRecord(workflowId: string, runId: string): Promise<{ deleted: boolean }>;
}
