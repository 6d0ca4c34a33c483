import type { LocalProjectSummary } from "../../../host/local-projects/types.ts";
import type { DesktopState } from "../record/index.ts";

/** The open project, where it lies on this machine. */
export function readSelectedProject({
  localProjects,
  selectedWorkflow,
}: Pick<DesktopState, "localProjects" | "selectedWorkflow">): LocalProjectSummary | undefined {
  return localProjects.find(({ id }) => id === selectedWorkflow);
}
