/*
 * Sends values through `encode` and `decode` of one codec and compares what comes out.
 */
import assert from "node:assert/strict";
import { test } from "node:test";
import { createPlainDataCodec } from "./plain-data.ts";

const codec = createPlainDataCodec();
/**
 * `decode` gives undefined for every text but the last, so the value is the last result.
 */
const send = (value: unknown) => codec.encode(value).map(codec.decode).at(-1);

test("plain data arrives as it was sent", () => {
  // `JSON.parse` makes "__proto__" a field of the object's own. The NaN sent beside it forces the
  // whole value through `unmark`, which must keep that field.
  const ownProto = JSON.parse('{"__proto__":{"a":1},"n":null}') as object;
  for (const value of [
    [1, undefined, "three"],
    [],
    undefined,
    { deep: [{ nan: Number.NaN, low: -Infinity }], text: "a\u2028b" },
    { $plain: "absent", data: { $plain: [undefined] } },
    [ownProto, Number.NaN],
    // Long enough for several texts, wherever they begin.
    ["🫖".repeat(100_000), Number.NaN],
    ["a", "🫖".repeat(100_000)],
  ]) {
    assert.deepEqual(send(value), value);
  }
  assert.deepEqual(send({ a: undefined, b: 1 }), { b: 1 });
});

test("bytes arrive as a buffer, also from the middle of a larger one", () => {
  const bytes = new Uint8Array([9, 0, 255, 128, 9]).subarray(1, 4);
  const [file] = send([{ bytes }]) as [{ bytes: Buffer }];
  assert.deepEqual([...file.bytes], [0, 255, 128]);
});
