/** The ids of other workflows in the records that are stored. Those can change while the records are made. */
import { readAssistantTarget } from "@orvanta/shared/developer-assistant";
import { isRecord } from "@orvanta/shared/json";
import type { ConversationSession, LocalRunRecord } from "./types.ts";

/** Answers the id that a workflow has now; the given one where it never changed. */
export type GetCurrentId = (workflowId: string) => string;

/** The project that the developer assistant has worked on. */
export function withCurrentAssistantTarget<Run extends Partial<LocalRunRecord>>(
  run: Run,
  getCurrentId: GetCurrentId,
): Run {
  const target = readAssistantTarget(run.external);
  if (target?.kind !== "project") return run;
  const projectId = getCurrentId(target.projectId);
  if (projectId === target.projectId) return run;
  const assistantTarget = { ...target, projectId };
  return {
    ...run,
    external: { ...run.external, assistantTarget, assistantTargetProjectId: projectId },
  };
}

/** The projects that conversations of the developer assistant are about. */
export function withCurrentContexts<
  Conversations extends {
    sessions: ConversationSession[];
    activeConversationIds?: Record<string, string>;
  },
>(conversations: Conversations, getCurrentId: GetCurrentId): Conversations {
  const { sessions, activeConversationIds = {} } = conversations;
  return {
    ...conversations,
    sessions: sessions.map((session) => ({
      ...session,
      contextKey: getCurrentId(session.contextKey),
    })),
    activeConversationIds: Object.fromEntries(
      Object.entries(activeConversationIds).map(([contextKey, id]) => [
        getCurrentId(contextKey),
        id,
      ]),
    ),
  };
}

/** The workflow that a managed file was chosen for. */
export function withCurrentOwner(metadata: unknown, getCurrentId: GetCurrentId): unknown {
  return isRecord(metadata) && typeof metadata.workflowId === "string"
    ? { ...metadata, workflowId: getCurrentId(metadata.workflowId) }
    : metadata;
}
