import { useMemo } from "react";
import {
  findOpenProject,
  selectProjectSummarySource,
  type ProjectSummary,
} from "../../model/projects/index.ts";
import { useDesktopStore } from "../../store/index.ts";

/** The side of the open project that is shown; nothing while a folder is open. */
export function useOpenProject(): ProjectSummary | undefined {
  const source = useDesktopStore((state) => state.selectedProjectSource);
  const project = useDesktopStore(findOpenProject);
  return useMemo(() => project && selectProjectSummarySource(project, source), [project, source]);
}
