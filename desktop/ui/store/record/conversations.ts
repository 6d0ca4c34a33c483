import type {
  WorkflowConversations,
  WorkflowFileReference,
} from "../../model/conversations/index.ts";
import type { ParamsDraft } from "../../model/params/index.ts";

export interface ConversationDraft {
  messageText: string;
  attachments: WorkflowFileReference[];
  /** The message has been sent, and goes as soon as the files are there that were added to it. */
  isSending?: boolean;
  /** What goes along, or stands in place of a message in projects that ask for arguments of their own. */
  params: ParamsDraft;
}

export interface ConversationsRecord {
  /** Whether the reading of the stored conversations has ended, well or not. */
  localDesktopStateHydrated: boolean;
  /** Of local projects. These are stored. */
  workflowConversations: WorkflowConversations;
  /** Of server projects, which live as long as the page. A bound project has the same id on both sides. */
  serverConversations: WorkflowConversations;
  /** What the user has written and not sent yet, by conversation. */
  conversationDrafts: Record<string, ConversationDraft>;
}

export const initialConversations: ConversationsRecord = {
  localDesktopStateHydrated: false,
  workflowConversations: {},
  serverConversations: {},
  conversationDrafts: {},
};
