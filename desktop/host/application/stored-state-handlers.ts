import type { HostHandlers } from "../bridge/index.ts";
import { getCurrentProjectId } from "../local-projects/index.ts";
import type { WorkflowConversations } from "../store/index.ts";
import type { DesktopHost } from "./desktop-host.ts";

/** The conversations and runs that are kept. Writes take their turn with the clean-up of run files. */
export function createStoredStateHandlers({ store }: DesktopHost) {
  const database = () => store.getLocalDesktopStore();
  const replaceConversations = (conversations: Record<string, WorkflowConversations>) =>
    store.withMigrationFileReferenceWrite(() => {
      database().replaceWorkflowConversations(conversations);
      return database().readSnapshot();
    });
  return {
    readLocalDesktopState: () =>
      store.withMigrationFileReferenceWrite(() => {
        database().recoverInterruptedLocalRuns();
        return database().readSnapshot();
      }),
    migrateLocalConversations: replaceConversations,
    saveLocalConversations: replaceConversations,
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
    getLocalRunRecord: (workflowId, runId) => database().getLocalRunRecord(workflowId, runId),
    getLocalRunStorageReport: (workflowId, runId) =>
      database().getLocalRunStorageReport(workflowId, runId),
    saveLocalRuntimeSnapshot: (projectId, { runRecord, conversation }) =>
      store.withMigrationFileReferenceWrite(() => {
        // The page may not know yet that the project was bound to a server.
        const workflowId = getCurrentProjectId(projectId);
        const isSaved = database().upsertLiveLocalRunRecord(workflowId, runRecord);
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
