import assert from "node:assert/strict";
import { test } from "node:test";
import { createSafeJsonReplacer, formatBriefJson, formatSafeJson } from "./index.ts";

const fail = () => {
  throw new Error("no");
};

test("every value has a JSON form, and only a true circle is cut", () => {
  const shared = { n: 10n, at: new Date(0) };
  const root: Record<string, unknown> = {
    a: shared,
    b: [shared, () => {}, parseInt, Symbol("s"), undefined],
    gone: undefined,
  };
  root.self = { root };
  root.set = new Set([1, root]);
  root.groups = new Map([["a", new Set("b")]]);
  root.pairs = new Map<unknown, unknown>([
    [1, "b"],
    ["c", shared],
  ]);
  root.reason = Object.assign(new Error("no luck"), { code: 7 });
  const written = { n: "10n", at: "1970-01-01T00:00:00.000Z" };
  assert.deepEqual(JSON.parse(JSON.stringify(root, createSafeJsonReplacer())), {
    a: written,
    b: [written, "[Function anonymous]", "[Function parseInt]", "Symbol(s)", null],
    self: { root: "[Circular]" },
    set: [1, "[Circular]"],
    groups: { a: ["b"] },
    pairs: [
      [1, "b"],
      ["c", written],
    ],
    reason: { message: "no luck", code: 7 },
  });
});

test("what can't be read is named, and the rest is written", () => {
  const list = [{ toJSON: fail }, new Proxy({}, { ownKeys: fail })];
  const value = { at: new Date(0), list, set: new Set([2n]), inner: new Error("x") };
  Object.defineProperty(value.inner, "broken", { get: fail, enumerable: true });
  assert.deepEqual(JSON.parse(formatSafeJson(value)), {
    at: "1970-01-01T00:00:00.000Z",
    list: ["[Unreadable: no]", "[Unreadable: no]"],
    set: ["2n"],
    inner: { message: "x", broken: "[Unreadable: no]" },
  });
});

test("those who watch a run are told how many bytes there are, not each of them", () => {
  const small = Buffer.from("ab");
  const bytes = { small, file: Buffer.alloc(1001), view: new Uint8Array(1001) };
  const counted = "[Buffer, 1001 bytes]";
  const brief = { small: small.toJSON(), file: counted, view: counted };
  assert.deepEqual(JSON.parse(formatBriefJson(bytes)), brief);
  const broken = Object.defineProperty({ bytes }, "broken", { get: fail, enumerable: true });
  assert.deepEqual(JSON.parse(formatBriefJson(broken)).bytes, brief);
  assert.deepEqual(JSON.parse(formatSafeJson(bytes.file)), bytes.file.toJSON());
});
