import { findOpenFolder, findOpenProject } from "../../model/projects/index.ts";
import { noteOpenProject, readOpenProjectKey } from "../record/open-project.ts";
import { useDesktopStore } from "../record/index.ts";

/** The last one in each folder that has any: what takes long in one holds up no other. */
const lastTurns = new Map<string, Promise<unknown>>();

/**
 * For each save, and each look at what others have changed: it begins with what the one before in the same folder has
 * left. Answers false when the user has left the project or folder meanwhile.
 */
export function inTurn(operation: (isOpen: () => boolean) => Promise<boolean>): Promise<boolean> {
  const folder = readOpenFolder();
  const isNoted = noteOpenProject();
  // A project may have been opened again from another folder.
  const isOpen = () => isNoted() && folder === readOpenFolder();
  const previous = lastTurns.get(folder);
  const result = previous ? previous.then(() => isOpen() && operation(isOpen)) : operation(isOpen);
  const ended = result
    .catch(() => {}) // Whoever has asked for it is told.
    .finally(() => {
      if (lastTurns.get(folder) === ended) lastTurns.delete(folder);
    });
  lastTurns.set(folder, ended);
  return result;
}

/** The folder of what is open, since a project may go on there under another id. */
function readOpenFolder(): string {
  const state = useDesktopStore.getState();
  const folder = findOpenFolder(state) ?? findOpenProject(state)?.local;
  return folder?.folderPath ?? readOpenProjectKey(state);
}
