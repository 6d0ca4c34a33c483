import type { WorkflowConversations } from "../../model/conversations/index.ts";

export interface ConversationsRecord {
  /** Whether the reading of the stored conversations has ended, well or not. */
  localDesktopStateHydrated: boolean;
  /** Of local projects. These are stored. */
  workflowConversations: WorkflowConversations;
  /** Of server projects, which live as long as the page. A bound project has the same id on both sides. */
  serverConversations: WorkflowConversations;
}

export const initialConversations: ConversationsRecord = {
  localDesktopStateHydrated: false,
  workflowConversations: {},
  serverConversations: {},
};
