/** Exchanges with the server that go on: runs and the revisions of data as they happen, and terminals. */
import type { ServerConnection } from "../connection.ts";
import { streamKanbanDataSourceRevisions } from "./revision-stream.ts";
import { runStream, submitUserInputStream } from "./run-stream.ts";
import { createTerminalWebSocketUrl } from "./terminal-address.ts";

export type { KanbanRevisionCallbacks } from "./revision-stream.ts";
export type { RunStreamCallbacks, RunStreamOptions } from "./run-stream.ts";

export type LiveOperations = ReturnType<typeof createLiveOperations>;

export function createLiveOperations(connection: ServerConnection) {
  return {
    runStream: runStream.bind(undefined, connection),
    submitUserInputStream: submitUserInputStream.bind(undefined, connection),
    streamKanbanDataSourceRevisions: streamKanbanDataSourceRevisions.bind(undefined, connection),
    createTerminalWebSocketUrl: createTerminalWebSocketUrl.bind(undefined, connection),
  };
}
