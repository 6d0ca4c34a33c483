import { isDeveloperAssistantProject } from "@orvanta/shared/developer-assistant";
import { useMemo } from "react";
import { useTranslation } from "react-i18next";
import { getProjectCard } from "../../../model/projects/index.ts";
import { useDesktopStore, type ConversationPlace } from "../../../store/index.ts";
import type { ConversationProjectIdentity } from "./identities.ts";

/** The same object as long as the project looks the same: every message is drawn with it. */
export function useProjectIdentity({ workflowId }: ConversationPlace): ConversationProjectIdentity {
  const project = useDesktopStore(({ workflows }) => workflows.find(({ id }) => id === workflowId));
  const { t } = useTranslation("desktop");
  const target = useDesktopStore((state) => state.selectedTarget);
  return useMemo(() => {
    const { projectType = "conversation", local } = project ?? {};
    const isAssistant = local && isDeveloperAssistantProject(local);
    return {
      projectName: isAssistant ? t("developerAssistantLabel") : (project?.name ?? workflowId),
      workflowName: workflowId,
      target,
      projectType,
      projectCard: getProjectCard(project ?? { projectType }),
    };
  }, [workflowId, project, target, t]);
}
