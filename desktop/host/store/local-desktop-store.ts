/*
 * Joins the store's separate modules into one object around a single database connection. The
 * constructor sets the connection up and brings the schema up to date before any operation can
 * run. After that, a method typically turns the workflow ids it was given into the current ones
 * and hands them, with the connection, to the module that does the work. Ids of runs, files,
 * conversations and fires go through unchanged. `close` ends the background work and then the
 * connection, and the store can't be used afterwards.
 */
import type { DatabaseSync } from "node:sqlite";
import { queueAbandonedFiles } from "./abandoned-files.ts";
import type { CompactWorkflowExecutionReport } from "./compact-reports/index.ts";
import * as conversations from "./conversations.ts";
import {
  withCurrentAssistantTarget,
  withCurrentContexts,
  withCurrentOwner,
  type GetCurrentId,
} from "./current-ids.ts";
import { getSchemaVersion, openDatabase, transaction } from "./database.ts";
import * as deletions from "./deleted-conversations.ts";
import * as cleanup from "./file-cleanup.ts";
import { recoverInterruptedLocalRuns } from "./interrupted-runs.ts";
import { prepareGivingBack, startGivingBack } from "./free-pages.ts";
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

/**
 * The open database. Every operation is synchronous and is stored whole or not at all.
 *
 * `HostStore` hands it out whole only while no file is deleted, and at other times as `FileSafeDesktopStore`.
 *
 *     const store = new LocalDesktopStore(path.join(userDataDir, "orvanta.sqlite"));
 *     store.recoverInterruptedLocalRuns(new Date().toISOString(), { includeScheduledRuns: true });
 */
export class LocalDesktopStore {
  /**
   * Handed to the modules with each call; they get their connection from here and don't open one.
   */
  readonly #database: DatabaseSync;
  /**
   * Has to give back an id that hasn't changed as it is, as the constructor's default does.
   */
  readonly #currentId: GetCurrentId;
  /**
   * Set by the last step of the constructor, so it exists once a store has been built.
   */
  readonly #stopGivingBack: () => void;

