import type { DatabaseSync } from "node:sqlite";
import { openDatabase } from "./database.ts";
import { readMessagesInPieces, readWorkflowConversations } from "./read-conversations.ts";
import type { StoredMessage, WorkflowConversations } from "./types.ts";

/** Whatever else the host has to tell the page waits no longer than for so much text. */
const PIECE_LENGTH = 250_000;

/**
 * All conversations as they are at the moment of its making, whatever is written later. It holds a connection
 * of its own until the last message is read, or until it is closed.
 */
export class ConversationReading {
  /** Without their messages. */
  readonly conversations: Record<string, WorkflowConversations>;
  readonly #database: DatabaseSync;
  readonly #pieces: Iterator<StoredMessage[]>;

  constructor(databasePath: string) {
    this.#database = openDatabase(databasePath);
    // What the first statement finds is what the others see.
    this.#database.exec("BEGIN");
    this.conversations = readWorkflowConversations(this.#database, { withMessages: false });
    this.#pieces = readMessagesInPieces(this.#database, this.conversations, PIECE_LENGTH);
  }

  /**
   * Some of the messages, oldest first in each conversation; undefined after the last. Fails once it is closed: who
   * took that for the end would store the conversations without the others.
   */
  readMessages(): StoredMessage[] | undefined {
    if (!this.#database.isOpen) throw new Error("The conversations are not being read any more.");
    const { done, value } = this.#pieces.next();
    if (done) this.close();
    return value;
  }

  close(): void {
    if (this.#database.isOpen) this.#database.close();
  }
}
