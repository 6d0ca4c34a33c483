/*
 * Checks that the dialog and a run read the same `.env` text alike where they should, and that
 * saving loses nothing. Most tests go in a circle: text is parsed into a map, the map is changed
 * and serialized, and the result is compared or parsed again. Only the test of encodings touches
 * the disk.
 */
import assert from "node:assert/strict";
import path from "node:path";
import { test } from "node:test";
import { parseEnv } from "node:util";
import { createTemporaryFolder } from "@orvanta/testing/folders";
import {
  normalizeEnvEntries,
  parseEnvContent,
  parseRunEnvContent,
  readEnvFile,
  serializeEnv,
} from "./index.ts";

/**
 * The line with OPEN stands last because a quoted value may go over several lines: a later double
 * quote would close it and draw the lines between into its value.
 */
const HAND_WRITTEN = [
  "# note",
  "=x",
  "1A=2",
  "A-B=3",
  "A=1",
  " A = 2 ",
  "SINGLE='x'\r",
  'DOUBLE="x y"',
  "COMMENT=x # note",
  "export SHELL_STYLE=1",
  'JSON={"k":"v"}',
  "EMPTY=",
  'OPEN="x',
].join("\n");

test("the dialog sees one variable to a line, with the value that a run gets", () => {
  assert.deepEqual(Object.fromEntries(parseEnvContent(HAND_WRITTEN)), {
    A: "2",
    SINGLE: "x",
    DOUBLE: "x y",
    COMMENT: "x",
    JSON: '{"k":"v"}',
    EMPTY: "",
    OPEN: '"x',
  });
});

test("a run reads files as Node.js does", () => {
  // The first A has the dialog's own form, so it is read with one backslash, where parseEnv keeps
  // both. The comparison still holds because " A = 2 " comes later and wins.
  const content = `KEY='-----\nabc'
    DIRECTORY="C:\\temp\\file"
    SHARE="\\\\server\\files"
    LINES="a\\nb" # two
    A="written\\\\first"
    ${HAND_WRITTEN}`;
  assert.deepEqual(Object.fromEntries(parseRunEnvContent(content)), { ...parseEnv(content) });
  assert.equal(parseRunEnvContent(content).get("DIRECTORY"), "C:\\temp\\file");
  // Each entry is parsed by itself; in one piece, the blank behind "EMPTY=" would let NEXT=1
  // become its value.
  assert.deepEqual([...parseRunEnvContent("EMPTY= \nNEXT=1")].flat(), ["EMPTY", "", "NEXT", "1"]);
});

test("a file may come from PowerShell, and a folder in its place from Python", (t) => {
  const text = "\uFEFFCITY=Zürich\r\n";
  const folder = createTemporaryFolder(t, {
    "editor/.env": text,
    "powershell/.env": Buffer.from(text, "utf-16le"),
    "python/.env/pyvenv.cfg": "",
  });
  const read = (project: string) =>
    Object.fromEntries(parseRunEnvContent(readEnvFile(path.join(folder, project, ".env"))));
  assert.deepEqual(read("editor"), { CITY: "Zürich" });
  assert.deepEqual(read("powershell"), { CITY: "Zürich" });
  assert.deepEqual(read("python"), {});
});

test("what the dialog saves comes back unchanged, in the dialog and in a run", () => {
  const values = [
    "",
    "a/b:c@d-e.f_g",
    " a b ",
    '{"k":"v"}',
    'say "x" # 1',
    "C:\\new\\table",
    "'quoted'",
    '"quoted"',
    "two\nlines",
    "é$HOME",
    "a#b",
    "`a`",
    "tab\tand return\r",
  ];
  // Thirteen names sort as V1, V10, V11, V12, V2, but deepEqual compares maps without regard to
  // order.
  const variables = new Map(values.map((value, index) => [`V${index}`, value]));
  const text = serializeEnv(variables);
  assert.deepEqual(parseEnvContent(text), variables);
  assert.deepEqual(parseRunEnvContent(text), variables);
  assert.equal(serializeEnv(parseEnvContent(text)), text);
});

test("lines are sorted and written plainly where that is safe", () => {
  const variables = new Map([
    ["b", "é\n"],
    ["A", "x/1"],
    ["C", ""],
  ]);
  // The order follows localeCompare; by character codes, b would come after C.
  assert.equal(serializeEnv(variables), 'A=x/1\nb="é\\n"\nC=\n');
  assert.equal(serializeEnv(new Map()), "");
});

test("saving leaves the written form of what was not changed", () => {
  const text = "KEY=abc # mine\nOTHER=1\n";
  const variables = parseEnvContent(text).set("OTHER", "2 3");
  assert.equal(serializeEnv(variables, text), 'KEY=abc # mine\nOTHER="2 3"\n');
});

test("saving leaves alone what the dialog doesn't show, and every line in its place", () => {
  const text = [
    "# The account",
    "USER=me",
    "export TOKEN=abc",
    'KEY="-----BEGIN',
    "abc=",
    '-----END"',
    "GONE=1",
    "REGION=eu",
  ].join("\n");
  const variables = parseEnvContent(text);
  assert.deepEqual([...variables.keys()], ["USER", "GONE", "REGION"]);
  variables.delete("GONE");
  // Comments, the export line and the key over several lines have no name, which turns sorting
  // off: NEW goes to the end, and REGION gets the line feed it lacked.
  const saved = serializeEnv(variables.set("USER", "you").set("NEW", ""), text);
  const expected = text.replace("=me", "=you").replace("GONE=1\n", "");
  assert.equal(saved, `${expected}\nNEW=\n`);
});

test("a quote that is never closed takes nothing from the lines beside it", () => {
  // In the first text sorting would put A before B, in the second C would follow A; either way the
  // next quote would close "open. Lines with an open quote are therefore written last.
  for (const text of ['\uFEFFB="x y"\nA="open\n', 'B="x y"\nexport A="open']) {
    const variables = parseEnvContent(text).set("C", "1 2");
    const saved = parseRunEnvContent(serializeEnv(variables, text));
    assert.deepEqual(Object.fromEntries(saved), { A: '"open', B: "x y", C: "1 2" });
  }
});

test("rows of the dialog are read in order", () => {
  const rows = [
    { key: " A ", value: " 1 " },
    { key: " ", value: " " },
    { key: "A", value: "2" },
  ];
  assert.deepEqual(normalizeEnvEntries(rows), new Map([["A", "2"]]));
  // A blank name is skipped only when its value is blank too; otherwise the row fails, and the
  // message shows the trimmed name.
  assert.throws(() => normalizeEnvEntries([{ key: " ", value: "x" }]), {
    message: 'Invalid environment variable name "".',
  });
});
