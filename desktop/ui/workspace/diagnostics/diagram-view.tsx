import { useDesktopStore } from "../../store/index.ts";
import { RunDiagramWorkspace } from "../diagram/index.ts";
import { useSteadyValue } from "./use-steady-value.ts";

const FRAME_MS = 16;

/** The steps of the project, with what the selected run has done in them. */
export function DiagramView() {
  // While it goes on, its record changes many times in a frame.
  const run = useSteadyValue(
    useDesktopStore((state) => state.selectedRun),
    FRAME_MS,
  );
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
