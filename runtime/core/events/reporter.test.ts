/*
 * Drives a reporter by calling its hooks and emit methods directly, then compares the events it
 * sent with what its getters return. A helper fills in the finish of a successful node named
 * "output", so a test states just the fields it is about. Together the tests fix which nodes count
 * as output, that a recorded step doesn't follow later changes of its values, and which open
 * question is pending.
 */
import assert from "node:assert/strict";
import { test } from "node:test";
import type { NodeExecutionFinishEvent } from "../control-flow/types.ts";
import { createNodeExecutionReporter, type WorkflowRuntimeEvent } from "./index.ts";

function createFinish(fields: Partial<NodeExecutionFinishEvent>): NodeExecutionFinishEvent {
  const now = new Date();
  return {
    executionId: "1-output",
    nodeName: "output",
    kind: "node",
    status: "success",
    startedAt: now,
    endedAt: now,
    durationMs: 0,
    input: "in",
    output: "out",
    ...fields,
  };
}

test("only visible successful output nodes count as output, and a lost start is made up for", async (t) => {
  const log = t.mock.method(console, "error", () => {});
  const events: WorkflowRuntimeEvent[] = [];
  const reporter = createNodeExecutionReporter({ onRuntimeEvent: (event) => events.push(event) });
  const finishes = [
    createFinish({ executionId: "1", status: "failed" }),
    createFinish({ executionId: "2", outputVisibility: "hidden" }),
    createFinish({ executionId: "3", nodeName: "other" }),
    createFinish({ executionId: "4" }),
  ];
  for (const finish of finishes) {
    // Execution 4 gets no start, so its finish has to add the report. The others took the orders 1
    // to 3, which leaves 4.
    if (finish.executionId !== "4") await reporter.hooks.onNodeStart!(finish);
    await reporter.hooks.onNodeFinish!(finish);
  }
  assert.deepEqual(
    reporter.getReports().map((report) => [report.order, report.status]),
    [
      [1, "failed"],
      [2, "success"],
      [3, "success"],
      [4, "success"],
    ],
  );
  // Execution 1 failed, 2 is hidden and 3 has another name. The first output is therefore the
  // fourth node: order 1, nodeOrder 4.
  assert.deepEqual(
    reporter.getOutputs().map(({ order, nodeOrder }) => [order, nodeOrder]),
    [[1, 4]],
  );
  assert.equal(events.filter((event) => event.type === "node_finished").length, 4);
  assert.match(
    String(log.mock.calls[0]?.arguments[0]),
    /execution "4" .* without a prior onNodeStart/,
  );
});

test("a step is told and remembered as it was, whatever the program changes later", async () => {
  const events: WorkflowRuntimeEvent[] = [];
  const reporter = createNodeExecutionReporter({ onRuntimeEvent: (event) => events.push(event) });
  const totals = { count: 0, picture: Buffer.alloc(2000) };
  let deep: object = {};
  for (let depth = 0; depth < 100_000; depth += 1) deep = { deep };
  for (const output of [totals, totals, deep]) {
    // The same object changes before each step, so records that shared it would all end up with
    // count 3.
    totals.count += 1;
    const finish = createFinish({ executionId: `${totals.count}`, input: totals, output });
    await reporter.hooks.onNodeStart!(finish);
    await reporter.hooks.onNodeFinish!(finish);
  }
  const shown = reporter.getOutputs().map(({ output }) => output.items[0]?.content);
  // The copy holds a short text in place of the 2000 bytes.
  const seen = [1, 2, 3].map((count) => ({ count, picture: "[Buffer, 2000 bytes]" }));
  assert.deepEqual(shown, [seen[0], seen[1], deep]);
  const finishes = events.filter((event) => event.type === "node_finished");
  for (const steps of [reporter.getReports(), finishes]) {
    assert.deepEqual(
      steps.map(({ input }) => input),
      seen,
    );
  }
});

test("the newest question without an answer is pending, and readers can't change the records", async () => {
  const reporter = createNodeExecutionReporter();
  const question = {
    nodeName: "ask",
    title: "Ask",
    params: [{ name: "a" }],
    createdAt: new Date(0),
  };
  await reporter.emitUserInputRequested({ ...question, requestId: "1" });
  await reporter.emitUserInputRequested({ ...question, requestId: "2" });
  // This changes the reader's copy; the stored question must keep the name "a".
  reporter.getPendingUserInput()!.params[0]!.name = "changed";
  assert.deepEqual(reporter.getPendingUserInput(), { ...question, requestId: "2" });

  const submittedAt = "2026-01-02T03:04:05.000Z";
  const answer = { nodeName: "ask", values: {}, submittedAt };
  await reporter.emitUserInputResolved({ ...answer, requestId: "2" });
  // With question 2 answered, question 1 is the newest one still open.
  assert.equal(reporter.getPendingUserInput()?.requestId, "1");
  await reporter.emitUserInputResolved({ ...answer, requestId: "1" });
  assert.equal(reporter.getPendingUserInput(), undefined);
  // The answer gave its time as a text, and the record must return it as a Date.
  assert.deepEqual(reporter.getResolvedUserInputs()[0]?.submittedAt, new Date(submittedAt));
});
