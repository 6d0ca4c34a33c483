/** Tells a board of a server project when the data that it shows has changed there. */
import { i18n } from "@orvanta/shared/i18n";
import { isRecord, readFilledString } from "@orvanta/shared/json";
import type { DataSourceRevision } from "@orvanta/shared/kanban-project";
import { formatHttpError, isAbortError } from "../api-response.ts";
import type { ServerConnection } from "../connection.ts";
import { path, withQuery } from "../exchange.ts";
import { readLines } from "./read-lines.ts";

/**
 * Each callback is optional and is called synchronously while the stream is read, so one that
 * throws ends the reading and rejects the promise of the stream.
 */
export interface KanbanRevisionCallbacks {
  /** Comes first, with every source. */
  onSnapshot?(snapshot: { resolvedTarget: string; revisions: DataSourceRevision[] }): void;
  onRevision?(revision: DataSourceRevision): void;
  onUnavailable?(): void;
}

/** Settles when the server ends the stream or the caller aborts it, and fails when it can't be read. */
export async function streamKanbanDataSourceRevisions(
  connection: ServerConnection,
  workflow: string,
  target: string,
  callbacks: KanbanRevisionCallbacks,
  signal?: AbortSignal,
): Promise<void> {
  const address = path`/api/workflows/${workflow}/kanban/data-source-revisions`;
  const response = await connection.send(withQuery(address, { target }), { signal });
  // A successful answer may still have no body, and then there is nothing to read, so it fails
  // just as a refusal does.
  if (!response.ok || !response.body) {
    throw new Error(formatHttpError(response, i18n.t("kanbanRevisionSubscriptionUnavailable")));
  }
  try {
    await readEvents(response.body, callbacks);
  } catch (error) {
    // An abort during the reading ends quietly. Everything else goes on to the caller, including
    // what a callback or the parsing of an event has thrown.
    if (!isAbortError(error)) throw error;
  }
}

/** An event is a block of lines; an empty line ends it. */
async function readEvents(
  body: ReadableStream<Uint8Array>,
  callbacks: KanbanRevisionCallbacks,
): Promise<void> {
  // Lives outside the loop over the batches, because the lines of one event may be spread over
  // several of them.
  let block: string[] = [];
  for await (const lines of readLines(body)) {
    // With CRLF line ends the empty line would arrive as "\r", and no event would ever be seen to
    // end.
    for (const line of lines.map((text) => text.replace(/\r$/, ""))) {
      if (line !== "") {
        block.push(line);
      } else {
        tellEvent(block, callbacks);
        block = [];
      }
    }
  }
  // The stream may end without a last empty line. A block that is empty by then has no data and is
  // dropped.
  tellEvent(block, callbacks);
}

function tellEvent(block: string[], callbacks: KanbanRevisionCallbacks): void {
  // Gives the rest of every line that begins with the name, in order: of "data: 1" and "data: 2"
  // it makes ["1", "2"]. Other lines are ignored.
  const readField = (name: string) =>
    block
      .filter((line) => line.startsWith(name))
      .map((line) => line.slice(name.length).trimStart());
  const data = readField("data:");
  // The last name counts if there are several. An event without one is a "message", which no
  // branch below passes on.
  const kind = readField("event:").at(-1)?.trim() ?? "message";
  if (data.length === 0 || kind === "heartbeat") return;
  // Stands before the parsing, so the data of this event need not be JSON.
  if (kind === "unavailable") return callbacks.onUnavailable?.();
  // Data spread over several lines is one JSON text. If it is malformed, this throws and the
  // stream ends.
  const value: unknown = JSON.parse(data.join("\n"));
  if (kind === "revision") callbacks.onRevision?.(readRevision(value));
  if (kind === "snapshot") callbacks.onSnapshot?.(readSnapshot(value));
}

function readSnapshot(value: unknown) {
  const { resolvedTarget, revisions } = isRecord(value) ? value : {};
  if (typeof resolvedTarget !== "string" || !Array.isArray(revisions)) {
    throw new Error("Kanban data-source revision snapshot is invalid.");
  }
  // One invalid entry rejects the whole snapshot, while an empty list is valid.
  return { resolvedTarget, revisions: revisions.map(readRevision) };
}

function readRevision(value: unknown): DataSourceRevision {
  const fields = isRecord(value) ? value : {};
  const sourceId = readFilledString(fields.sourceId);
  const revision = readFilledString(fields.revision);
  // An empty string is refused like a missing field, and so is a value that is no record, since it
  // has no fields.
  if (!sourceId || !revision) throw new Error("Kanban data-source revision event is invalid.");
  return { sourceId, revision };
}
