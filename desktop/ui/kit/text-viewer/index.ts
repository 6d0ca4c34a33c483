/** Logs, JSON and whatever else a run has left behind, to be read and searched. */
export { CollapsibleText } from "./collapsible-text.tsx";
export { DiagnosticText } from "./diagnostic-text.tsx";
export { RunDiagnosticTextViewer } from "./text-viewer.tsx";
