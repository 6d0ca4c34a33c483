/*
 * Checks the SQLite layer against real databases: that a failed transaction leaves nothing behind,
 * that freed pages shrink the file, that a locked write is tried again, that announced writes
 * outlive a killed process, and that a moved data folder stops writes. Apart from the transaction
 * tests, which run in memory, each test has a temporary path of its own. Several open a second
 * connection to the same file, to play the other program or to work beside the store.
 */
import assert from "node:assert/strict";
import { spawn } from "node:child_process";
import { once } from "node:events";
import { statSync } from "node:fs";
import path from "node:path";
import { rename } from "node:fs/promises";
import { createInterface } from "node:readline";
import { DatabaseSync } from "node:sqlite";
import { describe, test } from "node:test";
import { setTimeout as pause } from "node:timers/promises";
import { retryWhileLocked, transaction } from "./database.ts";
import { startGivingBack } from "./free-pages.ts";
import { HostStore, LocalDesktopStore } from "./index.ts";
import { openTestStore, temporaryDatabasePath } from "./store.testing.ts";

describe("a transaction", () => {
  function createDatabase() {
    const database = new DatabaseSync(":memory:");
    // The deferred reference is checked at COMMIT and not at INSERT, so an orphan gets through the
    // callback and makes the commit itself fail.
    database.exec(`
      CREATE TABLE parents (id INTEGER PRIMARY KEY);
      CREATE TABLE children (parent INTEGER REFERENCES parents (id) DEFERRABLE INITIALLY DEFERRED)`);
    return database;
  }
  const count = (database: DatabaseSync) =>
    database.prepare("SELECT count(*) AS count FROM children").get()!.count;

  test("whose commit fails is undone, and the next one works", () => {
    using database = createDatabase();
    const insertOrphan = () => database.exec("INSERT INTO children VALUES (1)");
    assert.throws(() => transaction(database, insertOrphan), /FOREIGN KEY constraint failed/);
    assert.equal(count(database), 0);
    transaction(database, () => database.exec("INSERT INTO parents VALUES (1)"));
    // The same insert succeeds now that parent 1 exists. Had the failed commit left its
    // transaction open, the BEGIN before this would have failed already.
    transaction(database, insertOrphan);
    assert.equal(count(database), 1);
  });

  test("fails with the first error, also when it can't be undone", () => {
    using database = createDatabase();
    const first = new Error("first");
    const failing = () => {
      // Ends the transaction early, so that the ROLLBACK in `transaction` has nothing to undo and
      // fails too. That second error must not replace the first.
      database.exec("ROLLBACK");
      throw first;
    };
    assert.throws(() => transaction(database, failing), first);
  });
});

test("what deleted records leave is given back to the disk", async (t) => {
  const databasePath = temporaryDatabasePath();
  openTestStore(t, databasePath);
  using database = new DatabaseSync(databasePath);
  database.exec("CREATE TABLE texts (text TEXT)");
  const insert = database.prepare("INSERT INTO texts VALUES (?)");
  for (let index = 0; index < 20; index += 1) insert.run("x".repeat(1_000_000));
  // Deleting only marks the pages as free. The checkpoint brings the log into the main file, whose
  // size is then still above 20 × 1,000,000 bytes.
  database.exec("DELETE FROM texts; PRAGMA wal_checkpoint");
  assert.ok(statSync(databasePath).size > 20_000_000);
  t.after(startGivingBack(database, 10));
  // The pauses keep the event loop idle enough for the steps to run. The limit leaves room for the
  // 1000 free pages that are kept, about 4 MB with pages of 4096 bytes.
  while (statSync(databasePath).size > 5_000_000) await pause(20);
});

test("a write waits while another program keeps the database locked", async (t) => {
  const databasePath = temporaryDatabasePath();
  const { query } = openTestStore(t, databasePath);
  using other = new DatabaseSync(databasePath);
  using database = new DatabaseSync(databasePath);
  const write = () => transaction(database, () => database.exec("PRAGMA user_version = 1000"));
  other.exec("BEGIN IMMEDIATE");
  assert.throws(write, /locked/);
  // The first attempt runs and fails within this call, before the COMMIT below; the next one
  // follows after the pause and finds the lock gone.
  const written = retryWhileLocked(write);
  other.exec("COMMIT");
  await written;
  assert.deepEqual(query("PRAGMA user_version"), [{ user_version: 1000 }]);
});

test("what was stored before the process is killed survives", async (t) => {
  const databasePath = temporaryDatabasePath();
  const writer = path.join(import.meta.dirname, "fixtures", "writer.ts");
  let last = 0;
  // The second round goes on from the last id, in the database that the first kill left behind.
  for (let round = 0; round < 2; round += 1) {
    const child = spawn(process.execPath, [writer, databasePath, String(last)]);
    const lines = createInterface({ input: child.stdout });
    const stopAfter = last + 5 + round;
    lines.on("line", (line) => {
      last = Number(line);
      if (last >= stopAfter) child.kill("SIGKILL");
    });
    // The exit can come before the last lines are read. Only when both are over is `last` the
    // highest id that was announced.
    await Promise.all([once(child, "exit"), once(lines, "close")]);

    const store = new LocalDesktopStore(databasePath);
    assert.ok(store.getLocalRunRecord("w", `run-${last}`)?.report);
    const { messages } = store.readWorkflowConversations().w!.sessions[0]!;
    assert.ok(messages.some((message) => message.id === String(last)));
    store.close();
  }
  const { query } = openTestStore(t, databasePath);
  assert.deepEqual(query("PRAGMA integrity_check"), [{ integrity_check: "ok" }]);
  assert.deepEqual(query("PRAGMA foreign_key_check"), []);
});

const canMove = { skip: process.platform === "win32" && "nobody can move a folder in use" };

test("once the folder is gone, nothing counts as stored", canMove, async (t) => {
  const folder = path.dirname(temporaryDatabasePath());
  const store = new HostStore(path.join(folder, "data"));
  t.after(() => store.closeLocalDesktopStore());
  const write = () => store.withMigrationFileReferenceWrite(() => "stored");
  // This write opens the database and notes the identity of its file, which the write after the
  // move is compared with.
  assert.equal(await write(), "stored");
  await rename(path.join(folder, "data"), path.join(folder, "elsewhere"));
  await assert.rejects(write(), /has been removed or replaced/);
});
