/*
 * Feeds hand-made runtime events to the functions that build the record of a live run, and checks
 * the record that comes out. Small builders make the events, which share one run id and workflow
 * name, and replay applies them one at a time, each to the result of the one before. Some cases
 * apply a whole list in a single call instead. The tests go from matching an event to its run,
 * through the ways a run ends, to the order of outputs, very long runs and runs that wait for an
 * answer.
 */
import assert from "node:assert/strict";
import { describe, test } from "node:test";
import { initI18n } from "@orvanta/shared/i18n";
import { createResumingWaitingRunRecord } from "@orvanta/shared/live-runs";
import {
  applyRuntimeEventsToRunRecord,
  applyRuntimeEventToRunRecord,
  createCancelledLocalRunRecord,
  createFailedLocalRunRecord,
  createFallbackLocalRunReport,
  createLiveLocalRunRecord,
  createPendingRunId,
  readWorkflowRunRequestId,
  type LocalRunRecord,
  type RuntimeEvent,
} from "./index.ts";

// Expected texts such as "Run cancelled" are English, so the language is set before a record is
// made.
initI18n({ preference: "en" });

const START = "2026-01-01T00:00:00.000Z";
/**
 * Five seconds after START, which is where the durations of 5000 come from.
 */
const END = "2026-01-01T00:00:05.000Z";
const context = { workflowId: "w" };

/**
 * The fields are spread last, so a test can replace the shared ones; the cast lets it leave out
 * what does not matter to it.
 */
const event = (type: RuntimeEvent["type"], fields: object = {}) =>
  ({ type, runId: "r", workflowName: "W", ...fields }) as RuntimeEvent;
const started = (executionId: string) =>
  event("node_started", { executionId, nodeName: "step", kind: "node", startedAt: START });
const finished = (executionId: string, fields: object = {}) =>
  event("node_finished", {
    executionId,
    nodeName: "output",
    kind: "node",
    status: "success",
    startedAt: START,
    endedAt: END,
    durationMs: 5000,
    ...fields,
  });
const chunk = (executionId: string, text: unknown, chunkOrder = 1) =>
  event("node_chunk", { executionId, nodeName: "output", chunk: text, chunkOrder });
const ended = (type: RuntimeEvent["type"], fields: object = {}) =>
  event(type, { endedAt: END, durationMs: 5000, ...fields });

/**
 * The copy is compared at the end to show that the given record was not changed in place. The
 * result is taken to be a record, so an event that yields null has to be applied directly.
 */
function replay(events: RuntimeEvent[], record: LocalRunRecord | null = null): LocalRunRecord {
  const copy = structuredClone(record);
  const result = events.reduce<LocalRunRecord | null>(
    (current, next) => applyRuntimeEventToRunRecord(current, next, context),
    record,
  );
  assert.deepEqual(record, copy);
  return result!;
}

/**
 * Several tests share this record; its id is a placeholder, and the client request id is what ties
 * it to a request.
 */
const pending = createLiveLocalRunRecord({
  runId: createPendingRunId("run-1"),
  workflowName: "W",
  startedAt: START,
  clientRequestId: "run-1",
});

describe("whose event it is", () => {
  test("the first event gives a pending run its id", () => {
    const apply = (record: LocalRunRecord, requestId?: string) =>
      applyRuntimeEventToRunRecord(record, started("1"), { ...context, requestId });
    // The event is taken in with the matching request or with none told; one case reads the new id
    // from the record, the other from its report.
    assert.deepEqual([apply(pending, "run-1").runId, apply(pending).report.runId], ["r", "r"]);
    // An event of another request gives back the very same object, not an equal copy.
    assert.equal(apply(pending, "run-2"), pending);
    const other = { ...pending, runId: "other" };
    // A run that has a real id already is not renamed, even though the request matches.
    assert.equal(apply(other, "run-1"), other);
  });

  test("a run that nobody knows yet begins with its event", () => {
    // The event tells no target, so "dev" and "local" are the defaults.
    const record = replay([event("workflow_started", { startedAt: START, entrypointId: "main" })]);
    assert.deepEqual(
      [record.createdAt, record.entrypointId, record.target, record.resolvedTarget],
      [START, "main", "dev", "local"],
    );
    // With neither a run id nor a workflow name no record can be begun.
    const nameless = { type: "node_started" } as RuntimeEvent;
    assert.equal(applyRuntimeEventToRunRecord(null, nameless, context), null);
  });
});

