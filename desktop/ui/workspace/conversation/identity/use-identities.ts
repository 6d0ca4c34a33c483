import { normalizeProjectCardMetadata } from "@orvanta/shared/project-card";
import { useMemo } from "react";
import { useDesktopStore, type ConversationPlace } from "../../../store/index.ts";
import type { ConversationProjectIdentity } from "./identities.ts";

/** The same object as long as the project looks the same: every message is drawn with it. */
export function useProjectIdentity({ workflowId }: ConversationPlace): ConversationProjectIdentity {
  const project = useDesktopStore(({ workflows }) => workflows.find(({ id }) => id === workflowId));
  const target = useDesktopStore((state) => state.selectedTarget);
  return useMemo(() => {
    const { projectType = "conversation", local, server } = project ?? {};
    return {
      projectName: project?.name ?? workflowId,
      workflowName: workflowId,
      target,
      projectType,
      projectCard: normalizeProjectCardMetadata(local?.appCard ?? server?.projectCard, projectType),
    };
  }, [workflowId, project, target]);
}
