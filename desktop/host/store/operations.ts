import type { HandedOverRuns } from "../runs/index.ts";
import type {
  ConversationChanges,
  LocalDesktopStateSnapshot,
  StoredMessage,
  WorkflowConversations,
} from "./types.ts";

/** The conversations that are kept. */
export interface StoredStateOperations {
  /** All that is kept, with the runs that go on. */
  readLocalDesktopState(): Promise<LocalDesktopStateSnapshot & HandedOverRuns>;
  /**
   * The same for a page that begins. The messages of the conversations follow, as they are at this moment: they can
   * be very many, and everything else goes before them.
   */
  openLocalDesktopState(): Promise<LocalDesktopStateSnapshot & HandedOverRuns>;
  /** The next messages, oldest first in each conversation; undefined after the last. */
  readLocalMessages(): Promise<StoredMessage[] | undefined>;
  /** Takes over the conversations that an older page kept in the browser. */
  migrateLocalConversations(
    conversations: Record<string, WorkflowConversations>,
  ): Promise<LocalDesktopStateSnapshot>;
  /** Replaces all conversations. */
  saveLocalConversations(
    conversations: Record<string, WorkflowConversations>,
  ): Promise<LocalDesktopStateSnapshot>;
  /** Stores what has changed of the conversations, by workflow id. */
  saveLocalConversationChanges(changes: Record<string, ConversationChanges>): Promise<void>;
  completeLocalDesktopStateMigration(): Promise<void>;
}
