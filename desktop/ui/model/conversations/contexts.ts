/** A workflow has one current conversation; the developer assistant has one for each of its targets. */
import {
  isDeveloperAssistantProject,
  type WorkspaceTarget,
} from "@orvanta/shared/developer-assistant";
import { normalizeConversationContextKey } from "@orvanta/shared/conversations";
import type { LocalProjectSummary } from "../../../host/local-projects/types.ts";

const FOLDER_PREFIX = "folder:";

export function createAssistantTargetContextKey(target?: WorkspaceTarget): string {
  if (!target) return "";
  return target.kind === "project" ? target.projectId : `${FOLDER_PREFIX}${target.folderId}`;
}

/** What a context is about; nothing for the conversations of a project that works on itself. */
export function readContextTarget(contextKey: unknown): WorkspaceTarget | undefined {
  const key = normalizeConversationContextKey(contextKey);
  if (!key.startsWith(FOLDER_PREFIX)) return key ? { kind: "project", projectId: key } : undefined;
  const folderId = key.slice(FOLDER_PREFIX.length).trim();
  return folderId ? { kind: "folder", folderId } : undefined;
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
  if (!project || !isDeveloperAssistantProject(project)) return "";
  return createAssistantTargetContextKey(
    assistantTarget ?? (projectId ? { kind: "project", projectId } : undefined),
  );
}
