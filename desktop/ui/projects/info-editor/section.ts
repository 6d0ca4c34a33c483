import type { WorkflowProjectInfo } from "@orvanta/shared/project-info";
import type { ProjectInfoDraft } from "./info-draft.ts";

/** What each part of the editor works on. */
export interface InfoSectionProps {
  stored: WorkflowProjectInfo;
  draft: ProjectInfoDraft;
  change(changed: Partial<ProjectInfoDraft>): void;
  disabled: boolean;
  /** Whether it shows controls, or only what is stored. */
  canEdit: boolean;
}
