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
