import type { DatabaseSync, SQLInputValue } from "node:sqlite";

export interface SyncedTable {
  name: string;
  /** Those of the primary key come first. */
  columns: string[];
  keyLength: number;
  /** How many of the first columns tell one set of rows, which is synchronised at once, from the others. */
  scopeLength: number;
}

/** The values of all columns of a `SyncedTable`, in their order. */
export type SyncedRow = SQLInputValue[];

/**
 * Makes the stored rows of a scope equal to the given ones, and writes only those that differ. Two rows
 * with one key fail, as they would in an empty table.
 */
export function createRowSync(database: DatabaseSync, table: SyncedTable) {
  const { name, columns, keyLength, scopeLength } = table;
  const where = (length: number) =>
    ["TRUE", ...columns.slice(0, length).map((column) => `${column} = ?`)].join(" AND ");
  const assignments = columns.slice(keyLength).map((column) => `${column} = ?`);

  const select = database.prepare(
    `SELECT ${columns.join(", ")} FROM ${name} WHERE ${where(scopeLength)}`,
  );
  select.setReturnArrays(true);
  const insert = database.prepare(
    `INSERT INTO ${name} (${columns.join(", ")}) VALUES (${columns.map(() => "?").join(", ")})`,
  );
  const update = database.prepare(
    `UPDATE ${name} SET ${assignments.join(", ")} WHERE ${where(keyLength)}`,
  );
  const remove = database.prepare(`DELETE FROM ${name} WHERE ${where(keyLength)}`);

  return (scope: SyncedRow, rows: SyncedRow[]): void => {
    const keyOf = (row: SyncedRow) => row.slice(0, keyLength);
    const stored = new Map<string, SyncedRow>();
    for (const row of select.all(...scope) as unknown as SyncedRow[]) {
      stored.set(JSON.stringify(keyOf(row)), row);
    }
    for (const row of rows) {
      const key = JSON.stringify(keyOf(row));
      const old = stored.get(key);
      stored.delete(key);
      if (!old) insert.run(...row);
      else if (row.some((value, index) => value !== old[index])) {
        update.run(...row.slice(keyLength), ...keyOf(row));
      }
    }
    for (const row of stored.values()) remove.run(...keyOf(row));
  };
}

/** The stored row of a key, if there is one. */
export function readRow(
  database: DatabaseSync,
  { name, columns, keyLength }: SyncedTable,
  key: SyncedRow,
): SyncedRow | undefined {
  const conditions = columns.slice(0, keyLength).map((column) => `${column} = ?`);
  const select = database.prepare(
    `SELECT ${columns.join(", ")} FROM ${name} WHERE ${conditions.join(" AND ")}`,
  );
  select.setReturnArrays(true);
  return select.get(...key) as unknown as SyncedRow | undefined;
}

/** Inserts a row, or changes the given columns of the one that has its key. */
export function upsertRow(
  database: DatabaseSync,
  { name, columns, keyLength }: SyncedTable,
  row: SyncedRow,
  changedColumns: string[] = columns.slice(keyLength),
): void {
  const key = columns.slice(0, keyLength).join(", ");
  const assignments = changedColumns.map((column) => `${column} = excluded.${column}`);
  database
    .prepare(
      `INSERT INTO ${name} (${columns.join(", ")}) VALUES (${columns.map(() => "?").join(", ")})
        ON CONFLICT (${key}) DO UPDATE SET ${assignments.join(", ")}`,
    )
    .run(...row);
}
