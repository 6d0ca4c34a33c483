import { i18n } from "@orvanta/shared/i18n";
import type { ProjectCardMetadata } from "@orvanta/shared/project-card";
import {
  getWorkflowProjectTypeDefinition,
  type WorkflowProjectType,
} from "@orvanta/shared/project-types";

/** The project that answers. */
export interface ConversationProjectIdentity {
  projectName: string;
  workflowName: string;
  target: string;
  projectType: WorkflowProjectType;
  projectCard: ProjectCardMetadata;
}

/** Whoever is signed in. */
export interface ConversationViewerIdentity {
  userId?: string;
  email?: string;
  displayName?: string;
  avatarUrl?: string;
}

export function readIdentityText(text: string | undefined, fallback = ""): string {
  return text?.trim() || fallback || i18n.t("notProvided");
}

export function getProjectKindLabel(projectType: WorkflowProjectType): string {
  const { labelKey } = getWorkflowProjectTypeDefinition(projectType);
  return i18n.t("projectKind", { type: i18n.t(labelKey) });
}

/** Where the picture of a project comes from. */
export function getIconSourceLabel({ icon, iconUrl }: ProjectCardMetadata): string {
  return iconUrl ? i18n.t("customImage") : i18n.t("lucideIcon", { name: icon });
}
