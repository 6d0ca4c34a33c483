/*
 * Writes values that plain `JSON.stringify` would reject, lose or spell out at length, then parses
 * the text and compares it. Both routes are covered: the replacer alone, and the copy that
 * `formatSafeJson` makes once stringifying has thrown, which a failing member brings about.
 */
import assert from "node:assert/strict";
import { test } from "node:test";
import { createSafeJsonReplacer, formatBriefJson, formatSafeJson } from "./index.ts";

const fail = () => {
  throw new Error("no");
};

test("every value has a JSON form, and only a true circle is cut", () => {
  // Used in several places but never within itself, so it must be written whole each time.
  const shared = { n: 10n, at: new Date(0) };
  const root: Record<string, unknown> = {
    a: shared,
    b: [shared, () => {}, parseInt, Symbol("s"), undefined],
    gone: undefined,
  };
  root.self = { root };
  root.set = new Set([1, root]);
  root.groups = new Map([["a", new Set("b")]]);
  // One key is a number, so the map becomes a list of pairs; `groups`, with text keys only,
  // becomes a record.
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

test("where each object leads to all others, the text stays short, and all else is written whole", () => {
  const price = { euros: 1 };
  // One price is repeated 2000 times, above the limit of 1000, but it leads to no circle and so is
  // never counted.
  const orders = Array.from({ length: 2000 }, () => ({ price }));
  const book: object[] = [];
  // Each page holds all earlier ones, so writing every path would about double the text with each
  // page.
  for (let number = 0; number < 50; number += 1) book.push({ number, pages: book.slice(), book });
  const leaf: Record<string, unknown> = {};
  leaf.leaf = leaf;
  // The failing getter forces the copying route, where the limit must hold too. It has to be
  // enumerable, or it would be skipped.
  const broken = Object.defineProperty({}, "broken", { get: fail, enumerable: true });
  const cases: [value: object, isCut: boolean][] = [
    [{ leaf, orders }, false],
    [{ book, orders }, true],
    [{ book, orders, broken }, true],
  ];
  for (const [value, isCut] of cases) {
    const json = formatSafeJson(value);
    assert.equal(json.includes("[Repeated]"), isCut);
    assert.ok(json.length < 1_000_000, `${json.length} letters`);
    assert.deepEqual(JSON.parse(json).orders, orders);
  }
});

test("what can't be read is named, and the rest is written", () => {
  // Neither object can be read at all, so a text replaces each whole; `inner` loses only its one
  // failing field.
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
  // 1001 is one byte above the limit. The plain `Uint8Array` has no `toJSON`, so the replacer
  // alone shortens it.
  const bytes = { small, file: Buffer.alloc(1001), view: new Uint8Array(1001) };
  const counted = "[Buffer, 1001 bytes]";
  const brief = { small: small.toJSON(), file: counted, view: counted };
  assert.deepEqual(JSON.parse(formatBriefJson(bytes)), brief);
  const broken = Object.defineProperty({ bytes }, "broken", { get: fail, enumerable: true });
  assert.deepEqual(JSON.parse(formatBriefJson(broken)).bytes, brief);
  // Coming after the brief calls, this also fails if they leave their changed
  // `Buffer.prototype.toJSON` in place.
  assert.deepEqual(JSON.parse(formatSafeJson(bytes.file)), bytes.file.toJSON());
});
