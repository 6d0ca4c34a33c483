/** The terminal belongs to the project or folder for which it was opened. */
import { readOpenTarget } from "../record/open-project.ts";
import { useDesktopStore } from "../record/index.ts";

const TERMINAL_HEIGHT_LIMITS = { min: 180, max: 520 };

/** One that is open already is what the user comes back to, whatever id its project has got meanwhile. */
export function openTerminal(): void {
  useDesktopStore.setState((state) => ({
    ...(!state.terminalOpen && {
      terminalOpen: true,
      terminalProjectId: state.selectedWorkflow,
      terminalTarget: readOpenTarget(state),
    }),
    workspaceCenterView: "terminal",
  }));
}

export function closeTerminal(): void {
  useDesktopStore.setState(({ selectedWorkspaceFolderId }) => ({
    terminalOpen: false,
    terminalProjectId: "",
    terminalTarget: undefined,
    workspaceCenterView: selectedWorkspaceFolderId ? "files" : "run",
  }));
}

export function setTerminalHeight(height: number): void {
  const { min, max } = TERMINAL_HEIGHT_LIMITS;
  useDesktopStore.setState({ terminalHeight: Math.min(Math.max(Math.round(height), min), max) });
}
