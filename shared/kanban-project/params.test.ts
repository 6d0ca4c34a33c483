/*
 * Follows a board's parameters from the manifest to the page. Raw objects or JSON text are parsed
 * into definitions, stored texts are reduced to those definitions, and the result is turned into
 * typed values for the page. The first two tests cover what the parser drops and what it refuses,
 * the last two the handling of values. The parameter lists for the latter are written by hand, so
 * a change in the parser doesn't disturb them.
 */
import assert from "node:assert/strict";
import { test } from "node:test";
import {
  areKanbanValuesEqual,
  createDefaultKanbanValues,
  createInjectedKanbanParams,
  parseKanbanManifest,
  parseKanbanManifestText,
  sanitizeKanbanValues,
  type KanbanParam,
} from "./index.ts";

const parse = (...params: unknown[]) => parseKanbanManifest({ version: 1, params }).params;

test("a manifest keeps known fields and drops those of the wrong kind", () => {
  const [param] = parse({
    name: " title ",
    type: "string",
    defaultValue: 5,
    required: "yes",
    label: " Title ",
    accept: ["a", 1],
    format: "xml",
    extra: true,
    options: [{ value: " a ", label: "", description: " d " }],
  });
  // Strict equality also tells a missing key from one that is undefined, so this proves that the
  // dropped fields are really gone. The empty option label vanishes as well.
  assert.deepEqual(param, {
    name: "title",
    type: "string",
    label: "Title",
    options: [{ value: "a", description: "d" }],
  });
});

test("a manifest that cannot be read says where", () => {
  const param = { name: "title", type: "string" };
  // Each list breaks one rule, and the message has to match in full, including the index. In the
  // last case the first parameter and the first option are valid, which shows that both indexes
  // count from zero and point at the culprit.
  const cases: [unknown[], string][] = [
    [[null], "params[0] must be an object."],
    [[{ type: "string" }], "params[0].name must be a non-empty string."],
    [[param, { ...param, name: " title " }], 'contains duplicate param name "title".'],
    [[{ ...param, type: "date" }], "params[0].type is unsupported."],
    [[{ ...param, control: "date" }], "params[0].control is unsupported."],
    [[{ ...param, panel: null }], "params[0].panel is unsupported."],
    [[{ ...param, options: null }], "params[0].options must be an array."],
    [[{ ...param, options: [1] }], "params[0].options[0] must be an object."],
    [
      [param, { name: "b", type: "file", options: [{ value: "a" }, { value: " " }] }],
      "params[1].options[1].value must be a non-empty string.",
    ],
  ];
  for (const [params, message] of cases) {
    assert.throws(() => parse(...params), { message: `kanban.json ${message}` });
  }
  assert.throws(() => parseKanbanManifestText("{"), {
    message: "kanban.json must contain valid JSON.",
  });
  // `params` is missing too, but the version is checked first, so that is the message that
  // appears.
  assert.throws(() => parseKanbanManifestText('{"version":"1"}'), {
    message: "kanban.json version must be 1.",
  });
});

test("stored values are reduced to the declared parameters", () => {
  // A plain object inherits a function called `toString`. Looking up that name in the stored
  // values finds it, and it must give way to the default because it is no text.
  const params: KanbanParam[] = [
    { name: "a", type: "string", defaultValue: "x" },
    { name: "b", type: "string" },
    { name: "toString", type: "string" },
  ];
  const defaults = { a: "x", b: "", toString: "" };
  assert.deepEqual(createDefaultKanbanValues(params), defaults);
  // An empty text counts as stored and wins over the default "x". The number 5 is no text, so `b`
  // falls back to "", and `gone` isn't declared, so it disappears.
  assert.deepEqual(sanitizeKanbanValues(params, { a: "", b: 5, gone: "1" }), {
    ...defaults,
    a: "",
  });
  assert.equal(areKanbanValuesEqual({ a: "1", b: "2" }, { b: "2", a: "1" }), true);
  // Both sides have one key and the same value, so the name alone makes the difference.
  assert.equal(areKanbanValuesEqual({ a: "1" }, { b: "1" }), false);
});

test("the page receives typed values", () => {
  // The raw reference has no name, a negative size and a kind that contradicts its MIME type. The
  // expected one takes its name from the id, raises the size to 0 and becomes an image.
  const image = { id: "f", storage: "local", mimeType: "image/png", kind: "file", size: -1 };
  const seen = { id: "f", name: "f", mimeType: "image/png", size: 0, kind: "image" };
  const file = { ...seen, storage: "local" };
  const cases: [Omit<KanbanParam, "name">, string, unknown][] = [
    [{ type: "number" }, " 12 ", 12],
    [{ type: "number" }, "1e3", 1000],
    [{ type: "number" }, "0x10", 16],
    [{ type: "number" }, " ", null],
    [{ type: "number" }, "Infinity", null],
    [{ type: "boolean" }, "true", true],
    [{ type: "boolean" }, "TRUE", false],
    [{ type: "string", control: "checkboxes" }, '["a",1,"b"]', ["a", "b"]],
    [{ type: "string", multiple: true }, "a", []],
    [{ type: "file" }, JSON.stringify({ ...image, url: "u", path: "/p" }), [file]],
    [
      { type: "file", multiple: true },
      JSON.stringify([image, { ...image, storage: "url" }, { ...image, id: " " }]),
      [file],
    ],
    [{ type: "file" }, "no json", []],
    [{ type: "string", format: "json" }, '{"a":1}', '{"a":1}'],
  ];
  for (const [param, text, value] of cases) {
    const params = [{ name: "p", ...param }];
    // The text is passed as the assertion message, so a failure shows which input caused it.
    assert.deepEqual(createInjectedKanbanParams(params, { p: text }), { p: value }, text);
  }
});
