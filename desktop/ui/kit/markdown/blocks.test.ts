import assert from "node:assert/strict";
import { test } from "node:test";
import { Parser } from "marked";
import { readMarkdownBlocks, type MarkdownBlocks } from "./blocks.ts";

const TEXTS = [
  "# Title\n\nSome *text*\nthat goes on\n\n- a\n- b\n\n- c\n  more\n\n  and more\n1. one\n\n2. two\n\n10. ten",
  "text\n#tag\n---\n\n```ts\nconst a = 1;\n\n# no title\n```\n\n| a | b |\n|---|---|\n| 1 | 2 |\n\n> quote\nlazy",
  "See [1] and [two].\r\n\r\nThe end.\r\n\r\n[1]: https://example.com/1\r\n[two]: https://example.com/2",
  "[Ann]: Hi\n[Ann]: Hi, [Ann]\nRye 78\nOats 64\n---\n142\n--\nAnn\n\nHot:\n>90\n>=95\n- >5\n\n|a|\n|-|\n|`b|c`|",
  "[main]: Up and well\n[INFO][main] Hi\n\n[Ann]: Hi\n    She smiles.\n[Ann]: Bye\n\n- [Ann]: Hi\n\nThe end",
];

test("a text that streams in gives the same blocks as one that is there", () => {
  for (const text of TEXTS) {
    let streamed: MarkdownBlocks | undefined;
    for (let end = 1; end <= text.length; end += 1) {
      streamed = readMarkdownBlocks(text.slice(0, end), streamed);
      const { groups } = readMarkdownBlocks(text.slice(0, end));
      assert.deepEqual(streamed.groups, groups);
    }
  }
});

test("only the end of a text that grows is read again", () => {
  const earlier = readMarkdownBlocks("One.\n\nTwo.\n\nThree");
  const [blocks] = readMarkdownBlocks("One.\n\nTwo.\n\nThree.", earlier).groups;
  assert.equal(blocks![0], earlier.groups[0]![0]);
});

test("an image whose address is broken over lines is one", () => {
  const text = "See ![a [new] map](data:image/png;base64,QUJD\n  REVG\n) here";
  const [[paragraph] = []] = readMarkdownBlocks(text).groups;
  assert.ok(paragraph?.type === "paragraph");
  const [, image] = paragraph.tokens;
  assert.ok(image?.type === "image");
  assert.deepEqual([image.text, image.href], ["a [new] map", "data:image/png;base64,QUJDREVG"]);
});

test("an image is one whatever its address holds, and however long it is", () => {
  const chart = `\n<svg>${"<g transform='scale(2)'/>".repeat(900)}<text>1) Rye :)</text></svg>\n`;
  const address = `data:image/svg+xml;utf8,${encodeURIComponent(chart)}`;
  const photo = `data:image/png;base64,${"QUJD".repeat(3_000_000)}`;
  for (const [text, href] of [
    [`![a](${address})`, address],
    [`![a](${photo})`, photo],
    [`![a](${address} "Rye's")`, address],
    // Its end hasn't come yet.
    [`![a](${address.slice(0, 20)}`, ""],
    [`![a](${address.slice(0, -9)}`, ""],
    [`![a](${photo} "Ry`, ""],
  ] as const) {
    const [[paragraph] = []] = readMarkdownBlocks(`*See* ${text}`).groups;
    assert.ok(paragraph?.type === "paragraph");
    const image = paragraph.tokens.at(-1);
    assert.ok(image?.type === "image" && image.href === href);
  }
});

test("marks and addresses end where they do for readers of Chinese", () => {
  const link = '<a href="https://example.com/a">https://example.com/a</a>';
  for (const [text, html] of [
    ["**注意：**请看**“重点”**吗", "<strong>注意：</strong>请看<strong>“重点”</strong>吗"],
    [
      "**时间：**8:00，**`run()`**是",
      "<strong>时间：</strong>8:00，<strong><code>run()</code></strong>是",
    ],
    ["3~5天，每天2~3小时，~~没有~~", "3~5天，每天2~3小时，<del>没有</del>"],
    ["-5℃~3℃，明天-8℃~-2℃", "-5℃~3℃，明天-8℃~-2℃"],
    ["3*（4+5）", "3*（4+5）"],
    ["12*1500*0.9，138****5678、139****1234", "12*1500*0.9，138****5678、139****1234"],
    ["张**、李**，**好**", "张**、李**，<strong>好</strong>"],
    [
      "张**：____，____。“张**”,“李**”_____（1）_____",
      "张**：____，____。“张**”,“李**”_____（1）_____",
    ],
    ["**C++**、**C#**，**好**", "<strong>C++</strong>、<strong>C#</strong>，<strong>好</strong>"],
    ["*’Twas* __a.js__", "<em>’Twas</em> <strong>a.js</strong>"],
    ["https://a.cn:80查", '<a href="https://a.cn:80">https://a.cn:80</a>查'],
    ["https://a.cn/b查", '<a href="https://a.cn/b%E6%9F%A5">https://a.cn/b查</a>'],
    ["https://example.com/a，**再**登录", `${link}，<strong>再</strong>登录`],
    ["**Note:**text ~gone~", "**Note:**text <del>gone</del>"],
    ["chownr@3.0.0、root@10.0.0.5", "chownr@3.0.0、root@10.0.0.5"],
    [
      "![图](data:image/svg+xml,%3Csvg...)这样",
      '<img src="data:image/svg+xml,%3Csvg..." alt="图">这样',
    ],
  ] as const) {
    const blocks = readMarkdownBlocks(text).groups.flat();
    assert.equal(Parser.parse(blocks).trim(), `<p>${html}</p>`);
  }
});

test("a long paragraph is cut between its lines or words, and nothing of it is lost", () => {
  for (const line of ["one line of many\n", "words of one line "]) {
    const text = `${line.repeat(2000)}\n\nThe end.`;
    const blocks = readMarkdownBlocks(text).groups.flat();
    assert.ok(blocks.length > 4);
    assert.equal(blocks.map(({ raw }) => raw).join(""), text);
    assert.ok(blocks.slice(0, -3).every(({ raw }) => /\s$/.test(raw)));
  }
});

test("marks within marks and texts without an end are read in no time", { timeout: 5000 }, () => {
  for (const text of [">".repeat(50_000), "- ".repeat(50_000), `# a${" ".repeat(200_000)}b`]) {
    assert.equal(readMarkdownBlocks(text).groups.flat().length, 1);
  }
  const log = `- begun\n${" done\n".repeat(150_000)}`;
  const blocks = readMarkdownBlocks(log).groups.flat();
  assert.equal(blocks.map(({ raw }) => raw).join(""), log);
});
