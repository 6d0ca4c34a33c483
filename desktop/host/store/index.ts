/** The host's one database: conversations, runs, managed files, board configurations and schedules. */
import type { DatabaseSync } from "node:sqlite";
import type { CompactWorkflowExecutionReport } from "./compact-reports/index.ts";
import * as conversations from "./conversations.ts";
import { getSchemaVersion, openDatabase, transaction } from "./database.ts";
import * as cleanup from "./file-cleanup.ts";
import { recoverInterruptedLocalRuns } from "./interrupted-runs.ts";
import * as kanban from "./kanban-configurations.ts";
import * as kvRevisions from "./kv-revisions.ts";
import * as runs from "./local-runs.ts";
import { migrate } from "./migrations.ts";
import { readRuntimeConversationMessage, readWorkflowConversations } from "./read-conversations.ts";
import { rebindWorkflowId } from "./rebind-workflow-id.ts";
import { listRecentLocalRunTasks } from "./recent-tasks.ts";
import * as claims from "./schedule-claims.ts";
import * as fires from "./schedule-fires.ts";
import * as schedules from "./schedules.ts";
import type {
  ConversationChanges,
  KanbanConfigurationState,
  LocalDesktopStateSnapshot,
  LocalRunLogs,
  LocalRunRecord,
  LocalRunSummary,
  PreviewedWorkflowSchedule,
  RecentLocalRunTaskPage,
  RuntimeConversationSnapshot,
  StoredFileReference,
  WorkflowConversations,
  WorkflowFileRecord,
  WorkflowScheduleClaim,
  WorkflowScheduleFire,
  WorkflowScheduleRecord,
} from "./types.ts";
import * as files from "./workflow-files.ts";

export type { CompactWorkflowExecutionReport } from "./compact-reports/index.ts";
export { loadDatabaseSync } from "./database.ts";
export type { FileCleanupScope } from "./file-cleanup.ts";
export {
  createMigrationFileCleanupCoordinator,
  type MigrationFileCleanupCoordinator,
} from "./file-cleanup-coordinator.ts";
export { normalizeWorkflowFileReference } from "./file-references.ts";
export type * from "./types.ts";
export { WORKFLOW_FILE_ID_PATTERN } from "./workflow-files.ts";

/**
 * The open database. Every operation is synchronous and is stored whole or not at all.
 *
 * Operations that write or drop references to managed files (those of conversations, runs and board
 * configurations) must run inside `withReferenceWrite` of the store's clean-up coordinator, because
 * files are deleted between them.
 *
 *     const store = new LocalDesktopStore(path.join(userDataDir, "orvanta.sqlite"));
 *     store.recoverInterruptedLocalRuns(new Date().toISOString(), { includeScheduledRuns: true });
 */
export class LocalDesktopStore {
  readonly #database: DatabaseSync;

