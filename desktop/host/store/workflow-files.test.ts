/*
 * Exercises how stored records keep managed files: references are found inside values, files are
 * registered, and a file is queued for removal once its last holder is gone. The tests that need a
 * database each open a fresh one and mostly go through the store, with raw SQL to inspect or
 * adjust rows. Typically a run or conversation with a reference is written and then deleted, and
 * the ids that are due are compared; the coordinator tests go on to remove those files through a
 * callback.
 */
import assert from "node:assert/strict";
import { setImmediate } from "node:timers/promises";
import { describe, test, type TestContext } from "node:test";
import { createMigrationFileCleanupCoordinator } from "./index.ts";
import { collectWorkflowFileReferences } from "./file-references.ts";
import { fileReference, NOON, openTestStore } from "./store.testing.ts";

/**
 * Each id is `wf_` and the letter padded with zeros to 32 characters, so it fits
 * `WORKFLOW_FILE_ID_PATTERN`.
 */
const [a, b, c] = [fileReference("a"), fileReference("b"), fileReference("c")];

describe("the files of a record", () => {
  // `nested(8)` wraps the file in eight objects, `nested(9)` in nine: the two sides of the depth
  // limit.
  const nested = (depth: number): unknown => (depth === 0 ? a : { inside: nested(depth - 1) });
  const cases: Record<string, [values: unknown[], ids: string[]]> = {
    "are found in texts that hold JSON": [
      [` ${JSON.stringify([a, b])} `, "[broken]"],
      [a.id, b.id],
    ],
    "are found down to the eighth level": [[nested(8)], [a.id]],
    "are not looked for below": [[nested(9)], []],
    "count once, as the first one has them": [[{ ...a, name: "first" }, a], [a.id]],
    "are told by their storage or their id": [
      [{ id: "any", storage: "local" }, { id: "wf_x" }, { id: "other", storage: "server" }],
      ["any", "wf_x"],
    ],
    "are not looked for inside a reference without an id": [[{ id: " ", storage: "local", a }], []],
  };
  for (const [name, [values, ids]] of Object.entries(cases)) {
    test(name, () =>
      assert.deepEqual(
        collectWorkflowFileReferences(values).map((file) => file.id),
        ids,
      ),
    );
  }
});

test("a file is registered by the first reference, or by the host with its path", (t) => {
  const { store, query } = openTestStore(t);
  // The slashes keep this id from naming a folder, so it is registered with a blank storage path
  // instead of one that leads out of `workflow-files`.
  const hostile = { ...a, id: "../../secret" };
  store.upsertLocalRunRecord("w", { runId: "r", args: [JSON.stringify([a, hostile])] });
  const metadata = { ...a, workflowId: "w" };
  assert.deepEqual(store.getWorkflowFile(a.id), {
    metadata,
    storagePath: `workflow-files/${a.id}/content`,
  });
  // The host then takes the path that belongs to the id, and refuses such an id.
  assert.equal(store.getWorkflowFile(hostile.id)!.storagePath, "");

  const renamed = { ...metadata, name: "renamed" };
  // Unlike a reference, which leaves a known file as it is, this overwrites the row; the path is
  // trimmed to `/x`.
  assert.deepEqual(store.upsertWorkflowFile({ metadata: renamed, storagePath: " /x " }), renamed);
  assert.deepEqual(store.getWorkflowFile(a.id), { metadata: renamed, storagePath: "/x" });
  assert.equal(store.getWorkflowFile("wf_unknown"), null);
  assert.throws(() => store.upsertWorkflowFile({ metadata: a, storagePath: " " }), {
    message: `Invalid storage path for workflow file "${a.id}".`,
  });
  assert.throws(() => store.upsertWorkflowFile({ metadata: { id: " " }, storagePath: "/x" }), {
    message: "Invalid workflow file reference.",
  });
  // `getWorkflowFile` is itself an UPDATE, so the reads above must have left a time here.
  const times = query("SELECT last_accessed_at FROM workflow_files WHERE file_id = ?", a.id);
  assert.notEqual(times[0]!.last_accessed_at, null);
});

