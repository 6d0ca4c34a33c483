/*
 * Checks how output items are read, grown, closed and ended by a failure, all through the index of
 * this folder. Items are plain values and the functions return lists, so a case feeds one result
 * into the next call. Where a list must stay unchanged, some cases compare by identity instead of
 * by content. The streaming case holds the live functions against the shared accumulator, chunk by
 * chunk.
 */
import assert from "node:assert/strict";
import { describe, test } from "node:test";
import {
  createOutputStreamAccumulator,
  type WorkflowOutputStreamChunk,
} from "../../output-items/index.ts";
import {
  appendFailureOutputItem,
  appendRuntimeOutputItems,
  applyOutputItemChunk,
  createFailureOutputItem,
  finalizeRunningOutputItems,
  formatRuntimeOutputText,
  isOutputItemChunk,
  normalizeOutputItem,
  normalizeOutputItems,
  normalizeOutputPayload,
  type WorkflowOutputItem,
} from "./index.ts";

const item = (id: string, fields: object = {}): WorkflowOutputItem => ({
  id,
  title: "A",
  content: "a",
  ...fields,
});

test("one bad item makes its list absent, and its payload is shown whole", () => {
  const items = [item("a"), { title: "no content" }];
  assert.equal(normalizeOutputItems(items), undefined);
  const payload = { items, note: 1 };
  // The payload's other fields stay beside the defaults, while its list gives way to a single item
  // under the passed id, with the entire payload as content.
  const { items: shown, ...fields } = normalizeOutputPayload(payload, "b");
  assert.deepEqual(fields, { errCode: 0, errMessage: "", note: 1 });
  assert.deepEqual(
    shown.map(({ id, content }) => [id, content]),
    [["b", payload]],
  );
  // A nonblank id is put back with its spaces after creation has trimmed it. Null content is
  // accepted, since only the presence of the key is checked.
  assert.equal(normalizeOutputItem({ id: " a ", title: " ", content: null })?.id, " a ");
  // A blank id is replaced by a generated one, and the unknown content type is dropped, so that
  // the type follows from the object.
  const repaired = normalizeOutputItem({ id: " ", title: " ", content: {}, contentType: "video" });
  assert.match(repaired!.id, /^output-item-/);
  assert.deepEqual([repaired!.title, repaired!.contentType], ["Output", "json"]);
});

describe("failure items", () => {
  // In each case, says lists the title, the content and the key of the content's descriptor. Only
  // the last line of a message decides whether it is a cancellation, so the warning before it
  // doesn't matter. A message of its own, such as "slow", is trimmed and has no key unless the
  // error carries a descriptor.
  const failures = [
    {
      failure: { message: " USER_cancelled ", status: "aborted", errCode: 0 },
      says: ["Run cancelled", "Run cancelled.", "runCancelledFallback"],
    },
    {
      failure: { message: "A warning\nOrvanta CLI process was interrupted.", status: "aborted" },
      says: ["Run cancelled", "Run cancelled.", "runCancelledFallback"],
    },
    {
      failure: { message: " slow ", status: "timed_out" },
      says: ["Run timed out", "slow", undefined],
    },
    {
      failure: { message: "", errCode: 502 },
      says: ["Run failed", "Workflow execution failed.", "runExecutionFailedFallback"],
    },
    {
      failure: {
        message: "no",
        error: { cause: { orvantaI18n: { namespace: "common", key: "copy" } } },
      },
      says: ["Run failed", "no", "copy"],
    },
  ];
  for (const { failure, says } of failures) {
    test(`${failure.status} "${failure.message}"`, () => {
      const { title, content, metadata = {} } = createFailureOutputItem(failure);
      const { content: descriptor } = metadata.orvantaI18n as { content?: { key: string } };
      assert.deepEqual([title, content, descriptor?.key], says);
      // An errCode of 0 is falsy and stays out of the metadata, so it is expected to be undefined.
      assert.equal(metadata.errCode, failure.errCode || undefined);
    });
  }

  test("a failure that is told twice is shown once", () => {
    const once = appendFailureOutputItem([], { message: "no" });
    // Strict equality on arrays compares identity: the repeated failure returns the very same
    // list, not a copy.
    assert.equal(appendFailureOutputItem(once, { message: "no" }), once);
    assert.equal(appendFailureOutputItem(once, { message: "never" }).length, 2);
  });
});

