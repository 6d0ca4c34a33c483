/*
 * Writes values that JSON can't hold and parses the text back, so plain objects can be compared.
 */
import assert from "node:assert/strict";
import { test } from "node:test";
import { createSafeJsonReplacer, formatSafeJson } from "./index.ts";

test("every value has a JSON form, and only a true circle is cut", () => {
  const shared = { n: 10n, at: new Date(0) };
  const root: Record<string, unknown> = {
    a: shared,
    b: [shared, () => {}, parseInt, Symbol("s"), undefined],
    gone: undefined,
  };
  // The circle closes one level down, so the cut falls at `self.root`. `shared` also occurs twice,
  // but never below itself, so both places get it in full.
  root.self = { root };
  const written = { n: "10n", at: "1970-01-01T00:00:00.000Z" };
  assert.deepEqual(JSON.parse(JSON.stringify(root, createSafeJsonReplacer())), {
    a: written,
    b: [written, "[Function anonymous]", "[Function parseInt]", "Symbol(s)", null],
    self: { root: "[Circular]" },
  });
});

test("what can't be read is named, and the rest is written", () => {
  const fail = () => {
    throw new Error("no");
  };
  const value = { at: new Date(0), list: [{ toJSON: fail }], inner: { n: 1n } };
  // The throwing `toJSON` fails the first attempt with a plain Error, so `formatSafeJson` falls
  // back to its copy, where a failure costs one member.
  Object.defineProperty(value.inner, "broken", { get: fail, enumerable: true });
  assert.deepEqual(JSON.parse(formatSafeJson(value)), {
    at: "1970-01-01T00:00:00.000Z",
    list: ["[Unreadable: no]"],
    inner: { n: "1n", broken: "[Unreadable: no]" },
  });
});
