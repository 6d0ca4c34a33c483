/** Which view of the workspace is in sight, and how its panels lie around it. */
export {
  closeWorkspaceDiagnostic,
  openWorkspaceDiagnostic,
  readShownDiagnostic,
  setWorkspaceDiagnosticHidden,
  setWorkspaceDiagnosticWidth,
  type OpenDiagnosticOptions,
} from "./diagnostics.ts";
export { setWorkspacePanelHidden, setWorkspacePanelWidth } from "./panels.ts";
export { closeTerminal, openTerminal, setTerminalHeight } from "./terminal.ts";
export { setWorkspaceCenterView, startNewWorkflowRun } from "./views.ts";
