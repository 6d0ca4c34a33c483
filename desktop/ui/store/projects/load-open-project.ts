import { loadEnvConfig, loadFiles } from "../files/index.ts";
import { loadRunHistory } from "../history/index.ts";
import { useDesktopStore } from "../record/index.ts";
import { loadStructure } from "../structure/index.ts";

/** Reads what the open project consists of. Settles when its files and runs are there; the rest follows. */
export async function loadOpenProject(): Promise<void> {
  const { selectedWorkflow, selectedTarget } = useDesktopStore.getState();
  void loadStructure();
  void loadEnvConfig();
  await Promise.all([loadFiles(selectedWorkflow, selectedTarget), loadRunHistory()]);
}

/** For whoever opens the project once more: its files or its structure could not be read before. */
export async function reloadIncompleteProject(): Promise<void> {
  const { loading, files, fileEntries, structureError } = useDesktopStore.getState();
  if (!loading && files.length === 0 && fileEntries.length === 0) await loadOpenProject();
  else if (structureError) void loadStructure();
}
