/** The conversations of local projects are stored; those of server projects live as long as the page. */
import type { WorkflowConversations } from "../../model/conversations/index.ts";
import { useDesktopStore, type DesktopState } from "../record/index.ts";
import { persistWorkflowConversations } from "./saving.ts";

export type ConversationSource = DesktopState["selectedProjectSource"];

type ConversationsOfSources = Pick<DesktopState, "workflowConversations" | "serverConversations">;

export function readConversations(
  state: ConversationsOfSources,
  source: ConversationSource,
): WorkflowConversations {
  return source === "local" ? state.workflowConversations : state.serverConversations;
}

/** The conversations of the side on which the open project is looked at. */
export function readOpenConversations(
  state: ConversationsOfSources & Pick<DesktopState, "selectedProjectSource">,
): WorkflowConversations {
  return readConversations(state, state.selectedProjectSource);
}

/** Changes the conversations of one side. A change that gives back the same ones saves nothing. */
export function updateConversations(
  change: (conversations: WorkflowConversations) => WorkflowConversations,
  source: ConversationSource = "local",
): void {
  const field = source === "local" ? "workflowConversations" : "serverConversations";
  const before = useDesktopStore.getState()[field];
  const conversations = change(before);
  if (conversations === before) return;
  useDesktopStore.setState({ [field]: conversations });
  if (source === "local") persistWorkflowConversations();
}
