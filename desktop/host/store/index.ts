/** The host's one database: conversations, runs, managed files, board configurations and schedules. */
export type { CompactWorkflowExecutionReport } from "./compact-reports/index.ts";
export type { GetCurrentId } from "./current-ids.ts";
export { loadDatabaseSync } from "./database.ts";
export {
  createMigrationFileCleanupCoordinator,
  type MigrationFileCleanupCoordinator,
} from "./file-cleanup-coordinator.ts";
export { normalizeWorkflowFileReference } from "./file-references.ts";
export type { FileSafeDesktopStore } from "./file-safe-store.ts";
export { createStoredStateHandlers } from "./handlers.ts";
export { assertLocalWorkflowFileId, HostStore } from "./host-store.ts";
export { LocalDesktopStore } from "./local-desktop-store.ts";
export { createStoredProjects } from "./stored-projects.ts";
export type * from "./types.ts";
export { WORKFLOW_FILE_ID_PATTERN } from "./workflow-files.ts";