describe("the end of a run", () => {
  const timer = { timerId: "t", title: "Tea", status: "running", startedAt: START };
  const running = [started("1"), event("timer_started", { timer })];

  test("what still runs is closed with it", () => {
    const error = { type: "provider_call", message: "outer", cause: { message: "no model" } };
    const record = replay([...running, ended("workflow_failed", { error })]);
    const [node] = record.report.nodes;
    const [tea] = record.report.timers!;
    assert.deepEqual([record.status, record.exitCode, record.durationMs], ["failed", 1, 5000]);
    assert.deepEqual([node!.status, node!.endedAt, node!.durationMs], ["failed", END, 5000]);
    assert.deepEqual(
      [tea!.status, tea!.message],
      ["cleared", "Workflow finished before this timer was ended."],
    );
    // The message of the cause is shown, not the "outer" one that wraps it.
    assert.equal(record.report.runner?.stderr, "no model");
  });

  test("the first end stays; late output, nodes and answers still count", () => {
    const request = { requestId: "q", nodeName: "ask", title: "?", params: [], createdAt: START };
    const aborted = replay([...running, ended("workflow_aborted", { reason: "stop" })]);
    // These all arrive after the abort. The success even carries an earlier end time, yet the
    // status, exit code and end of the abort must stay.
    const late = replay(
      [
        ended("workflow_succeeded", { endedAt: START }),
        started("2"),
        started("1"),
        finished("3", { output: "late" }),
        event("token_usage_updated", { usage: { totalTokens: 7 } }),
        event("user_input_requested", request),
        event("user_input_resolved", { requestId: "q", nodeName: "ask", values: {} }),
        // A loop asks it once more, and gets the same answer.
        event("user_input_resolved", { requestId: "q", nodeName: "ask", values: {} }),
      ],
      aborted,
    );
    const { status, nodes, outputs, tokenUsage, endedAt, resolvedUserInputs } = late.report;
    assert.deepEqual([late.status, late.exitCode, status, endedAt], ["aborted", 1, "aborted", END]);
    // Execution 2 only started after the end, so it is not listed, and 1 is not opened again; 3
    // brings a result and is added.
    assert.deepEqual(
      nodes.map((node) => [node.executionId, node.status]),
      [
        ["1", "failed"],
        ["3", "success"],
      ],
    );
    assert.equal(outputs[0]!.output.items[0]!.content, "late");
    assert.deepEqual([tokenUsage?.display, tokenUsage?.run.totalTokens], [true, 7]);
    assert.deepEqual([late.pendingUserInput, resolvedUserInputs?.length], [undefined, 1]);
  });

  test("a success with an error code is a failure", () => {
    const done = replay([ended("workflow_succeeded")]);
    // The result is ok by its flag but carries error code 2. Applying one more event, here a node
    // that starts, is enough for the record to turn out failed.
    const data = { errCode: 2, errMessage: "", output: null };
    const record = { ...done, report: { ...done.report, result: { ok: true as const, data } } };
    assert.equal(replay([started("9")], record).status, "failed");
  });

  test("a user who cancels, and a request that fails, end it without an event", () => {
    // An output item that is still running when the user cancels; below, its content must be
    // closed as failed too.
    const items = [{ id: "a", title: "Running npm", content: { status: "running" } }];
    const live = replay([...running, chunk("2", { type: "output_item_start", item: items[0] })]);
    // A blank message counts as none, so the default text ends up in stderr.
    const cancelled = createCancelledLocalRunRecord(live, { endedAt: END, message: " " });
    assert.deepEqual(
      [cancelled.status, cancelled.exitCode, cancelled.stderr, cancelled.durationMs > 0],
      ["aborted", 499, "Run cancelled", false],
    );
    assert.deepEqual(cancelled.report.outputs[0]!.output.items[0]!.content, { status: "failed" });
    // A success that arrives after the cancelling does not replace exit code 499.
    assert.equal(replay([ended("workflow_succeeded")], cancelled).exitCode, 499);
    const failure = { status: "failed", errMessage: "no host", endedAt: END } as const;
    const failed = createFailedLocalRunRecord(pending, failure);
    assert.deepEqual([failed.durationMs, failed.exitCode, failed.stderr], [5000, 1, "no host"]);
  });

  test("a process without a report leaves its exit code", () => {
    // The defaults are awkward on purpose: stderr is blank, so the message has to name the exit
    // code, and the end lies before the start, so the duration must be 0 and not negative.
    const report = (fields: object) =>
      createFallbackLocalRunReport({
        workflowName: "W",
        exitCode: 2,
        stdout: "",
        stderr: " ",
        startedAt: END,
        endedAt: START,
        ...fields,
      });
    const { status, result, durationMs } = report({});
    // The result is ok although the status is failed; the reason stands in its errMessage.
    assert.deepEqual(
      [status, result.ok && result.data.errMessage, durationMs],
      ["failed", "Local workflow exited with 2.", 0],
    );
    // Cancelling outweighs an exit code of 0.
    assert.equal(report({ exitCode: 0, cancelled: true }).status, "aborted");
  });
});

