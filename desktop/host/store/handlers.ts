/*
 * Answers the page's requests for stored conversations and runs. Apart from reading messages and
 * starting the clean-up, each handler does its work in one turn of the store's queue, so no
 * managed file is deleted in the middle of it. Live runs are handed over in the same turn as the
 * state that they complete.
 */
import type { RoomHandlers } from "../bridge/room-handlers.ts";
import type { LiveRuns } from "../runs/index.ts";
import type { HostStore } from "./host-store.ts";
import type { StoredStateOperations } from "./operations.ts";
import type { WorkflowConversations } from "./types.ts";

/** What the stored state needs of the application. */
export interface StoredStateHost {
  readonly store: HostStore;
  readonly liveRuns: Pick<LiveRuns, "handOver">;
}

/** The conversations that are kept. Writes take their turn with the clean-up of run files. */
export function createStoredStateHandlers({
  store,
  liveRuns,
}: StoredStateHost): RoomHandlers<StoredStateOperations> {
  // Reads back within the same turn, so the answer holds no later write from the queue.
  const replaceConversations = (conversations: Record<string, WorkflowConversations>) =>
    store.withMigrationFileReferenceWrite((database) => {
      database.replaceWorkflowConversations(conversations);
      return database.readSnapshot();
    });
  return {
    readLocalDesktopState: () =>
      store.withMigrationFileReferenceWrite((database) => ({
        ...database.readSnapshot(),
        ...liveRuns.handOver(database),
      })),
    openLocalDesktopState: () =>
      store.withMigrationFileReferenceWrite((database) => ({
        workflowConversations: store.openConversations().conversations,
        localRunRecords: database.readLocalRunSummaries(),
        ...liveRuns.handOver(database),
      })),
    // Takes no turn, and throws unless `openLocalDesktopState` has begun a reading.
    readLocalMessages: () => store.readMessages(),
    migrateLocalConversations: replaceConversations,
    saveLocalConversations: replaceConversations,
    saveLocalConversationChanges: (changes) =>
      store.withMigrationFileReferenceWrite((database) => {
        // If the database is locked at the second project, the retry saves the first one again.
        for (const [projectId, changed] of Object.entries(changes)) {
          database.saveConversationChanges(projectId, changed);
        }
      }),
    // Returns without waiting for the clean-up.
    completeLocalDesktopStateMigration() {
      store
        .getMigrationFileCleanupCoordinator()
        .cleanup("all")
        .catch(() => {
          // What could not be removed stays queued for the next clean-up.
        });
    },
  };
}
