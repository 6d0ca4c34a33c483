/*
 * Checks what listings of a local store show: paging, filters, refused options, summaries, and the
 * index file behind them. Each test gets a fresh folder and a context bound to one workflow,
 * conversation and run, writes through that context, and reads back through the public listing
 * functions. The tests of the index also edit files in the folder directly, to bring about states
 * that ordinary writes don't leave.
 */
import assert from "node:assert/strict";
import { existsSync, mkdtempSync, readFileSync, rmSync, utimesSync, writeFileSync } from "node:fs";
import { tmpdir } from "node:os";
import path from "node:path";
import { afterEach, beforeEach, describe, test } from "node:test";

import {
  createLocalWorkflowKVStore,
  createWorkflowKVContext,
  getLocalWorkflowKVEntry,
  listLocalWorkflowKVEntries,
} from "../index.ts";
import type {
  LocalWorkflowKVEntrySummary,
  LocalWorkflowKVInspectionOptions,
  WorkflowKVContext,
} from "../index.ts";

let rootDir: string;
let kv: WorkflowKVContext;

beforeEach(() => {
  rootDir = mkdtempSync(path.join(tmpdir(), "orvanta-list-"));
  kv = createWorkflowKVContext({
    store: createLocalWorkflowKVStore({ rootDir }),
    workflowName: "notes",
    conversationId: "talk",
    source: { runId: "run-7" },
  });
});

afterEach(() => rmSync(rootDir, { recursive: true }));

type Options = Partial<LocalWorkflowKVInspectionOptions>;

/**
 * `rootDir` comes last, so options can't point a listing at another folder, and it is read at each
 * call because it changes with each test.
 */
const list = (options?: Options) => listLocalWorkflowKVEntries({ ...options, rootDir });
const listKeys = async (options?: Options) => (await list(options)).items.map(({ key }) => key);

test("pages follow each other, newest first, also when entries change in between", async () => {
  assert.deepEqual(await list(), { items: [], hasMore: false, total: 0 });
  const keys = Array.from({ length: 12 }, (_, index) => `key ${index}`);
  // Written one after the other, though several may get the same millisecond; then the key decides
  // their order.
  for (const key of keys) await kv.setValue(key, key);
  const first = await list({ pageSize: 5 });
  assert.equal(first.total, 12);
  // The entry that the cursor was made from moves to the front. The second page must still go on
  // behind its old place, without starting over or repeating it.
  await kv.setValue(first.items.at(-1)!.key, "newer");
  const second = await list({ pageSize: 5, cursor: first.nextCursor });
  const third = await list({ pageSize: 5, cursor: second.nextCursor });
  const pages = [first, second, third];
  assert.deepEqual(
    pages.map(({ items, hasMore }) => [items.length, hasMore]),
    [
      [5, true],
      [5, true],
      [2, false],
    ],
  );
  // The property itself must be absent; an undefined one would fail here.
  assert.equal("nextCursor" in third, false);
  const listed = pages.flatMap(({ items }) => items.map(({ key }) => key));
  assert.deepEqual(new Set(listed), new Set(keys));
  // An unreadable cursor is no error: the listing starts from the front, and the default page has
  // room for all 12.
  assert.deepEqual((await list({ cursor: "no cursor" })).items.length, 12);
});

test("filters and queries choose entries", async () => {
  await kv.setValue("global", "text with Needle");
  await kv.workflow.setValue("workflow", ["a"]);
  // The preview keeps 157 characters before its dots, so the word that follows 170 others is cut
  // off.
  await kv.conversation.setValue("conversation", `${"x".repeat(170)}needle`);
  // Names and queries count without surrounding blanks, a query ignores case and also finds the
  // run of the source, and a blank query filters nothing. A workflow name alone lets in its
  // conversations, but no global entries.
  const cases: [Options, string[]][] = [
    [{ scope: "workflow" }, ["workflow"]],
    [{ workflowName: " notes " }, ["conversation", "workflow"]],
    [{ workflowName: "notes", conversationId: "talk" }, ["conversation"]],
    [{ valueType: "array" }, ["workflow"]],
    // What lies beyond the preview isn't found.
    [{ query: " needle " }, ["global"]],
    [{ query: "RUN-7", scope: "global" }, ["global"]],
    [{ query: " " }, ["conversation", "global", "workflow"]],
  ];
  for (const [options, expected] of cases) {
    // Sorted by key, since the listing order depends on the times of the writes.
    assert.deepEqual((await listKeys(options)).sort(), expected, JSON.stringify(options));
  }
});

