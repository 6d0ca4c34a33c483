/** The tables at version 11. Every statement leaves alone what is there already. */

export const BASE_TABLES = `
CREATE TABLE IF NOT EXISTS local_runs (
  workflow_id TEXT NOT NULL,
  run_id TEXT NOT NULL,
  summary_json TEXT NOT NULL,
  report_json TEXT NOT NULL,
  status TEXT NOT NULL,
  conversation_id TEXT,
  created_at TEXT NOT NULL,
  updated_at TEXT NOT NULL,
  PRIMARY KEY (workflow_id, run_id)
);
CREATE INDEX IF NOT EXISTS idx_local_runs_workflow_created
  ON local_runs (workflow_id, created_at DESC);

CREATE TABLE IF NOT EXISTS conversation_sessions (
  workflow_id TEXT NOT NULL,
  conversation_id TEXT NOT NULL,
  context_key TEXT NOT NULL DEFAULT '',
  active INTEGER NOT NULL DEFAULT 0,
  title TEXT NOT NULL,
  title_locked INTEGER NOT NULL DEFAULT 0,
  quick_params_json TEXT NOT NULL DEFAULT '{}',
  tool_permission_policies_json TEXT NOT NULL DEFAULT '{}',
  created_at TEXT NOT NULL,
  updated_at TEXT NOT NULL,
  PRIMARY KEY (workflow_id, conversation_id)
);
CREATE INDEX IF NOT EXISTS idx_conversation_sessions_workflow_updated
  ON conversation_sessions (workflow_id, updated_at DESC);

CREATE TABLE IF NOT EXISTS conversation_messages (
  workflow_id TEXT NOT NULL,
  conversation_id TEXT NOT NULL,
  message_id TEXT NOT NULL,
  message_order INTEGER NOT NULL,
  role TEXT NOT NULL,
  status TEXT NOT NULL,
  content TEXT NOT NULL,
  message_json TEXT NOT NULL,
  created_at TEXT NOT NULL,
  updated_at TEXT NOT NULL,
  PRIMARY KEY (workflow_id, conversation_id, message_id),
  FOREIGN KEY (workflow_id, conversation_id)
    REFERENCES conversation_sessions (workflow_id, conversation_id) ON DELETE CASCADE
);
CREATE INDEX IF NOT EXISTS idx_conversation_messages_session_order
  ON conversation_messages (workflow_id, conversation_id, message_order ASC);

CREATE TABLE IF NOT EXISTS conversation_queued_inputs (
  workflow_id TEXT NOT NULL,
  conversation_id TEXT NOT NULL,
  queued_input_id TEXT NOT NULL,
  queued_input_order INTEGER NOT NULL,
  message_text TEXT NOT NULL,
  args_json TEXT NOT NULL,
  queued_input_json TEXT NOT NULL,
  created_at TEXT NOT NULL,
  updated_at TEXT NOT NULL,
  PRIMARY KEY (workflow_id, conversation_id, queued_input_id),
  FOREIGN KEY (workflow_id, conversation_id)
    REFERENCES conversation_sessions (workflow_id, conversation_id) ON DELETE CASCADE
);
CREATE INDEX IF NOT EXISTS idx_conversation_queued_inputs_session_order
  ON conversation_queued_inputs (workflow_id, conversation_id, queued_input_order ASC);

CREATE TABLE IF NOT EXISTS workflow_files (
  file_id TEXT PRIMARY KEY,
  name TEXT NOT NULL,
  mime_type TEXT NOT NULL,
  size INTEGER NOT NULL,
  kind TEXT NOT NULL,
  storage_path TEXT NOT NULL,
  workflow_id TEXT,
  conversation_id TEXT,
  created_at TEXT NOT NULL,
  last_accessed_at TEXT
);

CREATE TABLE IF NOT EXISTS file_refs (
  file_id TEXT NOT NULL,
  ref_kind TEXT NOT NULL,
  ref_id TEXT NOT NULL,
  workflow_id TEXT NOT NULL,
  conversation_id TEXT,
  run_id TEXT,
  message_id TEXT,
  created_at TEXT NOT NULL,
  PRIMARY KEY (file_id, ref_kind, ref_id),
  FOREIGN KEY (file_id) REFERENCES workflow_files (file_id) ON DELETE CASCADE
);
CREATE INDEX IF NOT EXISTS idx_file_refs_file ON file_refs (file_id);
`;

