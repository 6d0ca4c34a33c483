/**
 * Remembers the messages of every conversation session as they stand in the database. Comparing with them
 * takes a fraction of the time that reading them back would take.
 */
import type { DatabaseSync } from "node:sqlite";
import type { ConversationSession } from "./types.ts";

export type SessionContent = Required<Pick<ConversationSession, "messages" | "queuedInputs">>;

interface WrittenSessions {
  /** Changes when another connection has written to the file. */
  dataVersion: unknown;
  contents: Map<string, SessionContent>;
}

const writtenSessions = new WeakMap<DatabaseSync, WrittenSessions>();

/** By `sessionKey`, as far as it is known. Whoever writes messages keeps it right. */
export function readWrittenSessions(database: DatabaseSync): Map<string, SessionContent> {
  const dataVersion = database.prepare("PRAGMA data_version").get()?.data_version;
  const known = writtenSessions.get(database);
  if (known?.dataVersion === dataVersion) return known!.contents;
  const contents = new Map<string, SessionContent>();
  writtenSessions.set(database, { dataVersion, contents });
  return contents;
}

export function sessionKey(workflowId: string, conversationId: string): string {
  return JSON.stringify([workflowId, conversationId]);
}
