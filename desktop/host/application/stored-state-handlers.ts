/*
 * Answers the page's calls about stored conversations and runs from the local database. Calls that
 * change conversations or run records wait for a turn in the store, while lists and logs are read
 * directly. Runs that are still going are held by `liveRuns`, so some reads let it save or hand
 * over its part first.
 */
import type { HostHandlers } from "../bridge/index.ts";
import { withShortLogs } from "../runs/index.ts";
import type { WorkflowConversations } from "../store/index.ts";
import type { DesktopHost } from "./desktop-host.ts";

/** The conversations and runs that are kept. Writes take their turn with the clean-up of run files. */
export function createStoredStateHandlers({ store, liveRuns }: DesktopHost) {
  const database = () => store.getLocalDesktopStore();
  // The snapshot is read in the same turn as the replacement, so the page gets back the state that
  // its own write left.
  const replaceConversations = (conversations: Record<string, WorkflowConversations>) =>
    store.withMigrationFileReferenceWrite(() => {
      database().replaceWorkflowConversations(conversations);
      return database().readSnapshot();
    });
  return {
    // Takes a write turn although it reads, because `handOver` works on the database too. Its
    // fields come last and win over those of the snapshot with the same name.
    readLocalDesktopState: () =>
      store.withMigrationFileReferenceWrite(() => ({
        ...database().readSnapshot(),
        ...liveRuns.handOver(database()),
      })),
    migrateLocalConversations: replaceConversations,
    saveLocalConversations: replaceConversations,
    saveLocalConversationChanges: (changes) =>
      store.withMigrationFileReferenceWrite(() => {
        // One turn covers the changes of all projects; an empty object writes nothing.
        for (const [projectId, changed] of Object.entries(changes)) {
          database().saveConversationChanges(projectId, changed);
        }
      }),
    // Returns before the clean-up is done, so the page can't tell from the answer whether files
    // are gone.
    completeLocalDesktopStateMigration() {
      store
        .getMigrationFileCleanupCoordinator()
        .cleanup("all")
        .catch(() => {
          // What could not be removed stays queued for the next clean-up.
        });
    },
    listLocalRunRecords: (workflowId, limit) => database().listLocalRunRecords(workflowId, limit),
    listRecentLocalRunTasks: (limit, offset) =>
      database().listRecentLocalRunTasks({ limit, offset }),
    async getLocalRunRecord(workflowId, runId) {
      // The run is saved before the database is read, so that the record doesn't lag behind a run
      // still in progress.
      await liveRuns.save(runId);
      return withShortLogs(database().getLocalRunRecord(workflowId, runId));
    },
    getLocalRunLogs: (workflowId, runId) => database().getLocalRunLogs(workflowId, runId),
    async getLocalRunStorageReport(workflowId, runId) {
      await liveRuns.save(runId);
      return database().getLocalRunStorageReport(workflowId, runId);
    },
    saveLocalRuntimeSnapshot: (workflowId, { runRecord, conversation }) =>
      store.withMigrationFileReferenceWrite(() => {
        const isSaved = database().upsertLiveLocalRunRecord(workflowId, runRecord);
        // A record that the database did not take leaves the conversation as it was, so the two
        // don't drift apart.
        if (isSaved && conversation) {
          database().upsertRuntimeConversationMessage(workflowId, conversation);
        }
      }),
    deleteLocalRunRecord: (workflowId, runId) =>
      store.withLocalRunFileReferenceWrite(() => ({
        deleted: database().deleteLocalRunRecord(workflowId, runId),
      })),
  } satisfies Partial<HostHandlers>;
}
