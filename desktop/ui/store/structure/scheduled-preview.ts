import { projectUsesExecutor } from "../../model/projects/index.ts";
import { useDesktopStore } from "../record/index.ts";
import { previewStructure } from "./structure.ts";

/** After the last change of a burst. */
const LOCAL_STRUCTURE_PREVIEW_DEBOUNCE_MS = 500;

let localStructurePreviewTimer: ReturnType<typeof setTimeout> | undefined;

/** To be called whenever a source of the open project has changed, here or on the disk. */
export function scheduleLocalStructurePreview(projectId: string): void {
  cancelScheduledLocalStructurePreview();
  localStructurePreviewTimer = setTimeout(() => {
    const { selectedWorkflow, selectedProjectSource, selectedTarget, workflows } =
      useDesktopStore.getState();
    const isStillOpen =
      selectedWorkflow === projectId &&
      selectedProjectSource === "local" &&
      selectedTarget === "dev";
    if (isStillOpen && projectUsesExecutor(workflows, projectId, "local")) void previewStructure();
  }, LOCAL_STRUCTURE_PREVIEW_DEBOUNCE_MS);
}

export function cancelScheduledLocalStructurePreview(): void {
  clearTimeout(localStructurePreviewTimer);
}
