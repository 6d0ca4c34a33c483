/** What a run has left behind, to be read and searched: its logs, its report, the values of its steps. */
export { CollapsibleSection } from "./collapsible-section.tsx";
export { CollapsibleText } from "./collapsible-text.tsx";
export { DiagnosticText } from "./diagnostic-text.tsx";
export { SectionTitle } from "./section-title.tsx";
export { RunDiagnosticTextViewer } from "./text-viewer.tsx";
