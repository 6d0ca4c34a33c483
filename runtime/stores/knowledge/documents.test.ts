/*
 * Checks knowledge documents from the outside: creating, editing, deleting and listing them, and
 * what the store holds afterwards. Most tests use an in-memory context, whose map of values and
 * log of written keys can be compared or tampered with; the test of simultaneous writers uses the
 * local store in a temporary folder. Exact keys, stored shapes, write order and error messages are
 * part of what is checked, so a change to the index format shows up here. Each test makes its own
 * context, so none depends on another having run.
 */
import assert from "node:assert/strict";
import { describe, test } from "node:test";

import type { JsonValue } from "@orvanta/shared/json";
import { createTemporaryFolder } from "@orvanta/testing/folders";

import {
  createLocalWorkflowPersistentValueContext,
  createWorkflowKVContext,
} from "../key-values/index.ts";
import { createKnowledgeMarkdownPreview } from "./documents.ts";
import {
  createKnowledgeDocument,
  deleteKnowledgeDocument,
  editKnowledgeDocument,
  getKnowledgeDocument,
  listKnowledgeDocumentPage,
  listKnowledgeDocuments,
} from "./index.ts";
import { createTestContext } from "./context.testing.ts";
import type { KnowledgeContext } from "./types.ts";

const markdown = "";

async function listIds(context: KnowledgeContext): Promise<string[]> {
  return (await listKnowledgeDocuments(context)).map(({ id }) => id);
}

/**
 * Starts without a cursor and follows nextCursor until a page has none. Each page must agree with
 * itself: hasMore is true exactly when a cursor is given.
 */
async function listIdsInPages(context: KnowledgeContext, pageSize: number): Promise<string[]> {
  const ids: string[] = [];
  let cursor: string | undefined;
  do {
    const page = await listKnowledgeDocumentPage(context, { pageSize, cursor });
    assert.equal(page.hasMore, page.nextCursor !== undefined);
    ids.push(...page.items.map(({ id }) => id));
    cursor = page.nextCursor;
  } while (cursor);
  return ids;
}

// A map lists its keys in the order of their first insertion, so this comparison also fixes the
// order of writes: page, meta value, locator, document. The first sequence number is 1, which
// gives "page-1", and the title is stored trimmed.
test("a document is stored in the form that other programs read", async () => {
  const context = createTestContext();
  const input = { id: "a", title: " A ", markdown: "# Hi" };
  const { createdAt } = await createKnowledgeDocument(context, input);
  // The time comes from the clock, so it is taken from the result; a new document has the same
  // time in both fields.
  const times = { createdAt, updatedAt: createdAt };
  const summary = { id: "a", title: "A", markdownPreview: "Hi", ...times };
  assert.deepEqual(
    [...context.values],
    [
      ["knowledge.documents.page.page-1", { version: 2, entries: [{ summary, sequence: 1 }] }],
      ["knowledge.documents", { version: 2, total: 1, nextSequence: 1, headPageId: "page-1" }],
      ["knowledge.documents.locator.a", { version: 2, pageId: "page-1", sequence: 1 }],
      ["knowledge.document.a", { id: "a", title: "A", markdown: "# Hi", ...times }],
    ],
  );
});

// Runs 4000 changes against the index and against a plain array, the model of what the list should
// be.
test("the list is right after any row of changes", async () => {
  const context = createTestContext();
  let expected: string[] = [];
  let random = 1;
  // Gives a number from 0 to below - 1. The seed is fixed, so a failing run repeats exactly, and
  // the products stay far below 2^53, so the arithmetic is exact.
  const pick = (below: number) => {
    random = (random * 48_271) % 2_147_483_647;
    return random % below;
  };
  // Two times in three the last document of the list is taken, otherwise one from anywhere; an
  // empty list gives undefined.
  for (let step = 0; step < 4000; step += 1) {
    // Old documents are changed most, so that whole pages become empty.
    const id = expected.at(pick(3) ? -1 : pick(expected.length || 1));
    // It grows, then changes, then shrinks to nothing.
    const phase = Math.floor(step / 1000);
    // In phase 0 about three steps in four create a document. Later phases create one only when
    // the list is empty.
    if (id === undefined || (phase === 0 && pick(4))) {
      await createKnowledgeDocument(context, { id: `d${step}`, title: "New", markdown });
      expected.unshift(`d${step}`);
    } else {
      // An edit takes the document out of its place and puts it in front; a deletion only takes it
      // out. Phase 1 edits, phase 2 deletes about two times in three, and phase 3 deletes at every
      // step that finds a document.
      expected = expected.filter((other) => other !== id);
      if (phase < 2 || (phase === 2 && pick(3) === 0)) {
        await editKnowledgeDocument(context, { id, title: "Edited" });
        expected.unshift(id);
      } else {
        assert.deepEqual(await deleteKnowledgeDocument(context, id), { id, deleted: true });
      }
    }
    // Comparing whole lists is slow, so it happens at steps 99, 199 and so on. The page size
    // varies from 1 to 100, the full range that listing accepts.
    if (step % 100 !== 99) continue;
    assert.deepEqual(await listIds(context), expected);
    assert.deepEqual(await listIdsInPages(context, 1 + pick(100)), expected);
  }
});