test("options that make no sense are refused", async () => {
  // Both ends are tried from outside, 0 and 101, as well as a fraction between them.
  const pageSize = "Local workflow KV pageSize must be an integer from 1 to 100.";
  const cases: [object, string][] = [
    [{ scope: "user" }, "Unsupported workflow KV scope: user."],
    [{ workflowName: " " }, "Workflow KV workflow scope requires a workflow name."],
    [{ conversationId: "talk" }, "Local workflow KV conversation filters require a workflow name."],
    [
      { scope: "global", workflowName: "notes" },
      "Local workflow KV global scope cannot filter by workflow or conversation.",
    ],
    [
      { scope: "workflow", workflowName: "notes", conversationId: "talk" },
      "Local workflow KV workflow scope cannot filter by conversation.",
    ],
    [{ valueType: "date" }, "Unsupported workflow KV value type: date."],
    [{ pageSize: 0 }, pageSize],
    [{ pageSize: 101 }, pageSize],
    [{ pageSize: 2.5 }, pageSize],
  ];
  for (const [options, message] of cases) {
    await assert.rejects(list(options), { type: "input_validation", message });
  }
});

test("a summary tells type, size and beginning of a value, the detail all of it", async () => {
  // Sizes are bytes of JSON text: "é" takes two in UTF-8 and two for its quotes, 4 in all. The
  // last two cases stand on either side of the preview limit.
  const cases: [unknown, Partial<LocalWorkflowKVEntrySummary>][] = [
    ["abc", { valueType: "string", valueSizeBytes: 5, valuePreview: "abc" }],
    [null, { valueType: "null", valueSizeBytes: 4, valuePreview: "null" }],
    ["é", { valueType: "string", valueSizeBytes: 4, valuePreview: "é" }],
    [{ a: [1] }, { valueType: "object", valueSizeBytes: 9, valuePreview: '{"a":[1]}' }],
    ["x".repeat(160), { valueType: "string", valueSizeBytes: 162, valuePreview: "x".repeat(160) }],
    [
      "x".repeat(161),
      { valueType: "string", valueSizeBytes: 163, valuePreview: `${"x".repeat(157)}...` },
    ],
  ];
  for (const [value, description] of cases) {
    // The same key each time, so that the listing holds a single item and each round replaces the
    // one before.
    await kv.workflow.setValue("a", value);
    const [summary] = (await list()).items;
    // Taken over from the result, because the time of the write can't be known beforehand.
    const { updatedAt } = summary!;
    assert.deepEqual(summary, {
      scope: "workflow",
      key: "a",
      workflowName: "notes",
      ...description,
      updatedAt,
      source: { runId: "run-7" },
    });
    const identity = { rootDir, scope: "workflow", workflowName: "notes" } as const;
    assert.deepEqual(await getLocalWorkflowKVEntry({ ...identity, key: "a" }), {
      ...summary,
      value,
    });
    assert.equal(await getLocalWorkflowKVEntry({ ...identity, key: "b" }), undefined);
  }
});