  /**
   * Creates the file when there is none, and brings one of an older version up to date. Every id that an
   * operation is given goes through `getCurrentId` first, so that nobody has to know whether it has changed.
   */
  constructor(databasePath: string, getCurrentId: GetCurrentId = (workflowId) => workflowId) {
    this.#currentId = getCurrentId;
    // Outside the `try`: if opening fails, there is no connection to close.
    this.#database = openDatabase(databasePath);
    try {
      // SQLite keeps this setting per connection, not in the file, so it's needed at each opening.
      // It has no effect inside a transaction and therefore comes before the steps that write.
      this.#database.exec("PRAGMA foreign_keys = ON");
      prepareGivingBack(this.#database);
      // With a write-ahead log, readers on other connections don't block the writer, nor the
      // writer them. SQLite can't switch to it inside a transaction.
      this.#database.exec("PRAGMA journal_mode = WAL");
      // Goes before anything that relies on the present tables, such as the step for schedules
      // below.
      migrate(this.#database);
      schedules.holdFilesOfOlderSchedules(this.#database);
      // Started last, so that a failure in an earlier step leaves nothing to stop and the `catch`
      // has just the connection to close.
      this.#stopGivingBack = startGivingBack(this.#database);
    } catch (error) {
      // The caller gets no object when a constructor throws, so nobody else could close this
      // connection.
      this.#database.close();
      throw error;
    }
  }

  close(): void {
    // Comes first because what it stops was started on this connection, which is gone after the
    // next line.
    this.#stopGivingBack();
    this.#database.close();
  }

  getSchemaVersion(): number {
    return getSchemaVersion(this.#database);
  }

  /** Operations that run in a transaction of their own can't be called inside. */
  transaction<T>(callback: () => T): T {
    return transaction(this.#database, callback);
  }

  /**
   * Runs come as summaries, not as full records; `getLocalRunRecord` reads a single one whole.
   * Both reads happen in one synchronous call, so no other code of this process can write between
   * them.
   */
  readSnapshot(): LocalDesktopStateSnapshot {
    return {
      workflowConversations: readWorkflowConversations(this.#database),
      localRunRecords: this.readLocalRunSummaries(),
    };
  }

  // Conversations

  readWorkflowConversations(): Record<string, WorkflowConversations> {
    return readWorkflowConversations(this.#database);
  }

  /**
   * The state carries workflow ids too, in its contexts, so translating the keys alone would leave
   * old ones inside.
   */
  replaceWorkflowConversations(byWorkflow: Record<string, WorkflowConversations>): void {
    conversations.replaceWorkflowConversations(
      this.#database,
      Object.entries(byWorkflow).map(([workflowId, state]) => [
        this.#currentId(workflowId),
        withCurrentContexts(state, this.#currentId),
      ]),
    );
  }

  /**
   * As in `replaceWorkflowConversations`, the contexts inside the changes are translated along
   * with the id.
   */
  saveConversationChanges(workflowId: string, changes: ConversationChanges): void {
    conversations.saveConversationChanges(
      this.#database,
      this.#currentId(workflowId),
      withCurrentContexts(changes, this.#currentId),
    );
  }

  upsertRuntimeConversationMessage(
    workflowId: string,
    snapshot: RuntimeConversationSnapshot,
  ): void {
    // The context key is translated as well. It stands after the spread, since the snapshot's own
    // key would win otherwise.
    conversations.upsertRuntimeConversationMessage(this.#database, this.#currentId(workflowId), {
      ...snapshot,
      contextKey: this.#currentId(snapshot.contextKey),
    });
  }

  readRuntimeConversationMessage(
    workflowId: string,
    conversationId: string,
    messageId: string,
  ): RuntimeConversationSnapshot | null {
    return readRuntimeConversationMessage(
      this.#database,
      this.#currentId(workflowId),
      conversationId,
      messageId,
    );
  }

  /**
   * The note is kept under the current id, even if the caller still knows the workflow by an
   * earlier one.
   */
  noteDeletedConversation(workflowId: string, conversationId: string): void {
    const id = this.#currentId(workflowId);
    deletions.noteDeletedConversation(this.#database, { workflowId: id, conversationId });
  }

  listDeletedConversations(): deletions.DeletedConversation[] {
    return deletions.listDeletedConversations(this.#database);
  }

  /**
   * The workflow id inside isn't translated here, so pass an entry just as
   * `listDeletedConversations` gives it.
   */
  forgetDeletedConversation(conversation: deletions.DeletedConversation): void {
    deletions.forgetDeletedConversation(this.#database, conversation);
  }

  // Runs

  upsertLocalRunRecord(workflowId: string, record: Partial<LocalRunRecord>): LocalRunRecord {
    // A record can name a workflow in its assistant target as well, which is why it's translated
    // beside the id. The record may be partial; the answer is the full one.
    return runs.upsertLocalRunRecord(
      this.#database,
      this.#currentId(workflowId),
      withCurrentAssistantTarget(record, this.#currentId),
    );
  }

  /**
   * Ids are treated as in `upsertLocalRunRecord`, but the answer is a boolean and not the stored
   * record.
   */
  upsertLiveLocalRunRecord(workflowId: string, record: Partial<LocalRunRecord>): boolean {
    return runs.upsertLiveLocalRunRecord(
      this.#database,
      this.#currentId(workflowId),
      withCurrentAssistantTarget(record, this.#currentId),
    );
  }

  /**
   * Goes through the open runs of all workflows, so there is no id to translate. Left-out
   * arguments mean the present time and no scheduled runs. Even with `includeScheduledRuns`, a
   * scheduled run that waits for input stays open.
   */
  recoverInterruptedLocalRuns(
    interruptedAt?: string,
    options?: { includeScheduledRuns?: boolean },
  ): number {
    return recoverInterruptedLocalRuns(this.#database, interruptedAt, options);
  }

  /**
   * A missing limit is passed on as undefined, which leaves the choice to the module.
   */
  listLocalRunRecords(workflowId: string, limit?: number): LocalRunSummary[] {
    return runs.listLocalRunRecords(this.#database, this.#currentId(workflowId), limit);
  }

  readLocalRunSummaries(): Record<string, LocalRunSummary[]> {
    return runs.readLocalRunSummaries(this.#database);
  }

  listRecentLocalRunTasks(options?: { limit?: number; offset?: number }): RecentLocalRunTaskPage {
    return listRecentLocalRunTasks(this.#database, options);
  }

  getLocalRunRecord(workflowId: string, runId: string): LocalRunRecord | null {
    return runs.getLocalRunRecord(this.#database, this.#currentId(workflowId), runId);
  }

  getLocalRunLogs(workflowId: string, runId: string): LocalRunLogs | null {
    return runs.getLocalRunLogs(this.#database, this.#currentId(workflowId), runId);
  }

  /**
   * The report comes wrapped in an object, so a null answer is distinct from whatever the report
   * holds.
   */
  getLocalRunStorageReport(
    workflowId: string,
    runId: string,
  ): { report: CompactWorkflowExecutionReport } | null {
    return runs.getLocalRunStorageReport(this.#database, this.#currentId(workflowId), runId);
  }

  deleteLocalRunRecord(workflowId: string, runId: string): boolean {
    return runs.deleteLocalRunRecord(this.#database, this.#currentId(workflowId), runId);
  }

  // Managed files

  upsertWorkflowFile({
    metadata,
    storagePath,
  }: {
    metadata: unknown;
    storagePath: string;
  }): StoredFileReference {
    // The metadata is of unknown shape at this point. Its owner may name a workflow and is
    // translated before the module gets to see it.
    return files.upsertWorkflowFile(this.#database, {
      metadata: withCurrentOwner(metadata, this.#currentId),
      storagePath,
    });
  }

  getWorkflowFile(fileId: string): WorkflowFileRecord | null {
    return files.getWorkflowFile(this.#database, fileId);
  }

  deleteWorkflowFile(fileId: string): void {
    files.deleteWorkflowFile(this.#database, fileId);
  }

  listUnreferencedWorkflowFiles({
    workflowId,
    conversationId,
  }: { workflowId?: string; conversationId?: string } = {}): StoredFileReference[] {
    // `&&` keeps a missing workflow id missing, so that `getCurrentId` isn't called without one.
    // Either filter can be left out, or both.
    return files.listUnreferencedWorkflowFiles(this.#database, {
      conversationId,
      workflowId: workflowId && this.#currentId(workflowId),
    });
  }

  /**
   * Answers a promise, unlike the other operations, so its work needn't be over when the call
   * returns. Await it before relying on the queue or closing the store.
   */
  queueAbandonedFiles(): Promise<void> {
    return queueAbandonedFiles(this.#database);
  }

  /**
   * What is listed here is still pending. With no scope given, the module's own default applies.
   */
  listPendingMigrationFileCleanup(scope?: cleanup.FileCleanupScope): StoredFileReference[] {
    return cleanup.listPendingMigrationFileCleanup(this.#database, scope);
  }

  isPendingMigrationFileCleanup(fileId: string): boolean {
    return cleanup.isPendingMigrationFileCleanup(this.#database, fileId);
  }

  dropPendingMigrationFileCleanup(fileId: string): void {
    cleanup.dropPendingMigrationFileCleanup(this.#database, fileId);
  }

  completePendingMigrationFileCleanup(fileId: string): boolean {
    return cleanup.completePendingMigrationFileCleanup(this.#database, fileId);
  }

  // Board configurations

  readKanbanConfigurations(workflowId: string): KanbanConfigurationState {
    // A board goes by its workflow's id, so that one is translated in all board operations.
    // Configuration ids are random and don't change with the workflow.
    return kanban.readKanbanConfigurations(this.#database, this.#currentId(workflowId));
  }

  ensureKanbanConfigurations(
    workflowId: string,
    defaultValues: Record<string, string>,
  ): KanbanConfigurationState {
    // Suits each opening of a board: the defaults are stored the first time and ignored as long as
    // the board has a configuration.
    return kanban.ensureKanbanConfigurations(
      this.#database,
      this.#currentId(workflowId),
      defaultValues,
    );
  }

  createKanbanConfiguration(
    workflowId: string,
    name: string,
    values: Record<string, string>,
  ): KanbanConfigurationState {
    return kanban.createKanbanConfiguration(
      this.#database,
      this.#currentId(workflowId),
      name,
      values,
    );
  }

  duplicateKanbanConfiguration(
    workflowId: string,
    configurationId: string,
    values?: Record<string, string>,
  ): KanbanConfigurationState {
    // Leaving `values` out copies those of the source, while an empty object makes a copy without
    // any.
    return kanban.duplicateKanbanConfiguration(
      this.#database,
      this.#currentId(workflowId),
      configurationId,
      values,
    );
  }

  updateKanbanConfiguration(
    workflowId: string,
    configurationId: string,
    updates: { name?: string; values?: Record<string, string> },
  ): KanbanConfigurationState {
    // Members left out of `updates` keep their stored value. New values replace the whole set and
    // may release files that the old ones held.
    return kanban.updateKanbanConfiguration(
      this.#database,
      this.#currentId(workflowId),
      configurationId,
      updates,
    );
  }

  renameKanbanConfiguration(
    workflowId: string,
    configurationId: string,
    name: string,
  ): KanbanConfigurationState {
    // The id goes on untranslated because `updateKanbanConfiguration` does that. With no values
    // passed, the stored ones and their files stay held.
    return this.updateKanbanConfiguration(workflowId, configurationId, { name });
  }

  saveKanbanConfigurationValues(
    workflowId: string,
    configurationId: string,
    values: Record<string, string>,
  ): KanbanConfigurationState {
    // Pass the full set, since nothing is merged: saving `{ tone: "wet" }` over a tone and a file
    // removes the file parameter and lets go of its file.
    return this.updateKanbanConfiguration(workflowId, configurationId, { values });
  }

  selectKanbanConfiguration(workflowId: string, configurationId: string): KanbanConfigurationState {
    return kanban.selectKanbanConfiguration(
      this.#database,
      this.#currentId(workflowId),
      configurationId,
    );
  }

  /**
   * Throws for the last configuration of a board. The state it answers names the new active one,
   * which may differ from before even if another was deleted.
   */
  deleteKanbanConfiguration(workflowId: string, configurationId: string): KanbanConfigurationState {
    return kanban.deleteKanbanConfiguration(
      this.#database,
      this.#currentId(workflowId),
      configurationId,
    );
  }

  /**
   * Removes the last configuration too, which `deleteKanbanConfiguration` refuses to do.
   */
  deleteKanbanProjectState(workflowId: string): void {
    kanban.deleteKanbanProjectState(this.#database, this.#currentId(workflowId));
  }

  // Schedules and their fires

  listWorkflowSchedules(workflowId: string): PreviewedWorkflowSchedule[] {
    return schedules.listWorkflowSchedules(this.#database, this.#currentId(workflowId));
  }

  getWorkflowSchedule(workflowId: string, scheduleId: string): WorkflowScheduleRecord | null {
    return schedules.getWorkflowSchedule(this.#database, this.#currentId(workflowId), scheduleId);
  }

  createWorkflowSchedule(record: WorkflowScheduleRecord): PreviewedWorkflowSchedule {
    // The translated id comes after the spread, so it replaces the one in the record. The caller's
    // object isn't changed.
    return schedules.createWorkflowSchedule(this.#database, {
      ...record,
      workflowId: this.#currentId(record.workflowId),
    });
  }

  /**
   * Tell the three answers apart explicitly: "active_fire" is a non-empty text, so a plain truth
   * test would take it for an updated schedule.
   */
  updateWorkflowSchedule(
    update: schedules.WorkflowScheduleUpdate,
  ): PreviewedWorkflowSchedule | "active_fire" | null {
    return schedules.updateWorkflowSchedule(this.#database, {
      ...update,
      workflowId: this.#currentId(update.workflowId),
    });
  }

  /**
   * All three answers count as true in a condition, so compare with "deleted".
   */
  deleteWorkflowSchedule(
    workflowId: string,
    scheduleId: string,
  ): "deleted" | "not_found" | "active_fire" {
    return schedules.deleteWorkflowSchedule(
      this.#database,
      this.#currentId(workflowId),
      scheduleId,
    );
  }

  deleteWorkflowScheduleProjectState(workflowId: string): void {
    schedules.deleteWorkflowScheduleProjectState(this.#database, this.#currentId(workflowId));
  }

  claimNextWorkflowScheduleFire(
    options: claims.WorkflowScheduleClaimOptions,
  ): WorkflowScheduleClaim {
    // The options are passed on as they are, with no workflow id translated.
    return claims.claimNextWorkflowScheduleFire(this.#database, options);
  }

  createImmediateWorkflowScheduleFire(
    workflowId: string,
    scheduleId: string,
    time?: Date | string,
  ): WorkflowScheduleClaim {
    // A missing time is passed on as undefined and left to the module.
    return claims.createImmediateWorkflowScheduleFire(
      this.#database,
      this.#currentId(workflowId),
      scheduleId,
      time,
    );
  }

  listWorkflowScheduleFires(options: fires.WorkflowScheduleFireQuery): WorkflowScheduleFire[] {
    return fires.listWorkflowScheduleFires(this.#database, {
      ...options,
      workflowId: this.#currentId(options.workflowId),
    });
  }

  /**
   * Takes no workflow, unlike `listWorkflowScheduleFires`, so it isn't limited to one.
   */
  listActiveWorkflowScheduleFires(): WorkflowScheduleFire[] {
    return fires.listActiveWorkflowScheduleFires(this.#database);
  }

  getWorkflowScheduleFire(fireId: string): WorkflowScheduleFire | null {
    return fires.getWorkflowScheduleFire(this.#database, fireId);
  }

  /**
   * The fire's own id is enough to find it, so no workflow id is needed. The answer can be null,
   * which callers have to expect here and in `finishWorkflowScheduleFire`.
   */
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

  /**
   * Starts from the run and not from the fire's id. Just the run's id and status are needed, so a
   * full record or a summary of the two will do.
   */
  reconcileWorkflowScheduleFireForRun(
    run: Pick<LocalRunRecord, "runId" | "status">,
  ): WorkflowScheduleFire | null {
    return fires.reconcileWorkflowScheduleFireForRun(this.#database, run);
  }

  // Whole workflows

  readWorkflowKVRevision(workflowId: string): string {
    // Reading and incrementing translate the id alike, so a caller with an old id and one with the
    // current id reach the same count.
    return kvRevisions.readWorkflowKVRevision(this.#database, this.#currentId(workflowId));
  }

  incrementWorkflowKVRevision(workflowId: string): string {
    return kvRevisions.incrementWorkflowKVRevision(this.#database, this.#currentId(workflowId));
  }

  /** Takes both ids as they are: by then, the previous one leads to the next. */
  rebindWorkflowId(previousWorkflowId: string, nextWorkflowId: string): void {
    // Translated first, both ids would come out the same and there would be nothing left to move.
    rebindWorkflowId(this.#database, previousWorkflowId, nextWorkflowId);
  }
}
