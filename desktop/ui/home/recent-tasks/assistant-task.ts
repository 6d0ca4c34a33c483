/** Runs of the developer assistant stand for what it worked on: its own project is nowhere in sight. */
import type { WorkspaceTarget } from "@orvanta/shared/developer-assistant";
import { useShallow } from "zustand/react/shallow";
import type { LocalWorkspaceFolderSummary } from "../../../host/local-projects/types.ts";
import { findSession, readContextTarget } from "../../model/conversations/index.ts";
import type { ProjectSummary } from "../../model/projects/index.ts";
import { useDesktopStore } from "../../store/index.ts";
import type { RecentRunTask } from "./tasks.ts";

/** What the assistant worked on; nothing for a run of any other project. */
export function findTaskTarget(
  { source, workflowId, conversationId = "", assistantContextKey }: RecentRunTask,
  { workflowConversations } = useDesktopStore.getState(),
): WorkspaceTarget | undefined {
  if (source === "server") return undefined;
  const session = findSession(workflowConversations, workflowId, conversationId);
  // The conversation goes with a project that gets another id, the record of a run does not.
  return readContextTarget(session?.contextKey || assistantContextKey);
}

interface ListedTarget {
  /** Also where what it worked on is gone. */
  isOfAssistant?: boolean;
  project?: ProjectSummary;
  folder?: LocalWorkspaceFolderSummary;
}

/** The same as the page lists it. */
export function useTaskTarget(task: RecentRunTask): ListedTarget {
  return useDesktopStore(
    useShallow((state) => {
      const target = findTaskTarget(task, state);
      if (!target) return {};
      const { workflows, localWorkspaceFolders } = state;
      return {
        isOfAssistant: true,
        ...(target.kind === "project"
          ? { project: workflows.find(({ id }) => id === target.projectId) }
          : { folder: localWorkspaceFolders.find(({ id }) => id === target.folderId) }),
      };
    }),
  );
}
