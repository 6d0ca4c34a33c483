/*
 * Checks the helpers that keep large documents readable: byte counting with an early stop,
 * counting images, swapping embedded images for short addresses, and reading file ids from
 * addresses. Each table pairs an input with the expected result.
 */
import assert from "node:assert/strict";
import { test } from "node:test";
import { readWorkflowFileIdFromMarkdownImageSrc } from "./image-addresses.ts";
import {
  countMarkdownImages,
  getKnowledgeMarkdownByteLength,
  takeOutEmbeddedImages,
} from "./index.ts";

test("the length in bytes is counted no further than needed", () => {
  // One character for each UTF-8 length from 1 to 4, then half a surrogate pair, which counts 3
  // like the replacement character: 13 in all.
  assert.equal(getKnowledgeMarkdownByteLength("aé€😀\ud800"), 1 + 2 + 3 + 4 + 3);
  // Of 1000 bytes only 11 are counted, the first number past the limit of 10.
  assert.equal(getKnowledgeMarkdownByteLength("a".repeat(1000), 10), 11);
});

test("images are counted where they stand with their address", () => {
  // Escaped brackets, a gap before the address, a reference and an unclosed address are the edge
  // cases.
  for (const [markdown, count] of [
    ["![a](b) and ![c](d (e) f)", 2],
    ["![a\\](b) c](d)", 1],
    ["![a] (b)", 0],
    ["![a][b]", 0],
    ["![a](b) ![c](d", 1],
  ] as const) {
    assert.equal(countMarkdownImages(markdown), count, markdown);
  }
});

test("an embedded image makes no text long, wherever its letters stand, but in code", () => {
  // The small one has four letters and stays in the text; the large one has twelve million and is
  // taken out.
  const [small, large] = ["QUJD", "QUJD".repeat(3_000_000)].map(
    (letters) => `data:image/png;base64,${letters}`,
  ) as [string, string];
  // Breaks the letters once, 72 places behind the comma, and indents the rest.
  const broken = large.replace(/(?<=,.{72})/, "\n  ");
  for (const [markdown, expected] of [
    [`![a](${large}) ![b](${small})`, `![a](embedded:0) ![b](${small})`],
    [`![a](${broken}\n) b (c)`, "![a](embedded:0) b (c)"],
    [`![a](${large} "b")`, `![a](embedded:0 "b")`],
    [`[a]: <${large}>\n[b]: ${large}\n\n1) c`, "[a]: <embedded:0>\n[b]: embedded:1\n\n1) c"],
    [`~~~\n${large}\n\`\`\`\n~~~\n${large}`, `~~~\n${large}\n\`\`\`\n~~~\nembedded:0`],
  ] as const) {
    const { text, images } = takeOutEmbeddedImages(markdown);
    // Compares with === inside ok, as equal would put millions of letters into its message.
    assert.ok(text === expected, text.slice(0, 100));
    // Holds for the broken image too, because its white space is removed before it is stored.
    assert.ok(images.get("embedded:0") === large);
  }
});

test("an image that is a file of the project is known by its address", () => {
  // Has a path on purpose: only its origin may count in the comparison.
  const origin = "https://server.example/app";
  for (const [src, id] of [
    [" /api/workflows/files/a%20b?download=1 ", "a b"],
    ["/api/workflows/files/%zz/more", "%zz"],
    ["HTTPS://server.example/api/workflows/files/1#top", "1"],
    ["https://other.example/api/workflows/files/1", undefined],
    ["api/workflows/files/1", undefined],
    ["/api/workflows/files/", undefined],
  ] as const) {
    assert.equal(readWorkflowFileIdFromMarkdownImageSrc(src, origin), id, src);
  }
  const address = "https://other.example/api/workflows/files/1";
  // The same address was refused above, where an origin was expected.
  assert.equal(readWorkflowFileIdFromMarkdownImageSrc(address), "1");
});
