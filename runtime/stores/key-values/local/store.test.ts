/*
 * Runs the local key-value store against a real temporary directory and checks both what callers
 * get back and what lies on disk. Each test starts with a fresh `rootDir` and a `kv` context over
 * it, and the helpers read that shared variable when they are called. `openContext` makes a new
 * store object each time, so it stands for an outsider that shares the files with `kv` but not its
 * open transactions. The groups cover the layout and content of files, transactions, and the
 * recovery of journals that are put on disk by hand.
 */
import assert from "node:assert/strict";
import {
  mkdirSync,
  mkdtempSync,
  readdirSync,
  readFileSync,
  rmSync,
  statSync,
  writeFileSync,
} from "node:fs";
import { tmpdir } from "node:os";
import path from "node:path";
import { afterEach, beforeEach, describe, test } from "node:test";
import { setTimeout as sleep } from "node:timers/promises";

import {
  createLocalWorkflowKVStore,
  createWorkflowKVContext,
  listLocalWorkflowKVEntries,
  renameLocalKVWorkflow,
} from "../index.ts";
import type { WorkflowKVContext, WorkflowKVWriteSource } from "../index.ts";

let rootDir: string;
let kv: WorkflowKVContext;

/**
 * The names are awkward on purpose: in base64url "été" becomes `w6l0w6k` and "../x" becomes
 * `Li4veA`, the directory names that the expected paths below spell out.
 */
function openContext(source?: WorkflowKVWriteSource): WorkflowKVContext {
  const store = createLocalWorkflowKVStore({ rootDir });
  return createWorkflowKVContext({ store, workflowName: "été", conversationId: "../x", source });
}

/**
 * Paths come back relative to the root even when only a subdirectory is listed. A directory that
 * doesn't exist makes this throw instead of giving an empty list.
 */
function listFiles(directory = "."): string[] {
  return readdirSync(path.join(rootDir, directory), { recursive: true, withFileTypes: true })
    .filter((item) => item.isFile())
    .map((item) => path.relative(rootDir, path.join(item.parentPath, item.name)))
    .sort();
}

beforeEach(() => {
  rootDir = mkdtempSync(path.join(tmpdir(), "orvanta-kv-"));
  kv = openContext();
});

afterEach(() => rmSync(rootDir, { recursive: true }));

