/** What runs and conversations stand in: their history on the desk, and beside it the sheet of the chosen one. */
export type { History, HistoryEntry, HistoryMenu } from "./history.ts";
export { RunShell } from "./run-shell.tsx";
export { useHistorySidebar, type HistorySidebar } from "./sidebar.ts";
export { StructureNotice } from "./structure-notice.tsx";
