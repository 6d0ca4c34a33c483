import assert from "node:assert/strict";
import { test } from "node:test";
import { readMarkdownSegments, type MarkdownSegments } from "./segments.ts";

const OPEN = "<details open>\n <summary> Why </summary>";
const ONE_LINE = "<DETAILS><summary></summary> b </details >";

/** The details as "summary: content", everything else as it is. */
function tell({ groups }: MarkdownSegments): string[] {
  return groups
    .flat()
    .map((segment) =>
      segment.type === "details"
        ? `${segment.summary}: ${segment.content}`
        : segment.content.trim(),
    );
}

test("blocks that the user opens are found, also while their text streams in", () => {
  const cases: [text: string, segments: string[]][] = [
    [`a\n${OPEN}\r\n\nb\n</details>\nc`, ["a", "Why: b", "c"]],
    [`${ONE_LINE}\n${ONE_LINE}`, ["Details: b", "Details: b"]],
    [
      `\`\`\`\n${OPEN}\n</details>\n~~~\n\`\`\`\`\n${ONE_LINE}`,
      [`\`\`\`\n${OPEN}\n</details>\n~~~\n\`\`\`\``, "Details: b"],
    ],
    [`${OPEN}\n~~~\n</details>\n~~~\n</details>`, ["Why: ~~~\n</details>\n~~~"]],
    [`${OPEN}\n${OPEN}\nb\n</details>\n</details>`, [`Why: ${OPEN}\nb`, "</details>"]],
    [`${OPEN}\n${ONE_LINE}\nb`, [OPEN, "Details: b", "b"]],
    [`${OPEN}\n${ONE_LINE}\n</details>`, [`Why: ${ONE_LINE}`]],
    [
      "<details>\n\n<summary>a</summary>\n</details>",
      ["<details>\n\n<summary>a</summary>\n</details>"],
    ],
    [
      "<detailsx>\n<summary>a</summary>\n</details>",
      ["<detailsx>\n<summary>a</summary>\n</details>"],
    ],
    [" \n", [""]],
  ];
  for (const [text, segments] of cases) {
    assert.deepEqual(tell(readMarkdownSegments(text)), segments);
    let streamed: MarkdownSegments | undefined;
    for (let end = 1; end <= text.length; end += 1) {
      streamed = readMarkdownSegments(text.slice(0, end), streamed);
      assert.deepEqual(tell(streamed), tell(readMarkdownSegments(text.slice(0, end))));
    }
  }
});

test("what a growing text had before its end is the same, and need not be drawn again", () => {
  const earlier = readMarkdownSegments(`${ONE_LINE}\n`.repeat(60));
  const later = readMarkdownSegments(`${earlier.text}more`, earlier);
  assert.equal(later.groups[1], earlier.groups[1]);
  assert.equal(later.groups.flat().length, 61);
});

test("text that never closes what it opens is read in no time", { timeout: 5000 }, () => {
  const lines = "<details>\n<summary>a</summary>\n".repeat(20_000);
  assert.equal(readMarkdownSegments(lines).groups.flat().length, 1);
  const line = `<details><summary>${"</summary>".repeat(100_000)}>`;
  assert.equal(readMarkdownSegments(line).groups.flat().length, 1);
});