describe("files", () => {
  test("every name becomes one path segment below the root", async () => {
    await kv.setValue("abc", null);
    await kv.workflow.setValue("a/b", 1);
    await kv.conversation.setValue("../x", 2);
    // Leaves out the store's own directories, which start with a dot, and the summaries beside the
    // entries.
    const entries = listFiles().filter((file) => !file.startsWith(".") && !/meta/.test(file));
    const expected = [
      "conversation/w6l0w6k/Li4veA/Li4veA.json",
      "global/YWJj.json",
      "workflow/w6l0w6k/YS9i.json",
    ];
    assert.deepEqual(entries, expected.map(path.normalize));
  });

  test("names whose files differ in capitals alone, and keys of any length, keep their values apart", async () => {
    // In base64url "eDpi" and "eDpI", which are one name on most systems.
    const names = ["x:b", "x:H"];
    // The third key has 515 characters, which would be 687 in base64url, more than common file
    // systems allow in one name.
    const keys = [...names, `https://example.com/${"page/".repeat(99)}`];
    const store = createLocalWorkflowKVStore({ rootDir });
    // Two workflow names times two conversation ids give 4 contexts with 3 scopes and 3 keys each,
    // so 36 places. Many of them are the same entry: a global key turns up 4 times, and a workflow
    // key twice.
    const places = names.flatMap((workflowName) =>
      names.flatMap((conversationId) => {
        const context = createWorkflowKVContext({ store, workflowName, conversationId });
        return [context, context.workflow, context.conversation].flatMap((values, scope) =>
          keys.map((key) => {
            // Parts that don't matter to a scope become `false`, as in "1,x:b,false,x:H", so
            // places that share an entry also share an identity.
            const identity = [scope, scope > 0 && workflowName, scope > 1 && conversationId, key];
            return { values, key, identity: identity.join() };
          }),
        );
      }),
    );
    for (const { values, key, identity } of places) {
      // The first update stores the identity with one "!", and each further place of the same
      // entry adds another, so a global value ends with four. Had two entries shared a file, one
      // would hold the identity of the other.
      await values.updateValue(key, (before) => `${(before as string) ?? identity}!`);
    }
    for (const { values, key, identity } of places) {
      assert.match((await values.getValue(key)) as string, new RegExp(`^${identity}!+$`));
    }
    // The listing below then can't lean on anything that was kept in this directory.
    rmSync(path.join(rootDir, ".inspection"), { recursive: true });
    const { items, total } = await listLocalWorkflowKVEntries({ rootDir });
    // 3 global entries, 3 for each of 2 workflows and 3 for each of 4 conversations make 21.
    assert.equal(total, 3 + 2 * 3 + 4 * 3);
    assert.equal(new Set(items.map(({ valuePreview }) => valuePreview)).size, total);

    await renameLocalKVWorkflow({ rootDir, workflowName: "x:b", nextWorkflowName: "next" });
    for (const { values, key, identity } of places) {
      // The second part of the identity is the workflow name. It is `false` for global entries,
      // which a rename must leave alone.
      const isMoved = identity.split(",")[1] === "x:b";
      assert.equal((await values.getValue(key)) === undefined, isMoved, identity);
    }

    // Moves between the two names that differ in capitals alone. "x:b" was emptied by the first
    // rename, so its places have values again and those of "x:H" have none.
    await renameLocalKVWorkflow({ rootDir, workflowName: "x:H", nextWorkflowName: "x:b" });
    for (const { values, key, identity } of places) {
      const isMoved = identity.split(",")[1] === "x:H";
      assert.equal((await values.getValue(key)) === undefined, isMoved, identity);
    }
  });

  test("an entry and its summary have the form that other programs read", async () => {
    // JSON has no form of its own for these values. The expected `value` below shows what becomes
    // of them: a date turns into text, an undefined property disappears, NaN and undefined in a
    // list become null, and sets and maps become lists, also when nested.
    await openContext({ runId: "run-1" }).workflow.setValue("a", {
      day: new Date(0),
      none: undefined,
      numbers: [NaN, undefined],
      seen: new Set(["b"]),
      prices: new Map([["b", new Set([3])]]),
    });
    const read = (name: string) =>
      readFileSync(path.join(rootDir, "workflow/w6l0w6k", name), "utf8");
    const entryText = read("YQ.json");
    // The time differs with each run, so it is taken from the file and then put into the expected
    // text.
    const { updatedAt } = JSON.parse(entryText) as { updatedAt: string };
    const identity = { scope: "workflow", workflowName: "été", key: "a" };
    const value = {
      day: "1970-01-01T00:00:00.000Z",
      numbers: [null, null],
      seen: ["b"],
      prices: [["b", [3]]],
    };
    const source = { runId: "run-1" };
    // Whole texts are compared, so the order of the properties, the indentation and the final line
    // break are part of the form.
    const format = (content: object) => `${JSON.stringify(content, null, 2)}\n`;
    assert.equal(entryText, format({ ...identity, value, source, updatedAt }));

    // The summary carries the modification time of its entry file, so the entry has to be in place
    // before its summary is written.
    const { mtimeMs, mode } = statSync(path.join(rootDir, "workflow/w6l0w6k/YQ.json"));
    if (process.platform !== "win32") {
      assert.equal(mode & 0o777, 0o600);
      assert.equal(statSync(path.join(rootDir, "workflow")).mode & 0o777, 0o700);
    }
    // The text is plain ASCII, so its length in characters is also its size in bytes.
    const valuePreview = JSON.stringify(value);
    assert.equal(
      read("YQ.meta.json"),
      format({
        version: 1,
        entryMtimeMs: mtimeMs,
        ...identity,
        source,
        updatedAt,
        valueType: "object",
        valueSizeBytes: valuePreview.length,
        valuePreview,
      }),
    );
  });

  test("a broken entry can't be read, only replaced", async () => {
    const file = path.join(rootDir, "global/YQ.json");
    mkdirSync(path.dirname(file));
    // One text that isn't JSON, one entry that belongs to another key than its file name says, and
    // one without a value.
    const cases: [string, string][] = [
      ["{", "Local workflow KV entry is unreadable and cannot be overwritten safely."],
      [
        '{"scope":"global","key":"b","value":1}',
        "Local workflow KV entry is invalid and cannot be read safely.",
      ],
      [
        '{"scope":"global","key":"a"}',
        "Local workflow KV entry is invalid and cannot be read safely.",
      ],
    ];
    for (const [content, message] of cases) {
      writeFileSync(file, content);
      await assert.rejects(kv.getValue("a"), { type: "workflow_execution", message });
      // An update needs the value before it, so it fails like a read, while `setValue` below
      // replaces the file without that value.
      await assert.rejects(
        kv.updateValue("a", () => 1),
        { message },
      );
      await kv.setValue("a", 2);
      assert.equal(await kv.getValue("a"), 2);
    }
  });

  test("what can't be stored is refused, and the value before it stays", async () => {
    await kv.setValue("a", 1);
    const endless: unknown[] = [];
    // A list that contains itself can't be written as JSON.
    endless.push(endless);
    const message = "Workflow KV value must be JSON serializable.";
    for (const value of [() => {}, endless, 1n]) {
      await assert.rejects(kv.setValue("a", value), { type: "input_validation", message });
      await assert.rejects(
        kv.updateValue("a", () => value),
        { message },
      );
    }
    const badSource = openContext({ runId: 7 } as unknown as WorkflowKVWriteSource);
    await assert.rejects(badSource.setValue("a", 2), {
      message: "Workflow KV source runId must be a string.",
    });
    // Shows two things: the refused write left the 1 in place, and a bad source doesn't hinder
    // reading.
    assert.equal(await badSource.getValue("a"), 1);
    assert.throws(() => createLocalWorkflowKVStore({ rootDir: " " }), {
      message: "Local workflow KV rootDir must be a non-empty path.",
    });
  });
});

