/*
 * Checks how files become a sorted tree, what a search leaves of it, and which rows and
 * directories follow from that. All tests read the same small tree, and the list helper writes
 * each row as its name behind one blank per level, so the expected arrays show order and nesting
 * at once.
 */
import assert from "node:assert/strict";
import { test } from "node:test";
import { initI18n } from "@orvanta/shared/i18n";
import {
  buildFileTree,
  filterFileTree,
  findDirectoriesOf,
  listFileTreeRows,
  type FileTreeNode,
} from "./file-tree.ts";

initI18n({ preference: "en" });

const tree = buildFileTree(
  ["src/b.ts", "src/lib/a.ts", "Z.json", "", "a.md"].map((path) => ({
    path,
    size: 1,
    preview: "text",
  })),
);
const list = (nodes: FileTreeNode[], ...expanded: string[]) =>
  listFileTreeRows(nodes, (path) => expanded.includes(path)).map(
    ({ node, depth }) => " ".repeat(depth) + node.name,
  );

test("directories come first, names in the reader's order, and only what is unfolded is listed", () => {
  // By character code "Z.json" would come before "a.md"; a reader expects the letters in order.
  assert.deepEqual(list(tree), ["src", "a.md", "Z.json"]);
  // An unfolded "src/lib" stays out of the list as long as "src" around it is folded.
  assert.deepEqual(list(tree, "src/lib"), ["src", "a.md", "Z.json"]);
  const all = ["src", " lib", "  a.ts", " b.ts", "a.md", "Z.json"];
  assert.deepEqual(list(tree, "src", "src/lib"), all);
});

test("a search keeps the files whose path holds it, and marks only what it shows", () => {
  const found = filterFileTree(tree, " LIB/A ");
  assert.deepEqual(list(found, "src", "src/lib"), ["src", " lib", "  a.ts"]);
  assert.deepEqual(filterFileTree(tree, "nowhere"), []);

  // The last path is not in the tree, so none of its parents may be marked.
  const dirty = ["src/lib/a.ts", "src/b.ts", "gone/from/disk.ts"];
  assert.deepEqual([...findDirectoriesOf(tree, dirty)], ["src", "src/lib"]);
  assert.deepEqual([...findDirectoriesOf(filterFileTree(tree, "b.ts"), dirty)], ["src"]);
  assert.deepEqual([...findDirectoriesOf(filterFileTree(tree, "json"), dirty)], []);
});
