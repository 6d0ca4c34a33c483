/*
 * Checks that closing a run which waits for an answer gives a complete aborted record, from sound
 * stored data as well as from damaged data. Both tests go through `cancel`, which lays changes
 * over the shared `RUN` and ends it exactly five seconds after its start.
 */
import assert from "node:assert/strict";
import { test } from "node:test";
import { createCancelledWaitingRunRecord } from "./index.ts";

const ANSWER = { requestId: "r", nodeName: "n", submittedAt: "t", values: {} };
const ENDED_AT = new Date("2026-01-01T00:00:05Z");
/**
 * The second answer has a number as `submittedAt`, so it must be filtered out.
 */
const RUN = {
  runId: "run",
  status: "waiting_for_input",
  createdAt: "2026-01-01T00:00:00Z",
  durationMs: 7,
  stderr: "earlier",
  pendingUserInput: { requestId: "r2" },
  resolvedUserInputs: [ANSWER, { ...ANSWER, submittedAt: 1 }] as unknown,
  report: {
    nodes: ["n"],
    pendingUserInput: { requestId: "r2" },
    result: { ok: true, data: { errCode: 202, errMessage: "", output: "so far" } },
  } as unknown,
};

/**
 * Passing `undefined` lets the default reason, "user_cancelled", apply.
 */
const cancel = (changes: Partial<typeof RUN>) =>
  createCancelledWaitingRunRecord({ ...RUN, ...changes }, undefined, ENDED_AT);

test("a waiting run is closed as aborted and keeps what it had done", () => {
  const original = structuredClone(RUN);
  assert.deepEqual(cancel({}), {
    runId: "run",
    status: "aborted",
    createdAt: "2026-01-01T00:00:00Z",
    durationMs: 5000,
    stderr: "user_cancelled",
    exitCode: 130,
    resolvedUserInputs: [ANSWER],
    report: {
      status: "aborted",
      endedAt: "2026-01-01T00:00:05.000Z",
      durationMs: 5000,
      nodes: ["n"],
      resolvedUserInputs: [ANSWER],
      result: { ok: true, data: { errCode: 499, errMessage: "user_cancelled", output: "so far" } },
    },
  });
  // The stored run must stay as it was, nested report included.
  assert.deepEqual(RUN, original);
});

test("damaged records still close", () => {
  const data = { errCode: 499, errMessage: "user_cancelled", output: null };
  const reports: [unknown, object][] = [
    [null, { ok: true, data }],
    [{ result: { ok: false } }, { ok: false, data }],
  ];
  for (const [report, result] of reports) {
    // "?" is no date, so the stored duration of -1 is used instead and raised to 0.
    const run = cancel({ report, createdAt: "?", durationMs: -1, resolvedUserInputs: [] });
    assert.deepEqual(run.report, {
      status: "aborted",
      endedAt: "2026-01-01T00:00:05.000Z",
      durationMs: 0,
      result,
    });
    // The key itself must be absent, not merely undefined.
    assert.equal("resolvedUserInputs" in run, false);
  }
  // 1 is no readable answer, so the report's list is taken, without a check of its entries.
  const reported = cancel({ resolvedUserInputs: [1], report: { resolvedUserInputs: ["as is"] } });
  assert.deepEqual(reported.resolvedUserInputs, ["as is"]);
});