describe("transactions", () => {
  test("their writes show inside at once, and outside together at the end", async () => {
    const other = openContext();
    await kv.workflow.setValue("a", 0);
    const result = await kv.workflow.withLock!(async () => {
      await kv.workflow.setValue("a", { count: 1 });
      const read = (await kv.workflow.getValue("a")) as { count: number };
      // Changes only the copy that was read. The count of 1 at the end shows that it didn't reach
      // the staged value.
      read.count = 99;
      // The same lock again doesn't wait for itself, and updates at once don't overtake each other.
      await kv.workflow.withReadLock!(() =>
        Promise.all(
          [1, 2].map(() => kv.workflow.updateValue("b", (current) => Number(current ?? 0) + 1)),
        ),
      );
      // The file still holds the 0 from before the transaction, although reads inside already give
      // the new value.
      assert.match(readFileSync(path.join(rootDir, "workflow/w6l0w6k/YQ.json"), "utf8"), /: 0,/);
      return "done";
    });
    assert.equal(result, "done");
    assert.deepEqual(await other.workflow.getValue("a"), { count: 1 });
    assert.equal(await other.workflow.getValue("b"), 2);
    // The directory is there but empty, so no journal outlives its transaction.
    assert.deepEqual(listFiles(".transactions"), []);
  });

  test("one that fails writes nothing", async () => {
    await kv.setValue("a", 1);
    await assert.rejects(
      kv.withLock!(async () => {
        await kv.setValue("a", 2);
        await kv.setValue("b", 2);
        throw new Error("no");
      }),
      { message: "no" },
    );
    assert.deepEqual([await kv.getValue("a"), await kv.getValue("b")], [1, undefined]);
  });

  test("a name that is too long is refused by its own name", async () => {
    // One byte too many: in base64url 191 bytes take 255 characters, and 192 take 256.
    const long = "n".repeat(192);
    const store = createLocalWorkflowKVStore({ rootDir });
    const talk = createWorkflowKVContext({ store, workflowName: "w", conversationId: long });
    await assert.rejects(talk.conversation.getValue("a"), {
      type: "input_validation",
      message: /^Workflow KV conversation id is too long: it has 192 bytes, and 191 are possible/,
    });
  });

  test("another namespace can't be reached from inside", async () => {
    await assert.rejects(
      kv.workflow.withLock!(() => kv.getValue("a")),
      {
        type: "workflow_execution",
        message:
          "Local workflow KV namespace transactions cannot access a different namespace while holding a lock.",
        metadata: {
          currentNamespace: { scope: "workflow", workflowName: "été" },
          requestedNamespace: { scope: "global" },
        },
      },
    );
  });

  test("a write that nobody waited for is made after the end, not lost", async () => {
    let late: Promise<void> | undefined;
    await kv.withLock!(async () => {
      await kv.setValue("a", 1);
      // By the time this runs, the operation has ended, yet the call still belongs to its
      // asynchronous flow. The store must notice that the transaction is closed and write under a
      // lock of its own.
      late = sleep(5).then(() => kv.setValue("b", 2));
    });
    assert.equal(await kv.getValue("b"), undefined);
    await late;
    assert.equal(await openContext().getValue("b"), 2);
  });

  test("everybody else waits, also another store object of this process", async () => {
    const order: string[] = [];
    const transaction = kv.withLock!(async () => {
      await sleep(30);
      order.push("transaction");
    });
    // Gives the transaction time to take the lock before the read asks for it.
    await sleep(5);
    const read = openContext()
      .getValue("a")
      .then(() => order.push("read"));
    await Promise.all([transaction, read]);
    assert.deepEqual(order, ["transaction", "read"]);
  });
});

