/*
 * Pins down how output items are created and how streamed chunks add up to them. The first group
 * checks the defaults and the icon rules of a single item, the second the order, merging and
 * dropping of chunks. The merge rules are also tested directly, without a stream around them.
 */
import assert from "node:assert/strict";
import { describe, test } from "node:test";
import {
  createOutputItem,
  createOutputStreamAccumulator,
  hasOutputItems,
  mergeOutputItemContent,
  type WorkflowOutputItemInput,
  type WorkflowOutputStreamChunk,
} from "./index.ts";

describe("createOutputItem", () => {
  test("an item without a title, an id or a content gets one, also for those who read it as JSON", () => {
    const [first, second] = [createOutputItem({ title: "  " }), createOutputItem({ id: " " })];
    assert.equal(first.title, "Output");
    // JSON drops undefined fields, so this passes only because a missing content is stored as
    // null.
    assert.ok(hasOutputItems(JSON.parse(JSON.stringify({ items: [first] }))));
    assert.match(first.id, /^output-item-[0-9a-z]+-[0-9a-z]+$/);
    // Both ids may be made in the same millisecond; the counter at their end keeps them apart.
    assert.notEqual(first.id, second.id);
  });

  // An icon alone is trimmed and looked up among the presets, where an inherited name such as
  // "toString" must not match. Beside an explicit preset the icon stays as given, spaces included.
  const icons: [WorkflowOutputItemInput, Pick<WorkflowOutputItemInput, "icon" | "iconPreset">][] = [
    [{ icon: " warning " }, { icon: "[!]", iconPreset: "warning" }],
    [{ icon: " ★ " }, { icon: "★" }],
    [{ icon: "toString" }, { icon: "toString" }],
    [{ iconPreset: "none" }, { icon: "", iconPreset: "none" }],
    [
      { icon: " ★ ", iconPreset: "note" },
      { icon: " ★ ", iconPreset: "note" },
    ],
    [{ icon: " " }, {}],
  ];
  for (const [input, icon] of icons) {
    test(`the icon of ${JSON.stringify(input)}`, () => {
      const item = createOutputItem({ id: "a", title: "A", content: [1], ...input });
      // The strict comparison also fails on extra keys that hold undefined, so the blank icon has
      // to leave no icon field at all.
      assert.deepEqual(item, { id: "a", title: "A", content: [1], contentType: "json", ...icon });
    });
  }
});

describe("streamed output", () => {
  const start = (id: string, content: unknown): WorkflowOutputStreamChunk => ({
    type: "output_item_start",
    item: { id, title: id, content },
  });
  const grow = (itemId: string, delta: unknown, item?: object): WorkflowOutputStreamChunk => ({
    type: "output_item_delta",
    itemId,
    delta,
    item,
  });

  test("text and items keep the places where they first appeared", () => {
    // "Hel" comes after the start of "a" and before that of "b", so the text item takes the second
    // place. The second start of "b" replaces its content but not its place.
    const chunks = [
      start("a", ""),
      "Hel",
      grow("a", "one "),
      start("b", "old"),
      "lo",
      grow("a", "two", { title: "A!", icon: "success", collapsed: true }),
      grow("missing", "dropped"),
      start("b", "new"),
      { type: "output_item_end", itemId: "a" },
      { type: "other" },
      null,
    ] as WorkflowOutputStreamChunk[];
    const { text, items, chunks: same } = createOutputStreamAccumulator(chunks);
    assert.equal(text, "Hello");
    assert.equal(same, chunks);
    assert.deepEqual(
      items.map(({ title, content }) => [title, content]),
      [
        ["A!", "one two"],
        ["Output", "Hello"],
        ["b", "new"],
      ],
    );
    // A patch turns the preset name into its text without setting `iconPreset`.
    assert.deepEqual([items[0]?.icon, items[0]?.iconPreset], ["[ok]", undefined]);
    assert.deepEqual([items[1]?.contentType, items[1]?.collapsed], ["markdown", false]);
  });

  test("two text deltas give the same as both joined, whatever they are added to", () => {
    for (const content of [undefined, null, "", "text", 5, { a: 1 }, [1]]) {
      // The number 5 becomes "5x" and then "5xy"; a record turns into fenced JSON first and grows
      // as text from then on.
      const apart = mergeOutputItemContent(mergeOutputItemContent(content, "x"), "y");
      assert.equal(apart, mergeOutputItemContent(content, "xy"));
    }
  });

  test("records and lists grow as such", () => {
    assert.deepEqual(mergeOutputItemContent("", { a: 1 }), { a: 1 });
    assert.deepEqual(mergeOutputItemContent({ a: 1, b: 1 }, { b: 2 }), { a: 1, b: 2 });
    assert.deepEqual(mergeOutputItemContent([1], [2]), [1, 2]);
  });
});