test("programs that write at once lose no document", async (t) => {
  const rootDir = createTemporaryFolder(t);
  const titles = Array.from({ length: 20 }, (_, index) => `Note ${index}`);
  const created = await Promise.all(
    titles.map((title) => {
      // Each writer gets a context of its own on the same folder and workflow, so they share
      // nothing but what is stored. If two read the same meta value before either wrote, one would
      // overwrite the other's entry.
      const context = { rootDir, workflowName: "notes" };
      const persistentValue = createLocalWorkflowPersistentValueContext(context);
      return createKnowledgeDocument({ persistentValue }, { title, markdown });
    }),
  );
  const persistentValue = createLocalWorkflowPersistentValueContext({
    rootDir,
    workflowName: "notes",
  });
  // The order in which the writers get their turn is open, so both sides are sorted.
  assert.deepEqual((await listIds({ persistentValue })).sort(), created.map(({ id }) => id).sort());
});

test("a deleted document leaves its id free", async () => {
  const context = createTestContext();
  // Deleting what does not exist is no error, and the answer carries the trimmed id.
  assert.deepEqual(await deleteKnowledgeDocument(context, " a "), { id: "a", deleted: false });
  await createKnowledgeDocument(context, { id: "a", title: "A", markdown });
  await deleteKnowledgeDocument(context, "a");
  assert.equal(await getKnowledgeDocument(context, "a"), undefined);
  assert.deepEqual(await listKnowledgeDocumentPage(context), {
    items: [],
    hasMore: false,
    total: 0,
  });
  await createKnowledgeDocument(context, { id: "a", title: "B", markdown });
  assert.equal((await getKnowledgeDocument(context, "a"))?.title, "B");
  // The deletion emptied the index but kept nextSequence at 1. The second creation therefore takes
  // number 2 and starts "page-2" instead of using "page-1" again.
  assert.equal(context.values.has("knowledge.documents.page.page-2"), true);
});

// The suffix keeps equal titles apart. Leading characters that can't begin an id are dropped, a
// title with nothing usable becomes "document", and the title's part is cut at 72 characters.
test("an id that nobody chose is made from the title", async () => {
  for (const [title, pattern] of [
    ["Hello, World!", /^hello-world-[0-9a-z]{0,6}$/],
    [".env notes", /^env-notes-/],
    ["__init__ -", /^init__-/],
    ["…", /^document-/],
    ["A".repeat(100), /^a{72}-/],
  ] as const) {
    const { id } = await createKnowledgeDocument(createTestContext(), { title, markdown });
    assert.match(id, pattern);
  }
});

// At 161 characters the text is cut to 157 plus three dots, which makes 160 again. In the last
// case the first 16,384 characters are all marks, so "late" lies beyond the part that is scanned.
test("the preview is the text without its marks, up to 160 characters", () => {
  for (const [text, preview] of [
    [" # Title\n\n**Bold** text", "Title Bold text"],
    ["[label](https://a.b/c) - 1.", "label https://a.b/c - 1."],
    ["x".repeat(160), "x".repeat(160)],
    ["x".repeat(161), `${"x".repeat(157)}...`],
    [`${"#".repeat(16_384)}late`, ""],
  ] as const) {
    assert.equal(createKnowledgeMarkdownPreview(text), preview);
  }
});