  /** Creates the file when there is none, and brings one of an older version up to date. */
  constructor(databasePath: string) {
    this.#database = openDatabase(databasePath);
    try {
      this.#database.exec("PRAGMA foreign_keys = ON");
      this.#database.exec("PRAGMA journal_mode = WAL");
      migrate(this.#database);
    } catch (error) {
      this.#database.close();
      throw error;
    }
  }

  close(): void {
    this.#database.close();
  }

  getSchemaVersion(): number {
    return getSchemaVersion(this.#database);
  }

  /** Operations that run in a transaction of their own can't be called inside. */
  transaction<T>(callback: () => T): T {
    return transaction(this.#database, callback);
  }

  readSnapshot(): LocalDesktopStateSnapshot {
    return {
      workflowConversations: readWorkflowConversations(this.#database),
      localRunRecords: runs.readLocalRunSummaries(this.#database),
    };
  }

  // Conversations

  readWorkflowConversations(): Record<string, WorkflowConversations> {
    return readWorkflowConversations(this.#database);
  }

  replaceWorkflowConversations(byWorkflow: Record<string, WorkflowConversations>): void {
    conversations.replaceWorkflowConversations(this.#database, byWorkflow);
  }

  saveConversationChanges(workflowId: string, changes: ConversationChanges): void {
    conversations.saveConversationChanges(this.#database, workflowId, changes);
  }

  upsertRuntimeConversationMessage(
    workflowId: string,
    snapshot: RuntimeConversationSnapshot,
  ): void {
    conversations.upsertRuntimeConversationMessage(this.#database, workflowId, snapshot);
  }

  readRuntimeConversationMessage(
    workflowId: string,
    conversationId: string,
    messageId: string,
  ): RuntimeConversationSnapshot | null {
    return readRuntimeConversationMessage(this.#database, workflowId, conversationId, messageId);
  }

  // Runs

  upsertLocalRunRecord(workflowId: string, record: Partial<LocalRunRecord>): LocalRunRecord {
    return runs.upsertLocalRunRecord(this.#database, workflowId, record);
  }

  upsertLiveLocalRunRecord(workflowId: string, record: Partial<LocalRunRecord>): boolean {
    return runs.upsertLiveLocalRunRecord(this.#database, workflowId, record);
  }

  recoverInterruptedLocalRuns(
    interruptedAt?: string,
    options?: { includeScheduledRuns?: boolean },
  ): number {
    return recoverInterruptedLocalRuns(this.#database, interruptedAt, options);
  }

  listLocalRunRecords(workflowId: string, limit?: number): LocalRunSummary[] {
    return runs.listLocalRunRecords(this.#database, workflowId, limit);
  }

  readLocalRunSummaries(): Record<string, LocalRunSummary[]> {
    return runs.readLocalRunSummaries(this.#database);
  }

  listRecentLocalRunTasks(options?: { limit?: number; offset?: number }): RecentLocalRunTaskPage {
    return listRecentLocalRunTasks(this.#database, options);
  }

  getLocalRunRecord(workflowId: string, runId: string): LocalRunRecord | null {
    return runs.getLocalRunRecord(this.#database, workflowId, runId);
  }

  getLocalRunLogs(workflowId: string, runId: string): LocalRunLogs | null {
    return runs.getLocalRunLogs(this.#database, workflowId, runId);
  }

  getLocalRunStorageReport(
    workflowId: string,
    runId: string,
  ): { report: CompactWorkflowExecutionReport } | null {
    return runs.getLocalRunStorageReport(this.#database, workflowId, runId);
  }

  deleteLocalRunRecord(workflowId: string, runId: string): boolean {
    return runs.deleteLocalRunRecord(this.#database, workflowId, runId);
  }

  // Managed files

  upsertWorkflowFile(file: { metadata: unknown; storagePath: string }): StoredFileReference {
    return files.upsertWorkflowFile(this.#database, file);
  }

  getWorkflowFile(fileId: string): WorkflowFileRecord | null {
    return files.getWorkflowFile(this.#database, fileId);
  }

  deleteWorkflowFile(fileId: string): void {
    files.deleteWorkflowFile(this.#database, fileId);
  }

  listUnreferencedWorkflowFiles(options?: {
    workflowId?: string;
    conversationId?: string;
  }): StoredFileReference[] {
    return files.listUnreferencedWorkflowFiles(this.#database, options);
  }

  listPendingMigrationFileCleanup(scope?: cleanup.FileCleanupScope): StoredFileReference[] {
    return cleanup.listPendingMigrationFileCleanup(this.#database, scope);
  }

  isPendingMigrationFileCleanup(fileId: string): boolean {
    return cleanup.isPendingMigrationFileCleanup(this.#database, fileId);
  }

  completePendingMigrationFileCleanup(fileId: string): boolean {
    return cleanup.completePendingMigrationFileCleanup(this.#database, fileId);
  }

  // Board configurations

  readKanbanConfigurations(workflowId: string): KanbanConfigurationState {
    return kanban.readKanbanConfigurations(this.#database, workflowId);
  }

  ensureKanbanConfigurations(
    workflowId: string,
    defaultValues: Record<string, string>,
  ): KanbanConfigurationState {
    return kanban.ensureKanbanConfigurations(this.#database, workflowId, defaultValues);
  }

  createKanbanConfiguration(
    workflowId: string,
    name: string,
    values: Record<string, string>,
  ): KanbanConfigurationState {
    return kanban.createKanbanConfiguration(this.#database, workflowId, name, values);
  }

  duplicateKanbanConfiguration(
    workflowId: string,
    configurationId: string,
    values?: Record<string, string>,
  ): KanbanConfigurationState {
    return kanban.duplicateKanbanConfiguration(this.#database, workflowId, configurationId, values);
  }

  updateKanbanConfiguration(
    workflowId: string,
    configurationId: string,
    updates: { name?: string; values?: Record<string, string> },
  ): KanbanConfigurationState {
    return kanban.updateKanbanConfiguration(this.#database, workflowId, configurationId, updates);
  }

  renameKanbanConfiguration(
    workflowId: string,
    configurationId: string,
    name: string,
  ): KanbanConfigurationState {
    return this.updateKanbanConfiguration(workflowId, configurationId, { name });
  }

  saveKanbanConfigurationValues(
    workflowId: string,
    configurationId: string,
    values: Record<string, string>,
  ): KanbanConfigurationState {
    return this.updateKanbanConfiguration(workflowId, configurationId, { values });
  }

  selectKanbanConfiguration(workflowId: string, configurationId: string): KanbanConfigurationState {
    return kanban.selectKanbanConfiguration(this.#database, workflowId, configurationId);
  }

  deleteKanbanConfiguration(workflowId: string, configurationId: string): KanbanConfigurationState {
    return kanban.deleteKanbanConfiguration(this.#database, workflowId, configurationId);
  }

  deleteKanbanProjectState(workflowId: string): void {
    kanban.deleteKanbanProjectState(this.#database, workflowId);
  }

  // Schedules and their fires

  listWorkflowSchedules(workflowId: string): PreviewedWorkflowSchedule[] {
    return schedules.listWorkflowSchedules(this.#database, workflowId);
  }

  getWorkflowSchedule(workflowId: string, scheduleId: string): WorkflowScheduleRecord | null {
    return schedules.getWorkflowSchedule(this.#database, workflowId, scheduleId);
  }

  createWorkflowSchedule(record: WorkflowScheduleRecord): PreviewedWorkflowSchedule {
    return schedules.createWorkflowSchedule(this.#database, record);
  }

  updateWorkflowSchedule(
    update: schedules.WorkflowScheduleUpdate,
  ): PreviewedWorkflowSchedule | "active_fire" | null {
    return schedules.updateWorkflowSchedule(this.#database, update);
  }

  deleteWorkflowSchedule(
    workflowId: string,
    scheduleId: string,
  ): "deleted" | "not_found" | "active_fire" {
    return schedules.deleteWorkflowSchedule(this.#database, workflowId, scheduleId);
  }

  deleteWorkflowScheduleProjectState(workflowId: string): void {
    schedules.deleteWorkflowScheduleProjectState(this.#database, workflowId);
  }

  claimNextWorkflowScheduleFire(
    options: claims.WorkflowScheduleClaimOptions,
  ): WorkflowScheduleClaim {
    return claims.claimNextWorkflowScheduleFire(this.#database, options);
  }

  createImmediateWorkflowScheduleFire(
    workflowId: string,
    scheduleId: string,
    time?: Date | string,
  ): WorkflowScheduleClaim {
    return claims.createImmediateWorkflowScheduleFire(this.#database, workflowId, scheduleId, time);
  }

  listWorkflowScheduleFires(options: fires.WorkflowScheduleFireQuery): WorkflowScheduleFire[] {
    return fires.listWorkflowScheduleFires(this.#database, options);
  }

  listActiveWorkflowScheduleFires(): WorkflowScheduleFire[] {
    return fires.listActiveWorkflowScheduleFires(this.#database);
  }

  getWorkflowScheduleFire(fireId: string): WorkflowScheduleFire | null {
    return fires.getWorkflowScheduleFire(this.#database, fireId);
  }

  markWorkflowScheduleFireRunning(
    fireId: string,
    startedAt?: Date | string,
  ): WorkflowScheduleFire | null {
    return fires.markWorkflowScheduleFireRunning(this.#database, fireId, startedAt);
  }

  finishWorkflowScheduleFire(
    outcome: fires.WorkflowScheduleFireOutcome,
  ): WorkflowScheduleFire | null {
    return fires.finishWorkflowScheduleFire(this.#database, outcome);
  }

  reconcileWorkflowScheduleFireForRun(
    run: Pick<LocalRunRecord, "runId" | "status">,
  ): WorkflowScheduleFire | null {
    return fires.reconcileWorkflowScheduleFireForRun(this.#database, run);
  }

  // Whole workflows

  readWorkflowKVRevision(workflowId: string): string {
    return kvRevisions.readWorkflowKVRevision(this.#database, workflowId);
  }

  incrementWorkflowKVRevision(workflowId: string): string {
    return kvRevisions.incrementWorkflowKVRevision(this.#database, workflowId);
  }

  rebindWorkflowId(previousWorkflowId: string, nextWorkflowId: string): void {
    rebindWorkflowId(this.#database, previousWorkflowId, nextWorkflowId);
  }
}
