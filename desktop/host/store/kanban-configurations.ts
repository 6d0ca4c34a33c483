/** The named parameter values of kanban boards. A board that has any has exactly one active. */
import { randomUUID } from "node:crypto";
import type { DatabaseSync } from "node:sqlite";
import { sanitizeStringRecord } from "@orvanta/shared/json";
import {
  readJsonRecordColumn,
  readTextColumn,
  requireNonEmptyText,
  requireValidDate,
  type Row,
} from "./columns.ts";
import { transaction } from "./database.ts";
import { releaseFileRefs } from "./file-cleanup.ts";
import { collectWorkflowFileReferences } from "./file-references.ts";
import type { KanbanConfiguration, KanbanConfigurationState } from "./types.ts";
import { writeFileRef } from "./workflow-files.ts";

// Stored names that the user can change; they are not translated.
const FIRST_CONFIGURATION_NAME = "默认配置";
const COPY_SUFFIX = " 副本";

/**
 * Times written by `toISOString` sort as text in the order of time. The id settles ties, so that
 * two reads can't differ in order.
 */
const OLDEST_FIRST = "ORDER BY created_at, configuration_id";

export function readKanbanConfigurations(
  database: DatabaseSync,
  workflowId: string,
): KanbanConfigurationState {
  const board = requireBoardId(workflowId);
  const configurations = database
    .prepare(`SELECT * FROM kanban_configurations WHERE workflow_id = ? ${OLDEST_FIRST}`)
    .all(board)
    .map(readKanbanConfigurationRow);
  const stored = database
    .prepare("SELECT configuration_id FROM kanban_active_configurations WHERE workflow_id = ?")
    .get(board);
  // Without a stored choice, or with one that isn't in the list, the oldest counts as active;
  // nothing is written for that. A board with no configurations gets no `activeConfigurationId`
  // member at all.
  const active =
    configurations.find((configuration) => configuration.id === stored?.configuration_id) ??
    configurations[0];
  return { configurations, ...(active && { activeConfigurationId: active.id }) };
}

/** Creates the first configuration of a board that has none. */
export function ensureKanbanConfigurations(
  database: DatabaseSync,
  workflowId: string,
  defaultValues: Record<string, string>,
): KanbanConfigurationState {
  const state = readKanbanConfigurations(database, workflowId);
  // The defaults matter just for a board with none. They aren't merged into configurations that
  // exist.
  if (state.configurations.length > 0) return state;
  return createKanbanConfiguration(database, workflowId, FIRST_CONFIGURATION_NAME, defaultValues);
}

/** The new configuration becomes the active one. */
export function createKanbanConfiguration(
  database: DatabaseSync,
  workflowId: string,
  name: string,
  values: Record<string, string>,
): KanbanConfigurationState {
  const board = requireBoardId(workflowId);
  const trimmedName = requireConfigurationName(name);
  const configurationId = randomUUID();
  // Cleaned once, so that the stored JSON and the file references come from the same texts.
  const texts = sanitizeStringRecord(values);
  const createdAt = nextCreationTime(database, board);

  // The row, the active choice and the file references belong together: a row without its
  // references would leave its files looking unused.
  transaction(database, () => {
    database
      .prepare(
        `INSERT INTO kanban_configurations
          (workflow_id, configuration_id, name, values_json, created_at, updated_at)
          VALUES (?, ?, ?, ?, ?, ?)`,
      )
      .run(board, configurationId, trimmedName, JSON.stringify(texts), createdAt, createdAt);
    activateConfiguration(database, board, configurationId);
    writeConfigurationFileRefs(database, board, configurationId, texts);
  });
  return readKanbanConfigurations(database, board);
}

/** After the newest one even when the clock has gone back, so that the list keeps its order. */
function nextCreationTime(database: DatabaseSync, workflowId: string): string {
  const newest = database
    .prepare(
      "SELECT max(created_at) AS created_at FROM kanban_configurations WHERE workflow_id = ?",
    )
    .get(workflowId)?.created_at;
  // `max` over no rows gives null, so the first configuration takes the clock's time.
  if (typeof newest !== "string") return new Date().toISOString();
  // Throws on a time that can't be read, because no later time can be worked out from it.
  const newestTime = requireValidDate(newest, "Kanban configuration creation time").getTime();
  // If the newest is 2999-01-01T00:00:00.000Z and the clock is behind, the result is
  // 2999-01-01T00:00:00.001Z. Two created within one millisecond get different times the same way.
  return new Date(Math.max(Date.now(), newestTime + 1)).toISOString();
}

export function duplicateKanbanConfiguration(
  database: DatabaseSync,
  workflowId: string,
  configurationId: string,
  values?: Record<string, string>,
): KanbanConfigurationState {
  const source = requireKanbanConfiguration(database, workflowId, configurationId);
  // The suffix is added each time, so a copy of a copy carries it twice. Names needn't be unique.
  const name = source.name + COPY_SUFFIX;
  // Given values replace the source's as a whole. The copy becomes active and holds the files
  // under its own id, so deleting the source doesn't release them for the copy.
  return createKanbanConfiguration(database, workflowId, name, values ?? source.values);
}

