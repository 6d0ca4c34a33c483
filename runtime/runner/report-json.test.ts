import assert from "node:assert/strict";
import { test } from "node:test";
import { ReportFinder } from "@orvanta/shared/run-report";
import { createWorkflowExecutionReport, type NodeExecutionReport } from "../core/report/index.ts";
import { formatWorkflowExecutionJson } from "./report-json.ts";

/** Of a run whose one node gave a value, and which has shown another one. */
function createReport(given: unknown, shown: unknown) {
  const now = new Date(0);
  const node: NodeExecutionReport = {
    order: 1,
    executionId: "e",
    name: "output",
    kind: "node",
    status: "success",
    startedAt: now,
    output: given,
  };
  const output = { errCode: 0, errMessage: "", items: [], shown };
  return createWorkflowExecutionReport({
    runId: "r",
    workflowName: "w",
    startedAt: now,
    endedAt: now,
    result: { ok: true, data: output },
    nodes: [node],
    outputs: [{ order: 1, nodeOrder: 1, nodeName: "output", output }],
  });
}

function nest(depth: number): object {
  let nested = {};
  for (let level = 0; level < depth; level += 1) nested = { nested };
  return nested;
}

test("a report that can't be written whole leaves out data, and still tells how the run ended", (t) => {
  const log = t.mock.method(console, "error", () => {});
  // Text of that length would do the same, only slower.
  const deep = nest(100_000);
  const write = (shown: unknown) => {
    const json = formatWorkflowExecutionJson(createReport(deep, shown));
    const { status, nodes, outputs } = JSON.parse(json);
    return [status, nodes.length, "output" in nodes[0], outputs.length];
  };
  assert.deepEqual(write("a word"), ["success", 1, false, 1]);
  assert.deepEqual(write(deep), ["success", 1, false, 0]);
  assert.equal(log.mock.callCount(), 3);
});

test("a report that only the spaces before its lines make too long is whole, and found", () => {
  const report = createReport(Array(10).fill(nest(2500)), "a word");
  const finder = new ReportFinder(() => "r");
  const lines = `${formatWorkflowExecutionJson(report)}\n`.match(/.*\n/g)!;
  assert.equal(lines.map((line) => finder.take(line)).join(""), "");
  assert.equal(JSON.stringify(finder.report), JSON.stringify(report));
});
