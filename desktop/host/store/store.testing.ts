import { mkdtempSync, rmSync } from "node:fs";
import { DatabaseSync } from "node:sqlite";
import { tmpdir } from "node:os";
import path from "node:path";
import { after, type TestContext } from "node:test";
import { LocalDesktopStore, type GetCurrentId } from "./index.ts";

export const NOON = "2026-01-05T12:00:00.000Z";

const directory = mkdtempSync(path.join(tmpdir(), "orvanta-store-"));
// Only after the last test: Windows keeps a folder while a database in it is open.
after(() => rmSync(directory, { recursive: true, force: true }));

export function temporaryDatabasePath(): string {
  return path.join(mkdtempSync(path.join(directory, "store-")), "user data", "orvanta.sqlite");
}

export interface TestStore {
  store: LocalDesktopStore;
  databasePath: string;
  /** Reads and changes rows as a damaged file, another version or another process would have them. */
  query(sql: string, ...values: string[]): Record<string, unknown>[];
}

export function openTestStore(
  t: TestContext,
  databasePath = temporaryDatabasePath(),
  getCurrentId?: GetCurrentId,
): TestStore {
  const store = new LocalDesktopStore(databasePath, getCurrentId);
  const database = new DatabaseSync(databasePath);
  t.after(() => {
    database.close();
    store.close();
  });
  return {
    store,
    databasePath,
    query: (sql, ...values) =>
      database
        .prepare(sql)
        .all(...values)
        .map((row) => ({ ...row })),
  };
}

/** A reference to a managed file, as the page attaches it. */
export function fileReference(name: string) {
  return {
    id: `wf_${name.padEnd(32, "0")}`,
    name: `${name}.txt`,
    mimeType: "text/plain",
    size: 3,
    kind: "file" as const,
    storage: "local" as const,
    createdAt: NOON,
  };
}