describe("journals of killed processes", () => {
  const leaveJournal = (content: string) => {
    mkdirSync(path.join(rootDir, ".transactions"), { recursive: true });
    writeFileSync(path.join(rootDir, ".transactions/left.json"), content);
  };
  const write = (key: string, value: unknown, scope = "global") => ({
    input: { scope, key },
    value,
  });
  // The namespace is global whatever the writes say, so a write with another scope makes the
  // journal contradict itself.
  const journal = (...writes: object[]) =>
    JSON.stringify({ version: 1, namespace: { scope: "global" }, writes });

  test("are carried out by whoever comes next", async () => {
    await kv.setValue("a", "old");
    const readers = {
      reading: () => kv.getValue("a"),
      listing: async () => {
        const { items } = await listLocalWorkflowKVEntries({ rootDir });
        return items.find(({ key }) => key === "a")?.valuePreview;
      },
    };
    // Both ways must find the journal by themselves. Each round writes its own name as the value,
    // so what the round before left can't pass for a result.
    for (const [how, read] of Object.entries(readers)) {
      leaveJournal(journal(write("a", how), write("b", how)));
      assert.equal(await read(), how);
      assert.equal(await kv.getValue("b"), how);
      assert.deepEqual(listFiles(".transactions"), []);
    }
  });

  test("stay, and block the store, when they can't be understood", async () => {
    const message = "Local workflow KV transaction journal is invalid and cannot be recovered.";
    // In turn: two keys that differ in blanks alone, a write outside the journal's namespace, a
    // write without a value, and an unknown version.
    for (const content of [
      journal(write("a", 1), write(" a ", 2)),
      journal(write("a", 1, "workflow")),
      journal({ input: { scope: "global", key: "a" } }),
      '{"version":2,"namespace":{"scope":"global"},"writes":[]}',
    ]) {
      leaveJournal(content);
      // The journal claims the global namespace, yet a workflow read fails too, because each
      // journal is parsed before its namespace is compared.
      await assert.rejects(kv.workflow.getValue("a"), { type: "workflow_execution", message });
      await assert.rejects(listLocalWorkflowKVEntries({ rootDir }), { message });
    }
    // An empty file fails earlier, as unreadable JSON. A single read passes that error on, while
    // the listing reports an invalid journal.
    leaveJournal("");
    await assert.rejects(kv.getValue("a"), {
      message: "Local workflow KV entry is unreadable and cannot be overwritten safely.",
    });
    await assert.rejects(listLocalWorkflowKVEntries({ rootDir }), { message });
  });
});