/**
 * A file can stand here once, whatever the kind, because its id is the whole key; an insert that
 * names no kind gets 'migration'. The row goes when the file's own row is deleted, provided
 * foreign keys are on for the connection. A table that exists already is not altered by this
 * statement, so one without cleanup_kind would stay without it.
 */
export const FILE_CLEANUP = `
CREATE TABLE IF NOT EXISTS migration_file_cleanup (
  file_id TEXT PRIMARY KEY,
  cleanup_kind TEXT NOT NULL DEFAULT 'migration',
  created_at TEXT NOT NULL,
  FOREIGN KEY (file_id) REFERENCES workflow_files (file_id) ON DELETE CASCADE
);
`;

/**
 * Kept apart from the tables because SQLite refuses an index on a column that doesn't exist:
 * file_refs and migration_file_cleanup must both be there, the latter with its cleanup_kind. The
 * first index finds references by kind, workflow and run, for which the primary key is no help, as
 * it begins with the file. The second gives the entries of one kind, oldest first, without a sort.
 */
export const FILE_CLEANUP_INDEXES = `
CREATE INDEX IF NOT EXISTS idx_file_refs_run_owner ON file_refs (ref_kind, workflow_id, run_id);
CREATE INDEX IF NOT EXISTS idx_migration_file_cleanup_kind
  ON migration_file_cleanup (cleanup_kind, created_at ASC);
`;

/**
 * Finds the sessions of one context in a workflow, newest first. The index in the base tables has
 * no context_key, so with that one SQLite would have to go through the sessions of the other
 * contexts as well. The column must exist before this runs; a conversation_sessions table that was
 * created without it makes the statement fail.
 */
export const SESSION_CONTEXT_INDEX = `
CREATE INDEX IF NOT EXISTS idx_conversation_sessions_workflow_context_updated
  ON conversation_sessions (workflow_id, context_key, updated_at DESC);
`;

/**
 * A configuration id is unique only within its workflow, hence the key of two columns. The second
 * table has the workflow alone as its key, so a workflow has one active configuration at most, and
 * the double foreign key means that it can't be one of another workflow. Deleting the active
 * configuration deletes this row too and leaves the workflow with none active. The last index is
 * on file_refs, so the base tables must come first; it finds references by the id of their owner.
 */
export const KANBAN_CONFIGURATIONS = `
CREATE TABLE IF NOT EXISTS kanban_configurations (
  workflow_id TEXT NOT NULL,
  configuration_id TEXT NOT NULL,
  name TEXT NOT NULL,
  values_json TEXT NOT NULL DEFAULT '{}',
  created_at TEXT NOT NULL,
  updated_at TEXT NOT NULL,
  PRIMARY KEY (workflow_id, configuration_id)
);
CREATE INDEX IF NOT EXISTS idx_kanban_configurations_workflow_updated
  ON kanban_configurations (workflow_id, updated_at DESC);

CREATE TABLE IF NOT EXISTS kanban_active_configurations (
  workflow_id TEXT PRIMARY KEY,
  configuration_id TEXT NOT NULL,
  FOREIGN KEY (workflow_id, configuration_id)
    REFERENCES kanban_configurations (workflow_id, configuration_id) ON DELETE CASCADE
);

CREATE INDEX IF NOT EXISTS idx_file_refs_kanban_owner ON file_refs (ref_kind, workflow_id, ref_id);
`;

/**
 * Times are texts in one ISO form, so the index on enabled and next_fire_at also puts due
 * schedules in order of time; a null there never compares as due. A schedule has one fire for a
 * given time: after a fire for 12:00:00.000, another needs a different time, such as 12:00:00.001.
 * A run belongs to one fire at most, while skipped fires without a run stay out of that index.
 * Fires go with their schedule, but the revisions have no foreign key and must be deleted by
 * workflow.
 */
