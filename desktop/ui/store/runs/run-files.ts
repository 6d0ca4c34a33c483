import type { WorkflowParamDefinition } from "@orvanta/shared/workflow-params";
import type { WorkflowFileReference } from "../../model/conversations/index.ts";
import { showError, useDesktopStore } from "../record/index.ts";

/** Lets the user choose files for a run of the selected project. Answers none when that fails. */
export async function uploadWorkflowFiles({
  accept,
}: WorkflowParamDefinition): Promise<WorkflowFileReference[]> {
  const { selectedWorkflow } = useDesktopStore.getState();
  try {
    return await window.orvantaDesktop.uploadLocalWorkflowFiles(selectedWorkflow, { accept });
  } catch (error) {
    showError(error);
    return [];
  }
}
