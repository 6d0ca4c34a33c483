import assert from "node:assert/strict";
import { mkdirSync } from "node:fs";
import { DatabaseSync } from "node:sqlite";
import path from "node:path";
import { describe, test, type TestContext } from "node:test";
import { LocalDesktopStore } from "./index.ts";
import { NOON, openTestStore, temporaryDatabasePath } from "./store.testing.ts";

/** What each version of the application ran to come from the one before. */
const STATEMENTS = [
  `CREATE TABLE local_runs (workflow_id TEXT NOT NULL, run_id TEXT NOT NULL, record_json TEXT NOT NULL,
     status TEXT NOT NULL, conversation_id TEXT, created_at TEXT NOT NULL, updated_at TEXT NOT NULL,
     PRIMARY KEY (workflow_id, run_id));
   CREATE TABLE conversation_sessions (workflow_id TEXT NOT NULL, conversation_id TEXT NOT NULL,
     active INTEGER NOT NULL DEFAULT 0, title TEXT NOT NULL, title_locked INTEGER NOT NULL DEFAULT 0,
     created_at TEXT NOT NULL, updated_at TEXT NOT NULL, PRIMARY KEY (workflow_id, conversation_id));
   CREATE TABLE conversation_messages (workflow_id TEXT NOT NULL, conversation_id TEXT NOT NULL,
     message_id TEXT NOT NULL, message_order INTEGER NOT NULL, role TEXT NOT NULL, status TEXT NOT NULL,
     content TEXT NOT NULL, message_json TEXT NOT NULL, created_at TEXT NOT NULL, updated_at TEXT NOT NULL,
     PRIMARY KEY (workflow_id, conversation_id, message_id),
     FOREIGN KEY (workflow_id, conversation_id)
       REFERENCES conversation_sessions (workflow_id, conversation_id) ON DELETE CASCADE);
   CREATE TABLE workflow_files (file_id TEXT PRIMARY KEY, name TEXT NOT NULL, mime_type TEXT NOT NULL,
     size INTEGER NOT NULL, kind TEXT NOT NULL, storage_path TEXT NOT NULL, workflow_id TEXT,
     conversation_id TEXT, created_at TEXT NOT NULL, last_accessed_at TEXT);
   CREATE TABLE file_refs (file_id TEXT NOT NULL, ref_kind TEXT NOT NULL, ref_id TEXT NOT NULL,
     workflow_id TEXT NOT NULL, conversation_id TEXT, run_id TEXT, message_id TEXT, created_at TEXT NOT NULL,
     PRIMARY KEY (file_id, ref_kind, ref_id),
     FOREIGN KEY (file_id) REFERENCES workflow_files (file_id) ON DELETE CASCADE);
   CREATE INDEX idx_local_runs_workflow_created ON local_runs (workflow_id, created_at DESC);
   CREATE INDEX idx_conversation_sessions_workflow_updated
     ON conversation_sessions (workflow_id, updated_at DESC);
   CREATE INDEX idx_conversation_messages_session_order
     ON conversation_messages (workflow_id, conversation_id, message_order ASC);
   CREATE INDEX idx_file_refs_file ON file_refs (file_id);`,
  `CREATE TABLE conversation_queued_inputs (workflow_id TEXT NOT NULL, conversation_id TEXT NOT NULL,
     queued_input_id TEXT NOT NULL, queued_input_order INTEGER NOT NULL, message_text TEXT NOT NULL,
     args_json TEXT NOT NULL, queued_input_json TEXT NOT NULL, created_at TEXT NOT NULL,
     updated_at TEXT NOT NULL, PRIMARY KEY (workflow_id, conversation_id, queued_input_id));
   CREATE INDEX idx_conversation_queued_inputs_session_order
     ON conversation_queued_inputs (workflow_id, conversation_id, queued_input_order ASC);`,
  `CREATE TABLE migration_file_cleanup (file_id TEXT PRIMARY KEY, created_at TEXT NOT NULL,
     FOREIGN KEY (file_id) REFERENCES workflow_files (file_id) ON DELETE CASCADE);`,
  `CREATE TABLE local_store_maintenance (name TEXT PRIMARY KEY, done_at TEXT);`,
  `ALTER TABLE local_runs ADD COLUMN summary_json TEXT NOT NULL DEFAULT '{}';
   ALTER TABLE local_runs ADD COLUMN report_json TEXT NOT NULL DEFAULT '{}';
   DROP TABLE local_store_maintenance;
   ALTER TABLE local_runs DROP COLUMN record_json;`,
  `ALTER TABLE migration_file_cleanup ADD COLUMN cleanup_kind TEXT NOT NULL DEFAULT 'migration';
   CREATE INDEX idx_file_refs_run_owner ON file_refs (ref_kind, workflow_id, run_id);
   CREATE INDEX idx_migration_file_cleanup_kind
     ON migration_file_cleanup (cleanup_kind, created_at ASC);`,
  `ALTER TABLE conversation_sessions ADD COLUMN quick_params_json TEXT NOT NULL DEFAULT '{}';`,
  `ALTER TABLE conversation_sessions
     ADD COLUMN tool_permission_policies_json TEXT NOT NULL DEFAULT '{}';`,
  `ALTER TABLE conversation_sessions ADD COLUMN context_key TEXT NOT NULL DEFAULT '';
   CREATE INDEX idx_conversation_sessions_workflow_context_updated
     ON conversation_sessions (workflow_id, context_key, updated_at DESC);`,
  `CREATE TABLE kanban_configurations (workflow_id TEXT NOT NULL, configuration_id TEXT NOT NULL,
     name TEXT NOT NULL, values_json TEXT NOT NULL DEFAULT '{}', created_at TEXT NOT NULL,
     updated_at TEXT NOT NULL, PRIMARY KEY (workflow_id, configuration_id));
   CREATE TABLE kanban_active_configurations (workflow_id TEXT PRIMARY KEY,
     configuration_id TEXT NOT NULL, FOREIGN KEY (workflow_id, configuration_id)
       REFERENCES kanban_configurations (workflow_id, configuration_id) ON DELETE CASCADE);
   CREATE INDEX idx_kanban_configurations_workflow_updated
     ON kanban_configurations (workflow_id, updated_at DESC);
   CREATE INDEX idx_file_refs_kanban_owner ON file_refs (ref_kind, workflow_id, ref_id);`,
];

