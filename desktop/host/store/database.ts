import { mkdirSync } from "node:fs";
import path from "node:path";
import type { DatabaseSync } from "node:sqlite";
import { setTimeout as pause } from "node:timers/promises";

const BUSY_TIMEOUT_MS = 5000;

/** Between two attempts the host answers everybody else. */
const LOCK_PAUSE_MS = 500;
const MAX_LOCKED_ATTEMPTS = 6;
const SQLITE_BUSY = 5;

/** The synchronous SQLite binding; fails, with the reason, where the script runtime lacks it. */
export function loadDatabaseSync(): typeof DatabaseSync {
  const sqlite = process.getBuiltinModule("node:sqlite");
  if (!sqlite?.DatabaseSync) {
    const cause = `Node.js ${process.versions.node} does not offer it.`;
    throw new Error(
      `Orvanta Desktop local SQLite persistence requires node:sqlite, but it is unavailable: ${cause}`,
    );
  }
  return sqlite.DatabaseSync;
}

export function openDatabase(databasePath: string): DatabaseSync {
  const Database = loadDatabaseSync();
  mkdirSync(path.dirname(databasePath), { recursive: true });
  return new Database(databasePath, {
    enableForeignKeyConstraints: true,
    timeout: BUSY_TIMEOUT_MS,
  });
}

/**
 * Runs `callback` in one write transaction: all of it is stored, or nothing. The lock is taken at the
 * start, so that no statement inside can fail for want of it. Transactions do not nest.
 */
export function transaction<T>(database: DatabaseSync, callback: () => T): T {
  database.exec("BEGIN IMMEDIATE");
  try {
    const result = callback();
    database.exec("COMMIT");
    return result;
  } catch (error) {
    try {
      database.exec("ROLLBACK");
    } catch {
      // After some failures SQLite has rolled back by itself. The first error is what the caller needs.
    }
    throw error;
  }
}

/** Does it again while another program, such as a backup, keeps the database longer than one attempt waits. */
export async function retryWhileLocked<T>(operation: () => T | Promise<T>): Promise<T> {
  for (let attempt = 1; ; attempt += 1) {
    try {
      return await operation();
    } catch (error) {
      // The higher bits tell more precisely why.
      const isLocked = ((error as { errcode?: number }).errcode ?? 0) % 256 === SQLITE_BUSY;
      if (!isLocked || attempt === MAX_LOCKED_ATTEMPTS) throw error;
      await pause(LOCK_PAUSE_MS);
    }
  }
}

export function getSchemaVersion(database: DatabaseSync): number {
  const version = database.prepare("PRAGMA user_version").get()?.user_version;
  return Number.isFinite(version) ? Number(version) : 0;
}

export function setSchemaVersion(database: DatabaseSync, version: number): void {
  database.exec(`PRAGMA user_version = ${version}`);
}

export function hasColumn(database: DatabaseSync, table: string, column: string): boolean {
  const columns = database.prepare("SELECT name FROM pragma_table_info(?)").all(table);
  return columns.some(({ name }) => name === column);
}
