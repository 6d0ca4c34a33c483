/*
 * Checks that reports survive being packed into an envelope and unpacked again, and that damaged
 * envelopes are refused. Nearly all tests go through one helper, which packs a report, validates
 * the envelope and compares the unpacked report with the original, so a test adds just what is
 * special to it. Fixed cases cover the limits and odd members, and a seeded generator adds 500
 * mixed reports. The refusals start from a sound envelope and break one thing in it.
 */
import assert from "node:assert/strict";
import { describe, test } from "node:test";
import {
  compactWorkflowExecutionReport,
  hydrateCompactWorkflowExecutionReport,
  isCompactWorkflowExecutionReport,
} from "./index.ts";

/**
 * 1,360 characters, so that keeping it once saves more than the references to it cost.
 */
const LONG = "a long text that is worth sharing ".repeat(40);

/**
 * Fills the three places where outputs are looked for: `result.data.output`, each node and each
 * visible output.
 */
function reportOf(result: unknown, nodes: unknown[], outputs: unknown[]) {
  return {
    status: "success",
    result: { ok: true, data: { errCode: 0, output: result } },
    nodes: nodes.map((output, order) => ({ order, output, name: "node" })),
    outputs: outputs.map((output) => ({ output })),
  };
}

/** Compacts, checks the envelope and that the report comes back as it was, to the letter. */
function compact(report: unknown) {
  // The comparison is one of JSON texts, because a deep comparison would accept members in another
  // order.
  const envelope = compactWorkflowExecutionReport(report);
  assert.ok(isCompactWorkflowExecutionReport(envelope));
  assert.equal(
    JSON.stringify(hydrateCompactWorkflowExecutionReport(envelope)),
    JSON.stringify(report),
  );
  return envelope;
}

// `shown` stands in three places and becomes payload 0. Its `json` is the shared value; the only
// item of payload 1 equals the `result` inside that `json`, so it points to a part of value 0
// instead of adding a second value.
test("an output is kept once, and so is a structured value inside several outputs", () => {
  const json = { a: 1, result: { b: LONG } };
  const shown = { json, text: "x" };
  const envelope = compact(reportOf(shown, [shown, { items: [{ b: LONG }] }], [shown]));
  assert.deepEqual(envelope.payloads, [{ json: null, text: "x" }, { items: [null] }]);
  assert.deepEqual(envelope.values, [json]);
  assert.deepEqual(envelope.payloadReferences, [
    { payloadIndex: 0, targetPath: ["json"], valueIndex: 0, valuePath: [] },
    { payloadIndex: 1, targetPath: ["items", 0], valueIndex: 0, valuePath: ["result"] },
  ]);
  // In the order of the result, the two nodes and the visible output.
  assert.deepEqual(
    envelope.references.map((reference) => reference.payloadIndex),
    [0, 0, 1, 0],
  );
  assert.deepEqual(
    envelope.report,
    JSON.parse(JSON.stringify(reportOf(null, [null, null], [null]))),
  );
});

