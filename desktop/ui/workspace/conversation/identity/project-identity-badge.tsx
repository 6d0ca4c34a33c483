import { Hash, MessageCircle, Target, Workflow } from "lucide-react";
import { memo } from "react";
import { useTranslation } from "react-i18next";
import { ProjectAppCardIcon } from "../../../projects/project-card/index.ts";
import {
  getIconSourceLabel,
  getProjectKindLabel,
  readIdentityText,
  type ConversationProjectIdentity,
} from "./identities.ts";
import { IdentityBadge } from "./identity-badge.tsx";

interface ProjectIdentityBadgeProps {
  identity: ConversationProjectIdentity;
}

/** It stays as it is while the answer beside it streams. */
export const ProjectIdentityBadge = memo(function ProjectIdentityBadge({
  identity,
}: ProjectIdentityBadgeProps) {
  const { t } = useTranslation("common");
  const { workflowName, target, projectType, projectCard } = identity;
  const name = identity.projectName.trim() || "Orvanta";
  const kind = getProjectKindLabel(projectType);
  return (
    <IdentityBadge
      align="start"
      tooltip={t("projectIntroTitle", { name })}
      label={t("openProjectIntro", { name })}
      eyebrow={t("projectIntro")}
      title={name}
      subtitle={kind}
      avatar={<ProjectAppCardIcon appCard={projectCard} projectName={name} />}
      readFacts={() => [
        { icon: Workflow, label: t("workflow"), value: readIdentityText(workflowName, name) },
        {
          icon: Target,
          label: t("runTarget"),
          value: readIdentityText(target, t("currentRunTarget")),
        },
        { icon: MessageCircle, label: t("projectType"), value: kind },
        { icon: Hash, label: t("iconSource"), value: getIconSourceLabel(projectCard) },
        { icon: Hash, label: t("themeColor"), value: projectCard.iconBackgroundColor },
      ]}
    />
  );
});
