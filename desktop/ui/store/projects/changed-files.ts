import type { LocalProjectFilesChangedEvent } from "../../../host/local-projects/types.ts";
import { updateProjectFiles } from "../files/index.ts";
import { createLocalProjectPatch } from "../record/list-patches.ts";
import { showError, useDesktopStore } from "../record/index.ts";
import { followChangedProject } from "./move-project.ts";

/** For the error that says why the last change could not be read. */
let takeBackError = () => {};

/** Something has changed in the folder of the open project, by whatever program. */
export async function applyLocalProjectFilesChanged(
  event: LocalProjectFilesChangedEvent,
): Promise<void> {
  if (event.ok) await followChangedProject(event.result.project);
  const { selectedWorkflow, selectedTarget } = useDesktopStore.getState();
  if (event.projectId !== selectedWorkflow || selectedTarget !== "dev") return;
  if (!event.ok) {
    takeBackError = showError(event);
    // A merge has changed other files, too, beside the package in which it has left a conflict.
    if (event.changedPath !== "") await updateProjectFiles();
    return;
  }
  // It is mended.
  takeBackError();
  const { project } = event.result;
  useDesktopStore.setState((state) => ({
    ...createLocalProjectPatch(state, project),
    selectedWorkflowName: project.name,
  }));
  await updateProjectFiles();
}
