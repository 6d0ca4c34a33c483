import { NO_FILES } from "./files.ts";
import type { DesktopState } from "./state.ts";
import { NO_PROJECT } from "./projects.ts";

/** What an update holds that leaves no project and no folder open. Nothing is still on its way to it. */
export function clearSelectedWorkflowState(): Partial<DesktopState> {
  return {
    ...NO_PROJECT,
    selectedWorkspaceFolderId: undefined,
    ...NO_FILES,
    selectedFilePath: "",
    structure: null,
    structureLoading: false,
    structureError: "",
    envConfig: null,
    envLoading: false,
    envSaving: false,
    envError: "",
    selectedRun: null,
    runHistory: [],
    historyLoading: false,
    isHistoryLost: false,
    runOutputMarkdown: "",
    runOutputStatus: "idle",
    terminalProjectId: "",
    terminalTarget: undefined,
  };
}
