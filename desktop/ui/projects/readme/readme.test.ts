/*
 * Runs the two README helpers on file lists held in memory. The first test asks the selector for
 * one locale after another while the list gets shorter, the second sends every address of a table
 * through one resolver. That resolver is shared on purpose, since its record of earlier reads is
 * part of what is checked.
 */
import assert from "node:assert/strict";
import { test } from "node:test";
import { createProjectReadmeImageResolver } from "./readme-images.ts";
import { selectProjectReadmeFile } from "./select-readme.ts";

test("a reader of English gets the English README of a multilingual project", () => {
  const paths = ["docs/README.md", "readme.md", "./README.md", "README.en.md"];
  const files = paths.map((path) => ({ path, content: "" }));
  const select = (locale: string, multilingual = true, among = files) =>
    selectProjectReadmeFile(among, { locale, multilingual })?.path;
  assert.equal(select("en_GB"), "README.en.md");
  assert.equal(select("zh-CN"), "./README.md");
  assert.equal(select("en", false), "./README.md");
  // Without the English file the choice falls back to the plain one. With the third path gone as
  // well nothing is left, as names are compared with their case and from the project's root.
  assert.equal(select("en", true, files.slice(0, 3)), "./README.md");
  assert.equal(select("en", true, files.slice(0, 2)), undefined);
});

/** What the page shows for an address; undefined leaves it to the reader of the text. */
const IMAGES: [sources: string[], shown: string | null | undefined][] = [
  [["docs/a.png", "./docs/a.png", "docs%2Fa.png", "docs\\a.png", "docs/a.png?raw=1"], "docs/a.png"],
  [["in list.PNG"], "data:image/png;base64,AAAA"],
  [["broken.png", "missing.gif"], null],
  [["../a.png", "docs//a.png", "docs/./a.png", "a.svg", "a", "%E0%A4%A.png", "?a.png"], null],
  [["", "#a", "/a.png", "//a/b.png", "HTTPS://a/b.png", "data:image/png;base64,AAAA"], undefined],
];

test("a README shows the pictures of its own project, and reads each of them once", async () => {
  const reads: string[] = [];
  // Base64 files are answered from this list without a local read. Line breaks in the content are
  // dropped, so "AA\nAA" becomes "AAAA", while the three characters of "AAA" are no whole base64
  // group and give null.
  const resolve = createProjectReadmeImageResolver({
    files: [
      { path: "./in list.PNG", content: "AA\nAA", encoding: "base64" },
      { path: "broken.png", content: "AAA", encoding: "base64" },
    ],
    async readLocalAsset(path) {
      reads.push(path);
      if (path === "missing.gif") throw new Error("There is none.");
      return { dataUrl: path };
    },
  });
  for (const [sources, shown] of IMAGES) {
    for (const source of sources) assert.equal(await resolve(source), shown, source);
  }
  assert.equal(await resolve("missing.gif"), null);
  // Five spellings of docs/a.png led to one read, and the failed read of missing.gif was kept, so
  // asking again above added none.
  assert.deepEqual(reads, ["docs/a.png", "missing.gif"]);
});
