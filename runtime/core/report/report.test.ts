/*
 * Checks how a run's end is read from two sources: the value that the workflow returned and the
 * payloads of its output nodes. A table feeds the same pair to the result, status and error
 * readers, so that they can't drift apart. The other tests cover what becomes visible as output,
 * and how a failure's type and the run's signal share the choice of status.
 */
import assert from "node:assert/strict";
import { test } from "node:test";
import { createWorkflowFailure, WorkflowError } from "../../base/errors/index.ts";
import { createWorkflowAbortController, WorkflowTimeoutError } from "../abort/index.ts";
import {
  createReportedWorkflowResult,
  normalizeWorkflowOutputPayload,
  readWorkflowResultError,
  resolveWorkflowRunStatus,
  type WorkflowExecutorResult,
  type WorkflowOutputReport,
} from "./index.ts";

/**
 * Nothing keeps the controller, so this signal can't be aborted and a status read with it depends
 * on the result and outputs alone.
 */
const RUNNING = new AbortController().signal;

/**
 * The empty `items` comes before the spread, so a payload that brings its own items replaces it.
 */
function createOutputs(payloads: object[]): WorkflowOutputReport[] {
  return payloads.map((payload, index) => ({
    order: index + 1,
    nodeOrder: index + 1,
    nodeName: "output",
    output: normalizeWorkflowOutputPayload({ items: [], ...payload }),
  }));
}

test("what a workflow returned and showed decides code, message and status", () => {
  // With 4 "a" and 7 "" shown, the result is 7 with a made-up text: the message "a" belongs to
  // another code and is not borrowed. The last two rows show that code and message are looked up
  // in opposite order. A returned 9 beats the shown 0, yet the shown message beats "own", which
  // counts only when the outputs have none.
  const cases: [data: unknown, outputs: object[], errCode: number, errMessage: string][] = [
    [{ errCode: 0, errMessage: "" }, [], 0, ""],
    ["text", [], 0, ""],
    [{ errCode: 5 }, [], 5, "Workflow returned errCode 5."],
    [{ errCode: " 7 ", errMessage: "as text" }, [], 7, "as text"],
    [{ errCode: "many" }, [], 0, ""],
    [
      {},
      [
        { errCode: 4, errMessage: "disk full" },
        { errCode: 0, errMessage: "" },
      ],
      4,
      "disk full",
    ],
    [
      {},
      [
        { errCode: 4, errMessage: "a" },
        { errCode: 7, errMessage: "b" },
      ],
      7,
      "b",
    ],
    [
      {},
      [
        { errCode: 4, errMessage: "a" },
        { errCode: 7, errMessage: "" },
      ],
      7,
      "Workflow returned errCode 7.",
    ],
    [{ errCode: 9, errMessage: "own" }, [{ errCode: 0, errMessage: "shown" }], 9, "shown"],
    [{ errCode: 9, errMessage: "own" }, [{}], 9, "own"],
  ];
  for (const [data, payloads, errCode, errMessage] of cases) {
    const result: WorkflowExecutorResult = { ok: true, data };
    const outputs = createOutputs(payloads);
    const reported = createReportedWorkflowResult(result, outputs).data;
    assert.deepEqual([reported.errCode, reported.errMessage], [errCode, errMessage]);
    const status = resolveWorkflowRunStatus(result, RUNNING, outputs);
    assert.equal(status, errCode === 0 ? "success" : "failed");
    const error =
      errCode === 0
        ? undefined
        : {
            type: "workflow_execution",
            message: errMessage,
            metadata: { errCode },
          };
    assert.deepEqual(readWorkflowResultError(result, outputs), error);
  }
});

test("a returned record is shown whole, unless output nodes showed something", () => {
  const data = { errCode: 0, errMessage: "", answer: 42, items: [{ name: "Bread", price: 3 }] };
  const { output } = createReportedWorkflowResult({ ok: true, data }, []).data;
  assert.equal(output?.answer, 42);
  assert.equal(output?.items.length, 1);
  const { title, content, contentType, collapsed } = output!.items[0]!;
  // The returned record has one entry in `items` too, so the length alone proves little. The
  // content shows that the record itself became the item, not its "Bread" entry.
  assert.deepEqual([title, content, contentType, collapsed], ["Output", data, "json", false]);

  // Nor does an output node lose its own data, or the code that goes with it.
  const refused = normalizeWorkflowOutputPayload({ ...data, errCode: 4 });
  assert.deepEqual([refused.errCode, refused.items[0]?.content], [4, { ...data, errCode: 4 }]);

  const outputs = createOutputs([{ items: [{ id: "a", title: "A", content: "shown" }] }]);
  const shown = createReportedWorkflowResult({ ok: true, data }, outputs).data.output;
  assert.deepEqual(
    shown?.items.map((item) => item.content),
    ["shown"],
  );

  // Without outputs the payload list is `[undefined]`, not an empty one; it must still yield no
  // item.
  const nothing = createReportedWorkflowResult({ ok: true, data: undefined }, []).data.output;
  assert.deepEqual(nothing?.items, []);
});

test("a failure gives the code of its type, and the signal tells a time-out from an abort", () => {
  const denied = createWorkflowFailure(
    new WorkflowError({ type: "tool_permission_denied", message: "No" }),
  );
  assert.deepEqual(createReportedWorkflowResult(denied, []).data, {
    errCode: 403,
    errMessage: "No",
    output: null,
  });
  const aborted = createWorkflowFailure(
    new WorkflowError({ type: "execution_aborted", message: "Stopped" }),
  );
  // The reason of an already aborted parent has to reach the derived signal. The same `denied`
  // failure is then "timed_out" instead of "failed", because the signal is asked before the
  // error's type.
  const timedOut = createWorkflowAbortController(AbortSignal.abort(new WorkflowTimeoutError(5)));
  assert.equal(resolveWorkflowRunStatus(denied, RUNNING, []), "failed");
  assert.equal(resolveWorkflowRunStatus(aborted, RUNNING, []), "aborted");
  assert.equal(resolveWorkflowRunStatus(denied, timedOut.signal, []), "timed_out");
});