test("a file that nothing refers to any more is listed, and its last record removes it", (t) => {
  const { store } = openTestStore(t);
  // Writing the same run id again replaces the files that the run holds.
  const run = (runId: string, ...files: object[]) =>
    store.upsertLocalRunRecord("w", { runId, conversationId: "c", args: [JSON.stringify(files)] });
  const due = () => store.listPendingMigrationFileCleanup().map((file) => file.id);
  const unreferenced = (options?: object) =>
    store.listUnreferencedWorkflowFiles(options).map((file) => file.id);

  run("1", a, b);
  run("2", b);
  run("1", b);
  // File a lost its holder when run 1 was rewritten, not deleted: it is listed as unreferenced but
  // isn't queued.
  assert.deepEqual([due(), unreferenced()], [[], [a.id]]);
  assert.deepEqual(unreferenced({ workflowId: "w", conversationId: "c" }), [a.id]);
  assert.deepEqual(unreferenced({ workflowId: "other" }), []);

  // Run 2 still holds b, so b becomes due only when that run goes too.
  store.deleteLocalRunRecord("w", "1");
  assert.deepEqual(due(), []);
  store.deleteLocalRunRecord("w", "2");
  assert.deepEqual(due(), [b.id]);
  // The first call takes the file's row away with its place in the queue; the second finds nothing
  // left to complete.
  assert.equal(store.completePendingMigrationFileCleanup(b.id), true);
  assert.equal(store.completePendingMigrationFileCleanup(b.id), false);
  assert.equal(store.getWorkflowFile(b.id), null);
});

describe("the clean-up", () => {
  /** Three files whose run was deleted, one of them by a migration. */
  function openWithDueFiles(t: TestContext, onRemove: (id: string) => void | Promise<void>) {
    const { store, query } = openTestStore(t);
    for (const [index, file] of [a, b, c].entries()) {
      const args = [JSON.stringify(file)];
      store.upsertLocalRunRecord("w", { runId: `${index}`, args });
      store.deleteLocalRunRecord("w", `${index}`);
    }
    // Only c gets this kind, which is what separates a "retention" pass from one over everything.
    query("UPDATE migration_file_cleanup SET cleanup_kind = 'migration' WHERE file_id = ?", c.id);
    const removed: string[] = [];
    const coordinator = createMigrationFileCleanupCoordinator({
      store,
      // The id is noted after `onRemove`, so a removal that throws never shows up in `removed`.
      removeFile: async (id) => {
        await onRemove(id);
        removed.push(id);
      },
    });
    const left = () => query("SELECT file_id FROM workflow_files").map((row) => row.file_id);
    return { store, coordinator, removed, left };
  }

  test("spares a file to which something refers again while it runs", async (t) => {
    const writes: Promise<unknown>[] = [];
    // Called first for a, while b is still waiting its turn. The write is started once and not
    // awaited here, only after the clean-up; it gives b a holder again before b is reached.
    const { store, coordinator, removed, left } = openWithDueFiles(t, () => {
      if (writes.length > 0) return;
      const run = { runId: "new", args: [JSON.stringify(b)] };
      writes.push(coordinator.withReferenceWrite(() => store.upsertLocalRunRecord("w", run)));
    });
    await coordinator.cleanup();
    await Promise.all(writes);
    assert.deepEqual(removed, [a.id, c.id]);
    assert.deepEqual(left(), [b.id]);
  });

  test("tries a file again whose removal has failed", async (t) => {
    let isBroken = true;
    const { coordinator, removed, left } = openWithDueFiles(t, (id) => {
      if (isBroken && id === a.id) throw new Error("busy");
    });
    await coordinator.cleanup();
    // One failure doesn't stop the pass: b and c are gone, and a keeps its row for the next one.
    assert.deepEqual([removed, left()], [[b.id, c.id], [a.id]]);
    isBroken = false;
    await coordinator.cleanup("retention");
    assert.deepEqual(left(), []);
  });

  test("leaves what a migration queued to a pass over everything, asked for in between", async (t) => {
    // Each removal takes a turn of the event loop, so a pass is still under way when the next is
    // asked for.
    const { coordinator, removed } = openWithDueFiles(t, async () => setImmediate());
    await coordinator.cleanup("retention");
    assert.deepEqual(removed, [a.id, b.id]);
    const passes = [coordinator.cleanup("retention"), coordinator.cleanup("all")];
    // The second request joins the running pass and gets the same promise, yet widens it: c goes
    // as well.
    assert.equal(passes[0], passes[1]);
    await passes[0];
    assert.deepEqual(removed, [a.id, b.id, c.id]);
  });

  test("and writes go on after a write that fails", async (t) => {
    const { coordinator, left } = openWithDueFiles(t, () => {});
    const failing = coordinator.withReferenceWrite(() => {
      throw new Error("no");
    });
    // Asked for before the failure has been handled, so it shows that a rejected write doesn't
    // block those behind it.
    const following = coordinator.withReferenceWrite(() => "done");
    await assert.rejects(failing, /no/);
    assert.equal(await following, "done");
    await coordinator.cleanup();
    assert.deepEqual(left(), []);
  });
});

