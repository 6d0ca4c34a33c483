import { useDesktopStore } from "../../store/index.ts";
import { RunDiagramWorkspace } from "../diagram/index.ts";

/** The steps of the project, with what the selected run has done in them. */
export function DiagramView() {
  const run = useDesktopStore((state) => state.selectedRun);
  const selectedWorkflow = useDesktopStore((state) => state.selectedWorkflow);
  const structure = useDesktopStore((state) => state.structure);
  const structureError = useDesktopStore((state) => state.structureError);
  const structureLoading = useDesktopStore((state) => state.structureLoading);
  return (
    <RunDiagramWorkspace
      run={run}
      selectedWorkflow={selectedWorkflow}
      structure={structure}
      structureError={structureError}
      structureLoading={structureLoading}
    />
  );
}
