/** What lies behind the result of a run: its steps in a diagram, and its logs. */
export { loadDiagnosticViews, WorkspaceDiagnosticDrawer } from "./diagnostic-drawer.tsx";
export { DiagnosticToggle } from "./diagnostic-toggle.tsx";