/** A conversation with one attachment, and a run that holds this file and another one. */
const CONTENT = `
  INSERT INTO workflow_files VALUES
    ('attached', 'a', 't', 1, 'file', 'p', NULL, NULL, '${NOON}', NULL),
    ('of the run', 'r', 't', 1, 'file', 'p', NULL, NULL, '${NOON}', NULL);
  INSERT INTO conversation_sessions (workflow_id, conversation_id, active, title, created_at, updated_at)
    VALUES ('w', 'c', 1, 'Kept', '${NOON}', '${NOON}');
  INSERT INTO conversation_messages
    VALUES ('w', 'c', 'm', 0, 'user', 'success', 'hello', '{"id":"m","role":"user","content":"hello"}',
      '${NOON}', '${NOON}');
  INSERT INTO local_runs (workflow_id, run_id, status, created_at, updated_at, RUN_JSON)
    VALUES ('w', 'r', 'success', '${NOON}', '${NOON}', '{"runId":"r"}');
  INSERT INTO file_refs (file_id, ref_kind, ref_id, workflow_id, created_at) VALUES
    ('attached', 'message', 'm', 'w', '${NOON}'), ('attached', 'run', 'r', 'w', '${NOON}'),
    ('of the run', 'run', 'r', 'w', '${NOON}');`;

function createOldFile(t: TestContext, version: number): string {
  const databasePath = temporaryDatabasePath();
  mkdirSync(path.dirname(databasePath));
  using database = new DatabaseSync(databasePath);
  for (const statements of STATEMENTS.slice(0, version)) database.exec(statements);
  database.exec(CONTENT.replace("RUN_JSON", version < 5 ? "record_json" : "summary_json"));
  database.exec(`PRAGMA user_version = ${version}`);
  return databasePath;
}

// Without defaults: a column that was added later has one, which no reader ever meets.
const COLUMNS = `
  SELECT tables.name AS table_name, columns.name, columns.type, columns."notnull", columns.pk
    FROM sqlite_schema AS tables JOIN pragma_table_info(tables.name) AS columns
    WHERE tables.type = 'table' ORDER BY table_name, columns.name`;
const INDEXES = `
  SELECT name, tbl_name FROM sqlite_schema WHERE type = 'index' AND name LIKE 'idx_%' ORDER BY name`;

describe("opening a file of an earlier version", () => {
  for (const version of STATEMENTS.keys().map((index) => index + 1)) {
    test(`version ${version}`, (t) => {
      const expected = openTestStore(t);
      const { store, query } = openTestStore(t, createOldFile(t, version));

      assert.equal(store.getSchemaVersion(), 11);
      assert.deepEqual(query(INDEXES), expected.query(INDEXES));
      assert.deepEqual(query(COLUMNS), expected.query(COLUMNS));

      const [session] = store.readWorkflowConversations().w!.sessions;
      assert.equal(session!.title, "Kept");
      assert.equal(session!.messages[0]!.content, "hello");

      const keepsRuns = version >= 5;
      assert.equal(store.listLocalRunRecords("w").length, keepsRuns ? 1 : 0);
      assert.deepEqual(
        query("SELECT file_id, cleanup_kind FROM migration_file_cleanup"),
        keepsRuns ? [] : [{ file_id: "of the run", cleanup_kind: "migration" }],
      );
      assert.deepEqual(
        query("SELECT DISTINCT ref_kind FROM file_refs ORDER BY 1").map((row) => row.ref_kind),
        keepsRuns ? ["message", "run"] : ["message"],
      );
    });
  }

  test("conversation tables that are missing are created", (t) => {
    const databasePath = createOldFile(t, 6);
    using database = new DatabaseSync(databasePath);
    database.exec("DROP TABLE conversation_messages; DROP TABLE conversation_sessions");
    assert.deepEqual(openTestStore(t, databasePath).store.readWorkflowConversations(), {});
  });

  test("a step that fails leaves the file as it was", (t) => {
    const databasePath = createOldFile(t, 4);
    using database = new DatabaseSync(databasePath);
    // Step 10 can't create an index on a view.
    database.exec("CREATE VIEW kanban_configurations AS SELECT 1 AS workflow_id, 2 AS updated_at");
    assert.throws(() => new LocalDesktopStore(databasePath));
    assert.equal(database.prepare("PRAGMA user_version").get()!.user_version, 4);
    assert.equal(database.prepare("SELECT count(*) AS runs FROM local_runs").get()!.runs, 1);
  });
});

test("a file of a newer version is refused and keeps its version", (t) => {
  const { query } = openTestStore(t);
  const databasePath = String(query("PRAGMA database_list")[0]!.file);
  query("PRAGMA user_version = 12");
  assert.throws(() => new LocalDesktopStore(databasePath), {
    message:
      "Orvanta Desktop local SQLite database schema version 12 is newer than supported version 11. " +
      "Please update Orvanta Desktop before opening this data directory.",
  });
  assert.deepEqual(query("PRAGMA user_version"), [{ user_version: 12 }]);
});