describe("what is refused writes nothing:", () => {
  // Builds a cursor by hand: JSON text in base64url.
  const page = (value: object) => Buffer.from(JSON.stringify(value)).toString("base64url");
  const cases: [string, (context: KnowledgeContext) => Promise<unknown>, object][] = [
    [
      "an id with other characters",
      (context) => createKnowledgeDocument(context, { id: "a/b", title: "A", markdown }),
      {
        message:
          "Knowledge document id must start with a letter or number and contain only letters, numbers, dot, underscore, or dash.",
        metadata: { documentId: "a/b" },
      },
    ],
    [
      "a blank title",
      (context) => editKnowledgeDocument(context, { id: "a", title: " " }),
      { message: "Knowledge document title must be a non-empty string." },
    ],
    [
      "a missing text",
      (context) => createKnowledgeDocument(context, { title: "A" } as never),
      { message: "Knowledge document markdown must be a string." },
    ],
    [
      "an id that is taken",
      (context) => createKnowledgeDocument(context, { id: "a", title: "A", markdown }),
      { message: 'Knowledge document "a" already exists.', metadata: { documentId: "a" } },
    ],
    [
      "an edit of nothing",
      (context) => editKnowledgeDocument(context, { id: "b" }),
      { message: 'Knowledge document "b" does not exist.', metadata: { documentId: "b" } },
    ],
    [
      "a page of no documents",
      (context) => listKnowledgeDocumentPage(context, { pageSize: 0 }),
      { message: "pageSize must be an integer between 1 and 100.", metadata: { pageSize: 0 } },
    ],
    [
      "a cursor of another version",
      (context) =>
        listKnowledgeDocumentPage(context, {
          cursor: page({ version: 1, pageId: "page-1", beforeSequence: 1 }),
        }),
      { message: "cursor must be a valid knowledge document page cursor." },
    ],
  ];
  // Document "a" exists in each case and "b" does not. The values are cloned beforehand because
  // the context holds the live map, which would otherwise be compared with itself.
  for (const [name, attempt, error] of cases) {
    test(name, async () => {
      const context = createTestContext();
      await createKnowledgeDocument(context, { id: "a", title: "A", markdown });
      const before = structuredClone(context.values);
      await assert.rejects(attempt(context), { type: "input_validation", ...error });
      assert.deepEqual(context.values, before);
    });
  }
});

// Each case names a key, the damaged value put under it, and the message that listing must give.
describe("a damaged index is not made worse:", () => {
  const page = (nextPageId: string) => ({ version: 2, entries: [], nextPageId });
  const cases: [string, string, JsonValue, string][] = [
    [
      "another version",
      "knowledge.documents",
      { version: 1, total: 1, nextSequence: 1, headPageId: "page-1" },
      "Knowledge document index is invalid and cannot be overwritten safely.",
    ],
    [
      "a total without pages",
      "knowledge.documents",
      { version: 2, total: 1, nextSequence: 1 },
      "Knowledge document index metadata is inconsistent and cannot be overwritten safely.",
    ],
    [
      "a page that leads to itself",
      "knowledge.documents.page.page-1",
      page("page-1"),
      "Knowledge document index contains a page cycle.",
    ],
    [
      "a missing page",
      "knowledge.documents.page.page-1",
      page("page-9"),
      'Knowledge document index page "page-9" is missing or invalid.',
    ],
  ];
  for (const [name, key, value, message] of cases) {
    test(name, async () => {
      const context = createTestContext();
      await createKnowledgeDocument(context, { id: "a", title: "A", markdown });
      context.values.set(key, value);
      await assert.rejects(listKnowledgeDocuments(context), {
        type: "workflow_execution",
        message,
      });
      // Only the type is checked, since a removal can stop at another point than a listing: with
      // an empty "page-1", the entry of "a" is already missing from its page.
      await assert.rejects(deleteKnowledgeDocument(context, "a"), { type: "workflow_execution" });
      // A document is read under its own key without the index, so it stays readable, and the
      // refused deletion has not touched it.
      assert.equal((await getKnowledgeDocument(context, "a"))?.title, "A");
    });
  }
});

test("a write that fails takes back those before it", async () => {
  const context = createTestContext();
  await createKnowledgeDocument(context, { id: "a", title: "A", markdown });
  const before = structuredClone(context.values);
  // The original setValue uses no "this", so it can be called on its own.
  const { setValue } = context.store;
  context.store.setValue = async (input) => {
    if (input.key === "knowledge.documents.locator.b") throw new Error("The disk is full.");
    await setValue(input);
  };
  // Empties the same array that the store pushes to; assigning a new one would leave the log
  // unseen.
  context.writes.length = 0;
  await assert.rejects(createKnowledgeDocument(context, { id: "b", title: "B", markdown }), {
    message: "The disk is full.",
  });
  assert.deepEqual(context.values, before);
  // The page and the meta value were written, then the locator failed before it was logged. The
  // two are restored in reverse order.
  assert.deepEqual(context.writes, [
    "knowledge.documents.page.page-1",
    "knowledge.documents",
    "knowledge.documents",
    "knowledge.documents.page.page-1",
  ]);
});

test("a store that knows mutations gets each whole", async () => {
  const store = {
    ...createTestContext().store,
    // Answers the mutation itself, so the result shows what was handed over. The id still has its
    // blanks: trimming is left to the store that carries out the mutation.
    executeNamespaceMutation: async (_: object, mutation: object) => mutation,
  };
  const persistentValue = createWorkflowKVContext({ store, workflowName: "notes" });
  assert.deepEqual(await deleteKnowledgeDocument({ persistentValue }, " a "), {
    type: "knowledge-document.delete",
    input: { documentId: " a " },
  });
});
