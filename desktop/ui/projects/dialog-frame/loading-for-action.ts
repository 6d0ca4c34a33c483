import type { ProjectSource } from "../../model/projects/index.ts";
import type { ProjectActionState } from "../../store/index.ts";

/** Whether just this is being done to the project. */
export function loadingForAction(
  projectAction: ProjectActionState | null,
  sourceKind: ProjectSource,
  projectId: string,
  action: ProjectActionState["action"],
): boolean {
  return projectAction?.key === `${sourceKind}:${projectId}` && projectAction.action === action;
}