describe("outputs", () => {
  test("two streams at once end in the order in which they finish", () => {
    const stream = { kind: "stream-node" };
    // Two executions stream at once, and b finishes while a still has a chunk to come.
    const events = [
      started("a"),
      started("b"),
      chunk("a", "A1"),
      chunk("b", "B1"),
      chunk("a", "A2", 2),
      finished("b", { ...stream, output: "B" }),
      chunk("a", "A3", 3),
    ];
    const contents = (record: LocalRunRecord) =>
      record.report.outputs.map(({ output }) => output.items[0]!.content);
    // An open stream keeps its place: the chunks of a are joined in front of B, although b
    // finished first.
    assert.deepEqual(contents(replay(events)), ["A1A2A3", "B"]);
    // Here b finishes a second time, and "B!" replaces its earlier "B".
    const together = [...events, finished("a", { output: "A" }), finished("b", { output: "B!" })];
    const atOnce = applyRuntimeEventsToRunRecord(null, together, context)!;
    assert.deepEqual(contents(atOnce), ["A", "B!"]);
    // Once the stream of a finishes as well it moves behind b, which finished before it.
    const done = replay([...events, finished("a", { ...stream, output: "A" })]);
    assert.deepEqual(contents(done), ["B", "A"]);
    // The first number is the place among the outputs, the second that of the node: b started
    // second but finished first, which gives 1 and 2.
    assert.deepEqual(
      done.report.outputs.map(({ order, nodeOrder }) => [order, nodeOrder]),
      [
        [1, 2],
        [2, 1],
      ],
    );
  });

  test("an output that is told twice is listed once; a hidden one is not", () => {
    // Both events have the same execution id, so the second adds no further entry.
    const twice = [finished("a", { output: "A" }), finished("a", { output: "A" })];
    assert.equal(replay(twice).report.outputs.length, 1);
    const hidden = { output: "child", outputVisibility: "hidden" };
    assert.equal(replay([finished("a", hidden)]).report.outputs.length, 0);
  });

  test("older versions of a record go on from where they were", () => {
    const first = replay([started("a")]);
    // Both go on from the same earlier record, so the b added for the left one must not show up in
    // the right one.
    const [left, right] = [replay([started("b")], first), replay([started("c")], first)];
    const ids = (record: LocalRunRecord) => record.report.nodes.map((node) => node.executionId);
    assert.deepEqual(
      [ids(left), ids(right)],
      [
        ["a", "b"],
        ["a", "c"],
      ],
    );
    // b starts again after c but is listed already, so it keeps its place and is not doubled.
    assert.deepEqual(ids(replay([started("c"), started("b")], left)), ["a", "b", "c"]);
  });
});

test("of an endless loop the latest steps are kept, and what still runs", () => {
  // With the execution "first", which never finishes, this makes 70,001 nodes, more than a record
  // keeps.
  const steps = Array.from({ length: 70_000 }, (_, number) =>
    finished(`${number}`, { output: "" }),
  );
  const { report } = applyRuntimeEventsToRunRecord(null, [started("first"), ...steps], context)!;
  const { nodes, outputs } = report;
  assert.ok(nodes.length < 61_000 && outputs.length < 61_000);
  // "first" still runs, so it survives at the front. The last node keeps number 70,001, so
  // dropping older ones does not renumber the rest.
  assert.deepEqual([nodes[0]!.executionId, nodes.at(-1)!.order], ["first", 70_001]);
  // "first" gave no output, so the outputs count one less than the nodes.
  assert.equal(outputs.at(-1)!.order, 70_000);
});

test("a run waits until its user has answered, and goes on under the request of the answer", () => {
  const request = { requestId: "q", nodeName: "ask", title: "?", params: [], createdAt: START };
  const asked = [started("1"), event("user_input_requested", request)];
  // A node that fails while the question is open does not end the waiting.
  const waiting = replay([...asked, finished("loop", { status: "failed", nodeName: "run-while" })]);
  assert.deepEqual([waiting.status, waiting.pendingUserInput], ["waiting_for_input", request]);
  const answer = { requestId: "q", nodeName: "ask", values: {}, submittedAt: END };
  assert.equal(replay([event("user_input_resolved", answer)], waiting).status, "running");
  // Resuming clears the question without an event and puts the run under the new request id.
  const resumed = createResumingWaitingRunRecord({ ...waiting, localReportStored: true }, "run-2");
  assert.deepEqual([resumed.status, resumed.pendingUserInput], ["running", undefined]);
  // The resumed run tells its new request, the pending one its client request id, and no record
  // gives undefined.
  const requests = [resumed, pending, null].map(readWorkflowRunRequestId);
  assert.deepEqual(requests, ["run-2", "run-1", undefined]);
});
