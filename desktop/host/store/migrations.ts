/** Brings a database of any earlier version to the present one. */
import type { DatabaseSync } from "node:sqlite";
import { getSchemaVersion, hasColumn, setSchemaVersion, transaction } from "./database.ts";
import * as schema from "./schema.ts";

/** The step at position N leads from version N to the next. It can meet tables of any earlier shape. */
const STEPS: ((database: DatabaseSync) => void)[] = [
  createBaseTables,
  createBaseTables,
  discardLegacyLocalRuns,
  () => {},
  splitLocalRuns,
  (database) => {
    // A database at version 5 starts here without having run the earlier steps in this pass, so
    // the table and its column are ensured again before the indexes.
    ensureMigrationFileCleanupTable(database);
    database.exec(schema.FILE_CLEANUP_INDEXES);
  },
  (database) => addSessionColumn(database, "quick_params_json", "TEXT NOT NULL DEFAULT '{}'"),
  (database) =>
    addSessionColumn(database, "tool_permission_policies_json", "TEXT NOT NULL DEFAULT '{}'"),
  (database) => {
    // The column has to exist before the index statement that follows it.
    addSessionColumn(database, "context_key", "TEXT NOT NULL DEFAULT ''");
    database.exec(schema.SESSION_CONTEXT_INDEX);
  },
  (database) => database.exec(schema.KANBAN_CONFIGURATIONS),
  (database) => database.exec(schema.SCHEDULES),
];

/**
 * The number of steps is the version. With the eleven here, a database at version 9 runs the last
 * two. New steps belong at the end, because one put in between would shift the meaning of stored
 * versions.
 */
export const SCHEMA_VERSION = STEPS.length;

export function migrate(database: DatabaseSync): void {
  const version = getSchemaVersion(database);
  if (version > SCHEMA_VERSION) {
    throw new Error(
      `Orvanta Desktop local SQLite database schema version ${version} is newer than supported version ${SCHEMA_VERSION}. Please update Orvanta Desktop before opening this data directory.`,
    );
  }
  if (version < SCHEMA_VERSION) {
    // The steps and the new version number are committed together, so a step that fails leaves the
    // old number and is tried again next time.
    transaction(database, () => {
      for (const step of STEPS.slice(version)) step(database);
      setSchemaVersion(database, SCHEMA_VERSION);
    });
  }
  // These three run at each call, also when the version is current, so their SQL must bear being
  // repeated.
  database.exec(schema.LOCAL_RUN_LOGS);
  database.exec(schema.OPEN_RUNS_INDEX);
  database.exec(schema.DELETED_CONVERSATIONS);
}

function createBaseTables(database: DatabaseSync): void {
  database.exec(schema.BASE_TABLES);
}

/** Runs used to be one JSON text; since then the report stands in a column of its own. */
function splitLocalRuns(database: DatabaseSync): void {
  createBaseTables(database);
  addColumn(database, "local_runs", "summary_json", "TEXT NOT NULL DEFAULT '{}'");
  addColumn(database, "local_runs", "report_json", "TEXT NOT NULL DEFAULT '{}'");
  // The old text isn't taken apart into the two new columns: the runs are deleted, which is why
  // record_json can be dropped afterwards.
  discardLegacyLocalRuns(database);
  database.exec("DROP TABLE IF EXISTS local_store_maintenance");
  if (hasColumn(database, "local_runs", "record_json")) {
    database.exec("ALTER TABLE local_runs DROP COLUMN record_json");
  }
}

/** Removes all runs of a form that can't be read any more, and queues the files that only they held. */
function discardLegacyLocalRuns(database: DatabaseSync): void {
  createBaseTables(database);
  ensureMigrationFileCleanupTable(database);
  // The order matters: files are queued while the run references can still be looked up. A file
  // that a run and a message share is queued first, and taken out again by the last statement
  // because the message's reference remains.
  database.exec(`
    INSERT OR IGNORE INTO migration_file_cleanup (file_id, cleanup_kind, created_at)
      SELECT file_id, 'migration', CURRENT_TIMESTAMP FROM workflow_files
        WHERE file_id IN (SELECT file_id FROM file_refs WHERE ref_kind = 'run');
    DELETE FROM file_refs WHERE ref_kind = 'run';
    DELETE FROM local_runs;
    DELETE FROM migration_file_cleanup WHERE file_id IN (SELECT file_id FROM file_refs);
  `);
}

function ensureMigrationFileCleanupTable(database: DatabaseSync): void {
  database.exec(schema.FILE_CLEANUP);
  const kind = "TEXT NOT NULL DEFAULT 'migration'";
  addColumn(database, "migration_file_cleanup", "cleanup_kind", kind);
}

function addSessionColumn(database: DatabaseSync, column: string, definition: string): void {
  createBaseTables(database);
  addColumn(database, "conversation_sessions", column, definition);
}

function addColumn(
  database: DatabaseSync,
  table: string,
  column: string,
  definition: string,
): void {
  // SQLite has no "IF NOT EXISTS" for added columns, and the base tables may already contain this
  // one.
  if (hasColumn(database, table, column)) return;
  database.exec(`ALTER TABLE ${table} ADD COLUMN ${column} ${definition}`);
}
