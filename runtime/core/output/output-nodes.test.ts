/*
 * Checks how payloads and their items are completed, and what output nodes return for different
 * inputs and options. The node tests call `run` directly with an empty context. Details items are
 * compared without their id, which is generated anew and can't be predicted.
 */
import assert from "node:assert/strict";
import { describe, test } from "node:test";
import {
  addOutputItem,
  createDetailsOutputNode,
  createOutputNode,
  createOutputPayload,
  type WorkflowOutputPayload,
} from "./index.ts";

describe("output payloads", () => {
  test("further fields survive, and can't replace the standard ones", () => {
    assert.deepEqual(createOutputPayload(), { errCode: 0, errMessage: "", items: [] });
    // Counts as a complete item although its content is `undefined`, so it must come back as the
    // very same object, with the spaces in its id. The second item has just an id and is built
    // anew, which trims " b " to "b".
    const complete = { id: " a ", title: "", content: undefined };
    const payload = createOutputPayload({
      answer: 42,
      errCode: 3,
      items: [complete, { id: " b " }],
    });
    assert.equal(payload.items[0], complete);
    assert.equal(payload.items[1]?.id, "b");
    assert.deepEqual([payload.answer, payload.errCode, payload.errMessage], [42, 3, ""]);
  });

  test("adding an item leaves the given payload as it was", () => {
    const payload = createOutputPayload({ answer: 42 });
    // The numeric title shows that an added item is completed too: 7 becomes "7".
    const extended = addOutputItem(payload, { title: 7, content: "x" });
    assert.equal(payload.items.length, 0);
    assert.equal(extended.answer, 42);
    assert.equal(extended.items[0]?.title, "7");
  });
});

test("an output node without options shows its input", async () => {
  const node = createOutputNode();
  assert.equal(node.name, "output");
  assert.equal(await node.run("as it is", {}), "as it is");
});

describe("details output node", () => {
  const show = async (node: ReturnType<typeof createDetailsOutputNode>, input: unknown) => {
    const { items } = (await node.run(input, {})) as WorkflowOutputPayload;
    assert.equal(items.length, 1);
    const { id: _generated, ...item } = items[0]!;
    return item;
  };
  // What an item gets when neither the options nor the input name an icon.
  const info = { icon: "[i]", iconPreset: "info", collapsed: true };

  test("takes its block from the input", async () => {
    const node = createDetailsOutputNode();
    // The version is set by neither the options nor `createDetailsOutputNode`, so it must be
    // filled in by the classes below it.
    assert.deepEqual(node.metadata, {
      type: "details-output",
      title: "Details Output",
      version: "1.0.0",
    });
    assert.deepEqual(await show(node, "plain"), {
      title: "Details",
      content: "plain",
      contentType: "markdown",
      ...info,
    });
    // "★" is no preset, so it is kept as text and the item has no `iconPreset` key at all; the
    // strict comparison would notice even an undefined one.
    assert.deepEqual(await show(node, { title: "Result", content: { a: 1 }, icon: "★" }), {
      title: "Result",
      content: { a: 1 },
      contentType: "json",
      icon: "★",
      collapsed: true,
    });
  });

  test("an option wins over the resolved block, also when it is null", async () => {
    // Each field takes another path: the content is a null option, the title a resolver with a
    // promise, and the icon, without an option, comes from `resolve`.
    const node = createDetailsOutputNode({
      content: null,
      title: (input) => Promise.resolve(`About ${String(input)}`),
      resolve: () => ({ title: "unused", content: "unused", icon: "error" }),
    });
    assert.deepEqual(await show(node, "it"), {
      title: "About it",
      content: null,
      contentType: "markdown",
      icon: "[x]",
      iconPreset: "error",
      collapsed: true,
    });
  });
});