describe("a report comes back to the letter", () => {
  // Parsing makes "__proto__" a member of the object itself; in an object literal it would set the
  // prototype.
  const own = (text: string) => JSON.parse(text);
  // Each report comes with the mode it must end in. The result counts as an output too, so 9,999
  // nodes reach the limit of 10,000 and one more goes over it. The long texts of one length have
  // 27,201 characters, enough to be told apart by their hashes. With null outputs only, the
  // references would cost more than they save.
  const cases: Record<string, [report: unknown, mode: "raw" | "compact"]> = {
    "with outputs that differ only in the order of members": [
      reportOf(
        { a: LONG, b: LONG },
        [
          { b: LONG, a: LONG },
          { a: LONG, b: LONG },
        ],
        [],
      ),
      "compact",
    ],
    'with members called "__proto__"': [
      reportOf(
        own(`{"__proto__":{"json":1},"x":"${LONG}"}`),
        [],
        [
          { json: own(`{"__proto__":"${LONG}"}`) },
          { json: own(`{"__proto__":"${LONG}"}`), __proto: 1 },
          own(`{"__proto__":{"__proto__":"${LONG}"},"x":"${LONG}"}`),
        ],
      ),
      "compact",
    ],
    "with numbers and texts that look alike": [
      reportOf({ json: 1, x: ["1", 1, -0, 0, true, "true"] }, [LONG, LONG, { json: "1" }], [LONG]),
      "compact",
    ],
    "with long texts of one length": [
      reportOf(LONG.repeat(20) + 1, [LONG.repeat(20) + 2, LONG.repeat(20) + 1], []),
      "compact",
    ],
    "with outputs of null only": [reportOf(null, [null], [null]), "raw"],
    "without an output": [
      { status: "failed", nodes: [{ order: 0 }], result: { ok: false } },
      "raw",
    ],
    "that is a list": [[{ output: LONG }], "raw"],
    "that is null": [null, "raw"],
    "with 10,000 outputs": [reportOf(1, Array(9_999).fill("x".repeat(99)), []), "compact"],
    "with 10,001 outputs": [reportOf(1, Array(10_000).fill("x".repeat(99)), []), "raw"],
  };
  for (const [name, [report, mode]] of Object.entries(cases)) {
    test(name, () => assert.equal(compact(report).mode, mode));
  }

  test("whatever its outputs share", () => {
    // Small values from few letters give many equal ones, also inside one another.
    let seed = 1;
    // Gives the same sequence in each run, so a failure can be repeated. The products stay far
    // below 2^53 and are exact.
    const random = (below: number) => (seed = (seed * 48271) % 2147483647) % below;
    const value = (depth: number): unknown => {
      if (depth === 0 || random(4) === 0) return [null, 0, "0", "x", LONG][random(5)];
      if (random(3) === 0) return Array.from({ length: random(3) }, () => value(depth - 1));
      // Drops none to three keys from the front, so "a" is always there and no object is empty.
      const keys = ["json", "result", "items", "a"].slice(random(4));
      return Object.fromEntries(keys.map((key) => [key, value(depth - 1)]));
    };
    const modes = Array.from({ length: 500 }, () => {
      // The first output is also the result and the last three are also visible, so whole outputs
      // repeat as well as parts of them.
      const outputs = Array.from({ length: 5 }, () => value(4));
      return compact(reportOf(outputs[0], outputs, outputs.slice(2))).mode;
    });
    // Were one mode missing, the samples would no longer test it.
    assert.ok(modes.includes("compact") && modes.includes("raw"));
  });
});

test("a report that JSON can't hold is refused", () => {
  const cyclic: Record<string, unknown> = {};
  cyclic.self = cyclic;
  // Undefined makes `JSON.stringify` return undefined, while the cycle and the bigint make it
  // throw; all must end in the same error.
  for (const report of [undefined, cyclic, { nodes: [{ output: 1n }] }]) {
    assert.throws(() => compactWorkflowExecutionReport(report), {
      name: "TypeError",
      message: "Workflow execution reports must be JSON-serializable.",
    });
  }
});

describe("an envelope is invalid", () => {
  const valid = () =>
    compact(reportOf({ json: { a: LONG } }, [{ json: { a: LONG }, b: 1 }], [])) as any;
  const raw = () => compact(null) as any;
  const cases: Record<string, () => unknown> = {
    "of another format": () => ({ ...valid(), reportFormat: "v2" }),
    "without a report": () => {
      // The report of `raw()` is itself null, so it is the missing member that counts, not an
      // empty value.
      const { report: _report, ...rest } = raw();
      return rest;
    },
    "raw with a checksum": () => ({ ...raw(), referenceChecksum: "0" }),
    "raw with a payload": () => ({ ...raw(), payloads: [1] }),
    "with another checksum": () => ({ ...valid(), referenceChecksum: "0".repeat(64) }),
    "when a place has no reference": () => {
      // The checksum covers just the lists of references and still matches here; the count finds
      // three empty places for two references.
      const envelope = valid();
      envelope.report.outputs.push({ output: null });
      return envelope;
    },
    "when the place of a reference is filled": () => {
      const envelope = valid();
      envelope.report.nodes[0].output = 1;
      return envelope;
    },
    "when a shared value is missing": () => ({ ...valid(), values: [null] }),
    "when the place of a shared value is filled": () => {
      const envelope = valid();
      envelope.payloads[0].json = 1;
      return envelope;
    },
  };
  for (const [name, create] of Object.entries(cases)) {
    test(name, () => assert.equal(isCompactWorkflowExecutionReport(create()), false));
  }
});