test("files go with their conversation, and at a start those that were never sent", async (t) => {
  const { store } = openTestStore(t);
  const due = () => store.listPendingMigrationFileCleanup().map((file) => file.id);
  const [inMessage, inSchedule, inRun, left, chosen] = ["d", "e", "f", "g", "h"].map(fileReference);
  // `inMessage` and `chosen` are left out: they become known only through the session that is
  // saved below.
  for (const file of [a, inSchedule!, inRun!, left!]) {
    store.upsertWorkflowFile({ metadata: file, storagePath: `workflow-files/${file.id}/content` });
  }
  // The message holds three files, but the schedule also has `inSchedule` and the other
  // conversation's parameter values have `chosen`.
  const attachments = [inMessage!, inSchedule!, chosen!];
  const message = { id: "m", role: "user", status: "success", content: "", attachments };
  const times = { createdAt: NOON, updatedAt: NOON };
  const session = {
    conversationId: "c",
    contextKey: "",
    title: "",
    messages: [{ ...message, ...times }],
    ...times,
  };
  const change = { sessions: [], removedConversationIds: [], activeConversationIds: {} };
  const other = {
    ...session,
    conversationId: "other",
    messages: [],
    composerParamValues: { file: JSON.stringify(chosen) },
  };
  store.saveConversationChanges("w", { ...change, sessions: [session, other] } as never);
  store.createWorkflowSchedule({
    id: "s",
    workflowId: "w",
    name: "s",
    enabled: false,
    resolvedTarget: "dev",
    entrypointId: "main",
    timezone: "UTC",
    trigger: { kind: "cron", expression: "*/5 * * * *" },
    paramValues: { file: JSON.stringify(inSchedule) },
    createdByUserId: "local-user",
    ...times,
  });
  // Deeper than references are looked for.
  const deep = Array.from({ length: 12 }).reduce((inner) => ({ inner }), inRun);
  store.upsertLocalRunRecord("w", { runId: "r", external: deep } as never);

  store.saveConversationChanges("w", { ...change, removedConversationIds: ["c"] } as never);
  // Only `inMessage` has lost its last holder. Files a and `left` never had one, so no deletion
  // could queue them.
  assert.deepEqual(due(), [inMessage!.id]);
  await store.queueAbandonedFiles();
  // `inRun` is spared although its reference lies too deep to be found. Both sides are sorted
  // because the order doesn't matter here.
  assert.deepEqual(due().sort(), [a.id, inMessage!.id, left!.id].sort());
});