test("while it streams, output reads as the runtime will report it", () => {
  const grow = (itemId: string, delta: unknown, patch?: object): WorkflowOutputStreamChunk => ({
    type: "output_item_delta",
    itemId,
    delta,
    item: patch,
  });
  // The bare strings are pieces of one text, "Hel", "lo" and "!", which gather to "Hello!" in a
  // single item although item b starts between them. Starting a again replaces it in its old
  // place, and the delta for a missing id changes nothing.
  const chunks: WorkflowOutputStreamChunk[] = [
    { type: "output_item_start", item: { id: "a", title: "A", content: "one", icon: "success" } },
    "Hel",
    grow("a", " two", { title: "A!", icon: "★" }),
    { type: "output_item_start", item: { id: "b", content: { steps: 1 } } },
    "lo",
    grow("b", { steps: 2 }),
    grow("missing", "dropped"),
    { type: "output_item_start", item: { id: "a", title: "again", content: "" } },
    { type: "output_item_end", itemId: "a" },
    "!",
  ];
  let live: WorkflowOutputItem[] = [];
  chunks.forEach((chunk, index) => {
    live = isOutputItemChunk(chunk)
      ? applyOutputItemChunk(live, chunk)
      : appendRuntimeOutputItems(live, chunk, index === 0, "execution");
    // The accumulator is built anew from every prefix, so a difference shows at the chunk that
    // causes it and not only at the end.
    const { items } = createOutputStreamAccumulator(chunks.slice(0, index + 1));
    // Ids are left out because the live text item takes its id from the execution, which the
    // accumulator isn't told.
    const withoutIds = (list: WorkflowOutputItem[]) => list.map(({ id: _id, ...fields }) => fields);
    assert.deepEqual(withoutIds(live), withoutIds(items));
  });
});

test("text of an unknown execution goes on in the last open Markdown", () => {
  // The first text gets no line break although one is asked for, because there is nothing before
  // it; the second does.
  const first = appendRuntimeOutputItems([], "one", true);
  const second = appendRuntimeOutputItems(first, "two", true);
  assert.deepEqual(
    appendRuntimeOutputItems(second, "!", false).map(({ content }) => content),
    ["one\ntwo!"],
  );
  // A collapsed item isn't open, so new text starts a second item behind it, while empty text
  // returns the list itself.
  const closed = [item("a", { contentType: "markdown", collapsed: true })];
  assert.equal(appendRuntimeOutputItems(closed, "new", false).length, 2);
  assert.equal(appendRuntimeOutputItems(closed, "", true), closed);
});

test("malformed chunks of a workflow program do no harm", () => {
  const start = { type: "output_item_start" } as never;
  assert.equal(applyOutputItemChunk([], start)[0]?.title, "Output");
  const items = [item("a")];
  // A collapsed value that is no boolean is dropped from the patch, and the null delta leaves the
  // content at "a".
  const odd = { type: "output_item_delta", itemId: "a", delta: null, item: { collapsed: "yes" } };
  assert.deepEqual(applyOutputItemChunk(items, odd as never), items);
});

test("what was running when its run ended is closed", () => {
  // Only the activity is renamed and given the error icon, because of its kind. The card is
  // running by its content, so its status changes there and its title stays, though it begins with
  // the same word.
  const [activity, card, done] = finalizeRunningOutputItems([
    item("a", { title: "Running npm", metadata: { kind: "codex-sdk-item", status: "running" } }),
    item("b", { title: "Running late", content: { status: "running", step: 2 } }),
    item("c", { metadata: { status: "success" } }),
  ]);
  assert.deepEqual(
    [activity!.title, activity!.iconPreset, activity!.metadata?.status],
    ["Cancelled npm", "error", "failed"],
  );
  assert.deepEqual([card!.title, card!.content], ["Running late", { status: "failed", step: 2 }]);
  assert.deepEqual(done, item("c", { metadata: { status: "success" } }));
});

test("any streamed value has a text", () => {
  // A record with a content key is unwrapped at every depth until a text remains; one without it
  // becomes indented JSON.
  const values = [null, "x", 4, false, { content: { content: "deep" } }, { a: [1] }];
  assert.deepEqual(values.map(formatRuntimeOutputText), [
    "",
    "x",
    "4",
    "false",
    "deep",
    '{\n  "a": [\n    1\n  ]\n}',
  ]);
});