describe("the index", () => {
  // Functions, because `rootDir` has no value yet when this block is set up.
  const file = (name: string) => path.join(rootDir, name);
  const indexFile = () => file(".inspection/local-kv-index.v1.json");
  const marker = () => file(".inspection/local-kv-index.v1.dirty");

  test("is built anew when it can't be trusted", async () => {
    await kv.setValue("a", 1);
    await kv.setValue("b", 2);
    // This first listing also writes the index that is read next.
    const expected = await list();
    const { version, entries } = JSON.parse(readFileSync(indexFile(), "utf8")) as {
      version: number;
      entries: object[];
    };
    // Without a marker nothing is named as changed, so the index alone decides what a listing
    // shows.
    rmSync(marker(), { force: true });
    // Besides text that is no JSON, these are another version, a wrong order, a duplicate, and a
    // workflow entry without a workflow name. The duplicate passes the order check, as equals may
    // follow each other; it is found because two entries give only one identity.
    const indexes = [
      "",
      JSON.stringify({ version: 2, entries }),
      JSON.stringify({ version, entries: entries.toReversed() }),
      JSON.stringify({ version, entries: [entries[0], entries[0]] }),
      JSON.stringify({ version, entries: [{ ...entries[0], scope: "workflow" }] }),
    ];
    for (const content of indexes) {
      writeFileSync(indexFile(), content);
      assert.deepEqual(await list(), expected, content);
    }
    // What an older version writes that was killed while it changed something.
    writeFileSync(indexFile(), JSON.stringify({ version, entries: [] }));
    // The empty index passes its own checks, so only the marker can cause the rebuild. A bare time
    // is no JSON, and so it can't tell which entries changed.
    writeFileSync(marker(), `${new Date().toISOString()}\n`);
    assert.deepEqual(await list(), expected);
    assert.equal(existsSync(marker()), false);
  });

  test("ignores summaries that are older than their entry, and files that are no entries", async () => {
    await kv.setValue("a", 1);
    const entry = readFileSync(file("global/YQ.json"), "utf8");
    // YQ is "a" in base64url. YQ== and YR decode to "a" as well but aren't how it is written, and
    // IA is a blank, which is no key. Were any of them taken in, the listing would differ from the
    // one item expected below.
    for (const name of ["YQ==.json", "YR.json", "YQ.json.lock", "YQ.json.1.a.1.tmp", "IA.json"]) {
      writeFileSync(file(`global/${name}`), entry);
    }
    writeFileSync(file("global/YQ.json"), entry.replace('"value": 1', '"value": "by hand"'));
    // The file is now dated 1.5 seconds after the epoch, older than its summary. Comparing which
    // is newer would let the old summary pass; only the entry time recorded in it gives the change
    // away.
    utimesSync(file("global/YQ.json"), 1, 1.5);
    rmSync(indexFile(), { force: true });
    const { items } = await list();
    assert.deepEqual(
      items.map(({ key, valuePreview }) => [key, valuePreview]),
      [["a", "by hand"]],
    );
  });

  test("takes in a key that was cut in the middle of an emoji", async () => {
    // Half of a surrogate pair has no UTF-8 form of its own, so a plain conversion to bytes would
    // lose which key it was.
    await kv.setValue("🙂".slice(0, 1), 1);
    assert.equal(await kv.getValue("🙂".slice(0, 1)), 1);
    assert.equal((await list()).total, 1);
  });

  test("takes in many changes as well as few", async () => {
    // 300 changed entries are more than the 200 that a listing takes in without renewing the
    // index, and 3 are fewer. The last round puts a few changes on top of an index that already
    // holds many.
    for (const changes of [3, 300, 3]) {
      await kv.withLock!(async () => {
        for (let key = 0; key < changes; key += 1) await kv.setValue(String(key), changes);
      });
      const { items, total } = await list({ query: "2", pageSize: 1 });
      assert.ok(total > 0);
      // In the last round key 2 holds 3 and is the newest match, while others such as 12 still
      // hold 300. A stale index would show 300 first.
      assert.equal(items[0]!.valuePreview, String(changes));
    }
    // The rounds reuse the same keys, so the total is that of the largest round and not the sum.
    assert.equal((await list()).total, 300);
  });
});
