import type { LocalProjectFilesChangedEvent } from "../../../host/local-projects/types.ts";
import { matchesDiskFiles } from "../../model/files/index.ts";
import { createProjectFilesPatch } from "../files/index.ts";
import { createLocalProjectPatch } from "../record/list-patches.ts";
import { dismissError, showError, useDesktopStore, type DesktopOutput } from "../record/index.ts";
import { scheduleLocalStructurePreview } from "../structure/index.ts";
import { followProjectIds } from "./move-project.ts";

/** Why the last change could not be read. */
let unreadable: DesktopOutput | undefined;

/** Something has changed in the folder of the open project, by whatever program. */
export function applyLocalProjectFilesChanged(event: LocalProjectFilesChangedEvent): void {
  if (event.ok) followProjectIds([event.result.project]);
  const { selectedWorkflow, selectedTarget } = useDesktopStore.getState();
  if (event.projectId !== selectedWorkflow || selectedTarget !== "dev") return;
  if (!event.ok) {
    showError(event);
    unreadable = useDesktopStore.getState().output;
    return;
  }
  // It is mended.
  if (useDesktopStore.getState().output === unreadable) dismissError();
  const state = useDesktopStore.getState();
  if (matchesDiskFiles(state, event.result)) {
    useDesktopStore.setState(createLocalProjectPatch(state, event.result.project));
    return;
  }
  useDesktopStore.setState(createProjectFilesPatch(state, event.result));
  scheduleLocalStructurePreview(event.projectId);
}
