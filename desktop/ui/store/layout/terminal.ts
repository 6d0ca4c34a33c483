/** The terminal belongs to the project or folder for which it was opened. */
import type { WorkspaceTarget } from "../../../host/local-projects/types.ts";
import { useDesktopStore, type DesktopState } from "../record/index.ts";

const TERMINAL_HEIGHT_LIMITS = { min: 180, max: 520 };

export function openTerminal(): void {
  useDesktopStore.setState((state) => ({
    terminalOpen: true,
    terminalProjectId: state.selectedWorkflow,
    terminalTarget: readLocalTarget(state),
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

/** What is open on this machine; nothing for a project on the server. */
function readLocalTarget({
  selectedWorkspaceFolderId,
  selectedWorkflow,
  selectedProjectSource,
}: DesktopState): WorkspaceTarget | undefined {
  if (selectedWorkspaceFolderId) return { kind: "folder", folderId: selectedWorkspaceFolderId };
  if (!selectedWorkflow || selectedProjectSource === "server") return undefined;
  return { kind: "project", projectId: selectedWorkflow };
}