/** Changes the name, the values or both at once. */
export function updateKanbanConfiguration(
  database: DatabaseSync,
  workflowId: string,
  configurationId: string,
  updates: { name?: string; values?: Record<string, string> },
): KanbanConfigurationState {
  const board = requireBoardId(workflowId);
  const { id, ...current } = requireKanbanConfiguration(database, board, configurationId);
  // Compared with undefined, so that an empty name is refused and not taken for "no change".
  const name = updates.name === undefined ? current.name : requireConfigurationName(updates.name);
  // Stays undefined when no values are given. An empty object does count as values and clears them
  // all.
  const values = updates.values && sanitizeStringRecord(updates.values);

  transaction(database, () => {
    database
      .prepare(
        `UPDATE kanban_configurations SET name = ?, values_json = ?, updated_at = ?
          WHERE workflow_id = ? AND configuration_id = ?`,
      )
      .run(name, JSON.stringify(values ?? current.values), new Date().toISOString(), board, id);
    // After a rename the values are the same, and so are the files they hold.
    if (!values) return;
    // Has to come before the new references are written: it releases everything under this
    // configuration's id and would take the new ones too.
    releaseFileRefs(database, { workflowId: board, kinds: ["kanban_configuration"], refId: id });
    writeConfigurationFileRefs(database, board, id, values);
  });
  return readKanbanConfigurations(database, board);
}

export function selectKanbanConfiguration(
  database: DatabaseSync,
  workflowId: string,
  configurationId: string,
): KanbanConfigurationState {
  const board = requireBoardId(workflowId);
  // Throws for an unknown id before the choice is touched. The id used from here on is the one in
  // the row.
  const { id } = requireKanbanConfiguration(database, board, configurationId);
  activateConfiguration(database, board, id);
  return readKanbanConfigurations(database, board);
}

/** The oldest one that is left becomes active, whichever was active before. */
export function deleteKanbanConfiguration(
  database: DatabaseSync,
  workflowId: string,
  configurationId: string,
): KanbanConfigurationState {
  const board = requireBoardId(workflowId);
  const { configurations } = readKanbanConfigurations(database, board);
  // Checked before the id is looked up, so a board with one configuration or none gives this error
  // whatever id is passed.
  if (configurations.length <= 1) {
    throw new Error("The last Kanban configuration cannot be deleted.");
  }
  const { id } = requireKanbanConfiguration(database, board, configurationId);
  // The list is sorted oldest first and holds at least two, so one with another id is there. With
  // A, B and C, deleting A picks B, and deleting B or C picks A.
  const oldest = configurations.find((configuration) => configuration.id !== id)!;

  transaction(database, () => {
    releaseFileRefs(database, { workflowId: board, kinds: ["kanban_configuration"], refId: id });
    // The choice moves before the row goes, so that it doesn't name a deleted configuration in
    // between.
    activateConfiguration(database, board, oldest.id);
    database
      .prepare("DELETE FROM kanban_configurations WHERE workflow_id = ? AND configuration_id = ?")
      .run(board, id);
  });
  return readKanbanConfigurations(database, board);
}

/** For a project that is gone for good: one that has only left the list may come back. */
export function deleteKanbanProjectState(database: DatabaseSync, workflowId: string): void {
  const board = requireBoardId(workflowId);
  transaction(database, () => deleteKanbanConfigurations(database, board));
}

/** Inside a transaction. The active choice goes with its configuration. */
export function deleteKanbanConfigurations(database: DatabaseSync, workflowId: string): void {
  // With no `refId`, this covers every configuration of the board. The id is used as given, so the
  // caller has to have checked it.
  releaseFileRefs(database, { workflowId, kinds: ["kanban_configuration"] });
  database.prepare("DELETE FROM kanban_configurations WHERE workflow_id = ?").run(workflowId);
}

/**
 * Looks the id up within its board, so a configuration of another board counts as unknown. The
 * message quotes the id as it was passed, spaces included.
 */
function requireKanbanConfiguration(
  database: DatabaseSync,
  workflowId: string,
  configurationId: string,
): KanbanConfiguration {
  const row = database
    .prepare("SELECT * FROM kanban_configurations WHERE workflow_id = ? AND configuration_id = ?")
    .get(
      requireBoardId(workflowId),
      requireNonEmptyText(configurationId, "Kanban configuration id"),
    );
  if (!row) throw new Error(`Kanban configuration "${configurationId}" does not exist.`);
  return readKanbanConfigurationRow(row);
}

/**
 * One row per board: a second choice overwrites the first. Whether the configuration exists is for
 * the caller to check.
 */
function activateConfiguration(
  database: DatabaseSync,
  workflowId: string,
  configurationId: string,
): void {
  database
    .prepare(
      `INSERT INTO kanban_active_configurations (workflow_id, configuration_id) VALUES (?, ?)
        ON CONFLICT (workflow_id) DO UPDATE SET configuration_id = excluded.configuration_id`,
    )
    .run(workflowId, configurationId);
}

/** The values of file parameters are the JSON texts of file references. */
function writeConfigurationFileRefs(
  database: DatabaseSync,
  workflowId: string,
  configurationId: string,
  values: Record<string, string>,
): void {
  // Kind and `refId` are what `releaseFileRefs` is given later to find these references again.
  for (const file of collectWorkflowFileReferences(Object.values(values))) {
    writeFileRef(database, {
      file,
      kind: "kanban_configuration",
      refId: configurationId,
      workflowId,
    });
  }
}

/**
 * The values are cleaned on reading as well, so callers get texts even if the stored record holds
 * something else.
 */
function readKanbanConfigurationRow(row: Row): KanbanConfiguration {
  return {
    id: readTextColumn(row, "configuration_id"),
    name: readTextColumn(row, "name"),
    values: sanitizeStringRecord(readJsonRecordColumn(row, "values_json")),
    createdAt: readTextColumn(row, "created_at"),
    updatedAt: readTextColumn(row, "updated_at"),
  };
}

function requireBoardId(workflowId: string): string {
  return requireNonEmptyText(workflowId, "Kanban workflow id");
}

function requireConfigurationName(name: string): string {
  return requireNonEmptyText(name, "Kanban configuration name");
}
