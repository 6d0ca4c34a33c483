import type { HandedOverRuns } from "../runs/index.ts";
import type {
  ConversationChanges,
  LocalDesktopStateSnapshot,
  WorkflowConversations,
} from "./types.ts";

/** The conversations that are kept. */
export interface StoredStateOperations {
  /** What the page starts from, with the runs that go on. */
  readLocalDesktopState(): Promise<LocalDesktopStateSnapshot & HandedOverRuns>;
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
