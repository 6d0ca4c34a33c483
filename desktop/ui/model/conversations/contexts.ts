/** A workflow has one current conversation; the developer assistant has one for each of its targets. */
import type { LocalProjectSummary } from "../../../host/local-projects/types.ts";
import type { WorkspaceTarget } from "../../../host/store/types.ts";
import type { WorkflowConversationState } from "./types.ts";

export function normalizeConversationContextKey(value: unknown): string {
  return typeof value === "string" ? value.trim() : "";
}

export function createAssistantTargetContextKey(target?: WorkspaceTarget): string {
  if (!target) return "";
  return target.kind === "project" ? target.projectId : `folder:${target.folderId}`;
}

/** What of the page's state says which conversations are in front of the user. */
interface ConversationContextState {
  selectedWorkflow: string;
  localProjects: Pick<LocalProjectSummary, "id" | "origin" | "builtinId">[];
  assistantTarget?: WorkspaceTarget;
  assistantTargetProjectId?: string;
}

export function readCurrentConversationContextKey(state: ConversationContextState): string {
  const { selectedWorkflow, assistantTarget, assistantTargetProjectId: projectId } = state;
  const project = state.localProjects.find(({ id }) => id === selectedWorkflow);
  if (project?.origin !== "builtin" || project.builtinId !== "developer-assistant") return "";
  return createAssistantTargetContextKey(
    assistantTarget ?? (projectId ? { kind: "project", projectId } : undefined),
  );
}

/** The id may be that of a session that is gone. */
export function readActiveConversationIdForContext(
  state: WorkflowConversationState | undefined,
  contextKey: unknown,
): string | undefined {
  if (!state) return undefined;
  const key = normalizeConversationContextKey(contextKey);
  const { activeConversationId, activeConversationIds = {}, sessions } = state;
  if (Object.hasOwn(activeConversationIds, key)) return activeConversationIds[key];
  const active = sessions.find(({ conversationId }) => conversationId === activeConversationId);
  return active && normalizeConversationContextKey(active.contextKey) === key
    ? activeConversationId
    : undefined;
}
