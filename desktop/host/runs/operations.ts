import type {
  CompactWorkflowExecutionReport,
  LocalRunLogs,
  LocalRunRecord,
  LocalRunSummary,
  RecentLocalRunTaskPage,
  RuntimeConversationSnapshot,
} from "../store/index.ts";
import type {
  LocalProjectRuntimeEvent,
  LocalRunAnswer,
  LocalRunRequestOptions,
  UserInputSubmission,
} from "./types.ts";

/** Runs of the workflows of local projects. */
export interface RunOperations extends StoredRunOperations {
  /** Runs a workflow to its end, or until it asks the user; its events arrive meanwhile. */
  runLocalProject(
    projectId: string,
    args: string[],
    options?: LocalRunRequestOptions,
  ): Promise<LocalRunAnswer>;
  /** The end of a run that went on when the page opened: as `runLocalProject` tells it. */
  awaitLocalRun(requestId: string): Promise<LocalRunAnswer>;
  /** Answers the question that a run waits with; the run goes on as in `runLocalProject`. */
  submitLocalWorkflowUserInput(
    projectId: string,
    runId: string,
    submission: UserInputSubmission,
  ): Promise<LocalRunAnswer>;
  /** Ends a run that waits with a question. */
  cancelLocalWorkflowUserInput(
    projectId: string,
    runId: string,
    question: { requestId: string },
  ): Promise<{ cancelled: true; runRecord: LocalRunRecord }>;
}

/** A run that is still going on, with the message that it writes into its conversation. */
export interface LocalRuntimeSnapshot {
  runRecord: LocalRunRecord;
  conversation?: RuntimeConversationSnapshot;
}

/** The runs that are kept. */
interface StoredRunOperations {
  /** Newest first; 20 unless told otherwise. */
  listLocalRunRecords(workflowId: string, limit?: number): Promise<LocalRunSummary[]>;
  /** The newest run of each schedule and conversation, and every other run. */
  listRecentLocalRunTasks(limit?: number, offset?: number): Promise<RecentLocalRunTaskPage>;
  /** Where it has only a part of the logs, a mark says so; of a run that goes on, it has the id of its request. */
  getLocalRunRecord(workflowId: string, runId: string): Promise<LocalRunRecord | null>;
  /** Whole: waits for a process that is still there after the end of its run. */
  getLocalRunLogs(workflowId: string, runId: string): Promise<LocalRunLogs | null>;
  getLocalRunStorageReport(
    workflowId: string,
    runId: string,
  ): Promise<{ report: CompactWorkflowExecutionReport } | null>;
  /** Keeps a run as far as it has come. The host does so itself with every run that it has started. */
  saveLocalRuntimeSnapshot(workflowId: string, snapshot: LocalRuntimeSnapshot): Promise<void>;
  deleteLocalRunRecord(workflowId: string, runId: string): Promise<{ deleted: boolean }>;
  /** Removes what runs have kept for a conversation, once none goes on there. Their records stay. */
  deleteLocalConversationMemory(workflowId: string, conversationId: string): Promise<void>;
}

export interface RunEvents {
  /** What a run tells while it goes on. */
  onLocalProjectRuntimeEvent: LocalProjectRuntimeEvent;
}
