/*
 * Answers what a page asks about runs: to start them, to give or refuse them input, and to read or
 * delete what is kept of them. Requests that move a run on go through the functions of
 * run-requests, and their results are cut to what a page needs. The database lags behind a run
 * that goes on, so reading one record first saves the live run, and reading its logs waits for its
 * process. Changes to run records go through the write wrappers of the store.
 */
import type { RoomHandlers } from "../bridge/room-handlers.ts";
import { readFormerProjectNames } from "../local-projects/index.ts";
import type { RunOperations } from "./operations.ts";
import { removeDeletedMemory } from "./deleted-memory.ts";
import { createLocalRunAnswer, withShortLogs } from "./page-records.ts";
import {
  cancelLocalWorkflowUserInput,
  startLocalRun,
  submitLocalWorkflowUserInput,
} from "./run-requests.ts";
import type { RunHost } from "./types.ts";

/** Runs that go on, and those that are kept. Writes take their turn with the clean-up of run files. */
export function createRunHandlers(host: RunHost): RoomHandlers<RunOperations> {
  const { store, liveRuns, toolRequests } = host;
  // Asked anew by each handler, so that creating the handlers does not touch the database.
  const stored = () => store.getLocalDesktopStore();
  return {
    runLocalProject: async (...run) => createLocalRunAnswer(await startLocalRun(host, ...run)),
    // Knows only the runs handed over at the last reading of the desktop state; for others
    // awaitEnd throws, which the page gets as a rejection.
    awaitLocalRun: async (requestId) => createLocalRunAnswer(await liveRuns.awaitEnd(requestId)),
    submitLocalWorkflowUserInput: async (...answer) =>
      createLocalRunAnswer(await submitLocalWorkflowUserInput(host, ...answer)),
    async cancelLocalWorkflowUserInput(...question) {
      const { runRecord } = await cancelLocalWorkflowUserInput(host, ...question);
      // A cancellation that fails rejects before this, so the answer never says false.
      return { cancelled: true, runRecord: withShortLogs(runRecord) };
    },
    listLocalRunRecords: (workflowId, limit) => stored().listLocalRunRecords(workflowId, limit),
    async listRecentLocalRunTasks(limit, offset) {
      const formerNames = await readFormerProjectNames();
      const { items, ...page } = stored().listRecentLocalRunTasks({ limit, offset });
      return {
        ...page,
        items: items.map((task) => ({
          ...task,
          workflowName: formerNames.get(task.workflowId) ?? task.workflowName,
        })),
      };
    },
    async getLocalRunRecord(workflowId, runId) {
      // Does nothing for a run that is not followed; its record is then read as it was stored.
      await liveRuns.save(runId);
      const run = withShortLogs(stored().getLocalRunRecord(workflowId, runId));
      const clientRequestId = liveRuns.findRequestId(runId);
      // Its process may still say more.
      const isProcessLeft = toolRequests.isUnderWay(runId);
      return (
        run && {
          ...run,
          ...(clientRequestId && { clientRequestId }),
          ...(isProcessLeft && { hasLongLogs: true }),
        }
      );
    },
    async getLocalRunLogs(workflowId, runId) {
      // A process that outlives its run is followed in a request with the same id, which adds the
      // late output to the record before it ends. Read earlier, the logs would lack it.
      await toolRequests.awaitEnd(({ id }) => id === runId);
      return stored().getLocalRunLogs(workflowId, runId);
    },
    async getLocalRunStorageReport(workflowId, runId) {
      await liveRuns.save(runId);
      return stored().getLocalRunStorageReport(workflowId, runId);
    },
    saveLocalRuntimeSnapshot: (workflowId, { runRecord, conversation }) =>
      store.withMigrationFileReferenceWrite((database) => {
        const isSaved = database.upsertLiveLocalRunRecord(workflowId, runRecord);
        // The message goes with its record: where the record was not taken, as for a run that has
        // already ended in the database, the message is left out too.
        if (isSaved && conversation) {
          database.upsertRuntimeConversationMessage(workflowId, conversation);
        }
      }),
    deleteLocalRunRecord: (workflowId, runId) =>
      store.withLocalRunFileReferenceWrite((database) => ({
        deleted: database.deleteLocalRunRecord(workflowId, runId),
      })),
    async deleteLocalConversationMemory(workflowId, conversationId) {
      // Noted before the removal, which is given only the host and not which conversation is
      // meant.
      stored().noteDeletedConversation(workflowId, conversationId);
      await removeDeletedMemory(host);
    },
  };
}
