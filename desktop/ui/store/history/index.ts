/** The runs of the open project as they are kept, and the one of them that is shown. */
export { deleteRunHistoryItem } from "./delete-run.ts";
export { loadRunHistory } from "./run-history.ts";
export { selectRun, showRun, startRunSelection, type SelectRunOptions } from "./selected-run.ts";
export {
  clearLocalRunStorageReports,
  ensureLocalRunStorageReport,
  invalidateLocalRunStorageReport,
} from "./stored-reports.ts";
