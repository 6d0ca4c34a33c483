import assert from "node:assert/strict";
import { test } from "node:test";
import { createWorkflowExecutionReport, type NodeExecutionReport } from "../core/report/index.ts";
import { formatWorkflowExecutionJson } from "./report-json.ts";

test("a report that can't be written whole leaves out data, and still tells how the run ended", (t) => {
  const log = t.mock.method(console, "error", () => {});
  // Text of that length would do the same, only slower.
  let deep: object = {};
  for (let depth = 0; depth < 100_000; depth += 1) deep = { deep };
  const now = new Date(0);
  const node: NodeExecutionReport = {
    order: 1,
    executionId: "e",
    name: "output",
    kind: "node",
    status: "success",
    startedAt: now,
    output: deep,
  };
  const write = (shown: unknown) => {
    const output = { errCode: 0, errMessage: "", items: [], shown };
    const report = createWorkflowExecutionReport({
      runId: "r",
      workflowName: "w",
      startedAt: now,
      endedAt: now,
      result: { ok: true, data: output },
      nodes: [node],
      outputs: [{ order: 1, nodeOrder: 1, nodeName: "output", output }],
    });
    const { status, nodes, outputs } = JSON.parse(formatWorkflowExecutionJson(report));
    return [status, nodes.length, "output" in nodes[0], outputs.length];
  };
  assert.deepEqual(write("a word"), ["success", 1, false, 1]);
  assert.deepEqual(write(deep), ["success", 1, false, 0]);
  assert.equal(log.mock.callCount(), 3);
});
