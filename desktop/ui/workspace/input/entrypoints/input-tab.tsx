import type { ReactNode } from "react";
import {
  readWorkflowStructureDefaultEntrypoint,
  readWorkflowStructureEntrypoints,
} from "../../../model/projects/index.ts";
import { useDesktopStore } from "../../../store/index.ts";
import { WorkflowEntrypointsWorkspace } from "./workflow-entrypoints-workspace.tsx";

interface InputTabProps {
  /** What became of a start that has no run to look at. */
  resultSlot?: ReactNode;
}

/** What a new run of the open project is started with. */
export function InputTab({ resultSlot }: InputTabProps) {
  const workflowId = useDesktopStore((state) => state.selectedWorkflow);
  const entrypoints = useDesktopStore((state) => readWorkflowStructureEntrypoints(state.structure));
  const defaultId = useDesktopStore((state) =>
    readWorkflowStructureDefaultEntrypoint(state.structure),
  );
  const target = useDesktopStore(
    (state) => state.structure?.resolvedTarget ?? state.selectedTarget,
  );
  const isRead = useDesktopStore((state) => state.structure !== null);
  if (!isRead) return undefined;
  return (
    <WorkflowEntrypointsWorkspace
      // Another project, or another version of it, begins anew.
      key={JSON.stringify([workflowId, target])}
      workflowId={workflowId}
      target={target}
      entrypoints={entrypoints}
      defaultId={defaultId}
      resultSlot={resultSlot}
    />
  );
}
