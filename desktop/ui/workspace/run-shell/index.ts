/** What runs and conversations stand in: their list on the desk, and beside it the sheet of the chosen one. */
export { HistoryList, type HistoryEntry } from "./history-list.tsx";
export { RunShell } from "./run-shell.tsx";
export { StructureNotice } from "./structure-notice.tsx";
