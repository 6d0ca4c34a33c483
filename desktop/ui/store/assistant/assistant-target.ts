import type { WorkspaceTarget } from "../../../host/local-projects/types.ts";
import {
  createAssistantTargetContextKey,
  ensureWorkflowConversationState,
  readCurrentConversationContextKey,
} from "../../model/conversations/index.ts";
import { updateConversations } from "../turns/index.ts";
import { useDesktopStore } from "../record/index.ts";

/** What the developer assistant works on from now on. It has a conversation of its own for each target. */
export function setAssistantTarget(target?: WorkspaceTarget): void {
  const assistantTarget = normalizeTarget(target);
  useDesktopStore.setState({
    assistantTarget,
    assistantTargetProjectId:
      assistantTarget?.kind === "project" ? assistantTarget.projectId : undefined,
  });
  const state = useDesktopStore.getState();
  // Empty unless the assistant is the open project.
  const contextKey = readCurrentConversationContextKey(state);
  if (!contextKey) return;
  updateConversations(
    (conversations) =>
      ensureWorkflowConversationState(conversations, state.selectedWorkflow, contextKey)
        .conversations,
  );
}

function normalizeTarget(target?: WorkspaceTarget): WorkspaceTarget | undefined {
  const trimmed =
    target?.kind === "folder"
      ? { ...target, folderId: target.folderId.trim() }
      : target && { ...target, projectId: target.projectId.trim() };
  const key = createAssistantTargetContextKey(trimmed);
  return key === "" || key === "folder:" ? undefined : trimmed;
}
