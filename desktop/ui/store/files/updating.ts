import { matchesDiskFiles } from "../../model/files/index.ts";
import { showErrorUntil, useDesktopStore } from "../record/index.ts";
import { isStructureSource, scheduleLocalStructurePreview } from "../structure/index.ts";
import { createProjectFilesPatch } from "./project-files.ts";
import { inTurn } from "./turns.ts";
import { watchLocalProjectFiles } from "./watching.ts";

/**
 * Takes in what has changed in the folder of the open project, by whatever program, and the text of the shown file
 * where the page has none.
 */
export async function updateProjectFiles(): Promise<void> {
  await inTurn(async (isOpen) => {
    const { selectedWorkflow, selectedFilePath, fileEntries } = useDesktopStore.getState();
    const pageFiles = { entries: fileEntries, openPath: selectedFilePath };
    try {
      const { files, entries } = await watchLocalProjectFiles(selectedWorkflow, pageFiles);
      if (!isOpen()) return false;
      const state = useDesktopStore.getState();
      useDesktopStore.setState(createProjectFilesPatch(state, { files, entries }));
      const isChanged = !matchesDiskFiles(state, { files, entries }, isStructureSource);
      if (isChanged) scheduleLocalStructurePreview(selectedWorkflow);
      return true;
    } catch (error) {
      if (isOpen()) showErrorUntil((state) => state.fileEntries !== fileEntries, error);
      return false;
    }
  });
}