export const SCHEDULES = `
CREATE TABLE IF NOT EXISTS workflow_schedules (
  schedule_id TEXT PRIMARY KEY,
  workflow_id TEXT NOT NULL,
  name TEXT NOT NULL,
  enabled INTEGER NOT NULL DEFAULT 0,
  resolved_target TEXT NOT NULL,
  entrypoint_id TEXT NOT NULL,
  timezone TEXT NOT NULL,
  trigger_json TEXT NOT NULL,
  param_values_json TEXT NOT NULL DEFAULT '{}',
  created_by_user_id TEXT NOT NULL,
  next_fire_at TEXT,
  created_at TEXT NOT NULL,
  updated_at TEXT NOT NULL
);
CREATE INDEX IF NOT EXISTS idx_workflow_schedules_due
  ON workflow_schedules (enabled, next_fire_at ASC);
CREATE INDEX IF NOT EXISTS idx_workflow_schedules_workflow_created
  ON workflow_schedules (workflow_id, created_at ASC);

CREATE TABLE IF NOT EXISTS workflow_schedule_fires (
  fire_id TEXT PRIMARY KEY,
  schedule_id TEXT NOT NULL,
  workflow_id TEXT NOT NULL,
  scheduled_for TEXT NOT NULL,
  status TEXT NOT NULL,
  run_id TEXT,
  reason TEXT,
  started_at TEXT,
  finished_at TEXT,
  created_at TEXT NOT NULL,
  updated_at TEXT NOT NULL,
  UNIQUE (schedule_id, scheduled_for),
  FOREIGN KEY (schedule_id) REFERENCES workflow_schedules (schedule_id) ON DELETE CASCADE
);
CREATE INDEX IF NOT EXISTS idx_workflow_schedule_fires_schedule_created
  ON workflow_schedule_fires (schedule_id, created_at DESC);
CREATE INDEX IF NOT EXISTS idx_workflow_schedule_fires_active
  ON workflow_schedule_fires (schedule_id, status, created_at ASC);
CREATE UNIQUE INDEX IF NOT EXISTS idx_workflow_schedule_fires_run
  ON workflow_schedule_fires (run_id) WHERE run_id IS NOT NULL;

CREATE TABLE IF NOT EXISTS workflow_kv_revisions (
  workflow_id TEXT PRIMARY KEY,
  revision INTEGER NOT NULL DEFAULT 0,
  updated_at TEXT NOT NULL
);
`;

/** Older versions of the application leave it alone, so that the file keeps its version. */
export const LOCAL_RUN_LOGS = `
CREATE TABLE IF NOT EXISTS local_run_logs (
  workflow_id TEXT NOT NULL,
  run_id TEXT NOT NULL,
  stdout TEXT NOT NULL,
  stderr TEXT NOT NULL,
  PRIMARY KEY (workflow_id, run_id),
  FOREIGN KEY (workflow_id, run_id)
    REFERENCES local_runs (workflow_id, run_id) ON DELETE CASCADE ON UPDATE CASCADE
);
`;

/** Those whose stored memory has still to go. Older versions of the application leave it alone, too. */
export const DELETED_CONVERSATIONS = `
CREATE TABLE IF NOT EXISTS deleted_conversations (
  workflow_id TEXT NOT NULL,
  conversation_id TEXT NOT NULL,
  PRIMARY KEY (workflow_id, conversation_id)
);
`;

/** Also what a column tells: most stand behind the report, and SQLite would read all of it. */
export const readSummaryField = (name: string): string =>
  `CASE WHEN json_valid(summary_json) THEN summary_json ->> '$.${name}' END`;

/** Whether a run goes on or waits. */
export const IS_OPEN_RUN = `${readSummaryField("status")}
  IN ('running', 'waiting', 'waiting_for_input')`;

/** Holds the few open runs alone. Older versions of the application keep it up, too. */
export const OPEN_RUNS_INDEX = `
CREATE INDEX IF NOT EXISTS idx_local_runs_open
  ON local_runs (workflow_id, created_at DESC) WHERE ${IS_OPEN_RUN};
`;
