/*
 * Drives whole runs through the runtime and checks their events, their reports and what observers
 * saw. Most tests go through one helper that starts a runtime, runs a body with the runtime's
 * signal, hooks and timers, and finishes it. The bodies then misbehave in one way each: they
 * outlive the run, start too many nodes or wait too long. Short real delays are used, so the order
 * of events matters here, not exact times.
 */
import assert from "node:assert/strict";
import { test } from "node:test";
import { setTimeout as sleep } from "node:timers/promises";
import { defineWorkflow, runNode, safeRunWorkflow } from "../control-flow/index.ts";
import type { WorkflowRuntimeEvent } from "../events/index.ts";
import { createInputNode } from "../nodes/index.ts";
import { createOutputNode } from "../output/index.ts";
import {
  createExecutionLimitLayer,
  createWorkflowRuntime,
  type WorkflowContext,
  type WorkflowRuntimeOptions,
} from "./index.ts";

/** Runs a body as a workflow and gives back its report and the types of its events. */
async function runBody(
  options: Partial<WorkflowRuntimeOptions>,
  body: (context: WorkflowContext) => unknown,
) {
  const events: WorkflowRuntimeEvent[] = [];
  const runtime = createWorkflowRuntime({
    workflowName: "demo",
    onRuntimeEvent: (event) => events.push(event),
    ...options,
  });
  await runtime.start({ id: "main", title: "Main" });
  const { abortSignal, runtimeNodeHooks: nodeHooks, timers } = runtime;
  const workflow = defineWorkflow({ name: "demo", run: (_input, context) => body(context) });
  // A body that throws must come back as a failed result, since `finish` needs a result in either
  // case to build its report.
  const result = await safeRunWorkflow(workflow, {}, { abortSignal, nodeHooks, timers });
  const report = await runtime.finish({ result });
  return { report, events, types: events.map((event) => event.type) };
}

test("a run reports its steps in order and ends in one report", async () => {
  const { report, events, types } = await runBody({}, async (context) => {
    // The timer is left running on purpose. `finish` has to clear it, which puts "timer_finished"
    // ahead of the terminal event and gives the timer the status "cleared".
    await context.timers!.start({ title: "Work" });
    await runNode(createOutputNode(), "done", context);
    return { errCode: 0, errMessage: "" };
  });
  assert.deepEqual(types, [
    "workflow_started",
    "timer_started",
    "node_started",
    "node_finished",
    "timer_finished",
    "workflow_succeeded",
  ]);
  // The 17 digits are the UTC time: 8 for the date, 6 for the time of day and 3 for the
  // milliseconds.
  assert.match(report.runId, /^\d{17}-[0-9a-z]{1,8}$/);
  assert.ok(events.every((event) => event.runId === report.runId));
  assert.equal(report.status, "success");
  assert.deepEqual(report.outputs[0]?.output.items[0]?.content, "done");
  assert.equal(report.timers?.[0]?.status, "cleared");
});

test("branches that outlive the run start nothing more, and nobody hears of them", async () => {
  const observed: string[] = [];
  const nodeHooks = { onNodeStart: () => observed.push("start") };
  const { report, events } = await runBody({ nodeHooks }, (context) =>
    Promise.all([
      sleep(5).then(() => Promise.reject(new Error("no luck"))),
      (async () => {
        // The rejection after 5 ms ends the run, but `Promise.all` doesn't stop this loop. It
        // halts at its next node, whose start event waits for ever once the run is over.
        for (;;) await runNode(createInputNode(), await sleep(1), context);
      })(),
    ]),
  );
  // Counted right after the end. In the 20 ms that follow, a loop that was still alive would start
  // more nodes and change both numbers.
  const [told, started] = [events.length, observed.length];
  await sleep(20);
  assert.deepEqual([events.length, observed.length], [told, started]);
  assert.equal(events.at(-1)?.type, "workflow_failed");
  assert.equal(report.nodes.length, started);
});

test("the run ends when it starts more nodes than allowed", async () => {
  // The limit of 2.7 is cut to 2. The third start passes it and aborts the run, so that node stays
  // "running" in the report.
  const layers = [createExecutionLimitLayer({ maxNodeExecutions: 2.7 })];
  const { report, types } = await runBody({ layers }, async (context) => {
    for (;;) await runNode(createInputNode(), {}, context);
  });
  assert.equal(report.status, "aborted");
  assert.equal(
    report.result.data.errMessage,
    'Workflow "demo" exceeded node execution limit of 2.',
  );
  assert.deepEqual(
    report.nodes.map((node) => node.status),
    ["success", "success", "running"],
  );
  assert.equal(types.at(-1), "workflow_aborted");
});

test("a time-out shows whatever the last failure was; no time-out is armed without a limit", async () => {
  // The aborted sleep rejects with an abort error of its own, not with the time-out. The status
  // must therefore come from the signal's reason.
  const wait = (context: WorkflowContext) =>
    sleep(2000, undefined, { signal: context.abortSignal });
  const { report, events } = await runBody({ timeoutMs: 10 }, wait);
  assert.equal(report.status, "timed_out");
  const end = events.at(-1)!;
  assert.ok(end.type === "workflow_timed_out" && end.timeoutMs === 10);

  // Node turns a delay that is not a number, below 1 or above 2 ** 31 - 1 into 1 ms. Handed on
  // unchecked, these values could end the run before its 2 ms sleep is over.
  for (const timeoutMs of [0, -1, Number.NaN, Infinity, 2 ** 40]) {
    const calm = await runBody({ timeoutMs }, () => sleep(2));
    assert.equal(calm.report.status, "success");
  }
});

test("a pending question makes the run wait, even when the program caught its error", async () => {
  const events: string[] = [];
  const runtime = createWorkflowRuntime({
    workflowName: "demo",
    onRuntimeEvent: ({ type }) => events.push(type),
  });
  await runtime.emitUserInputRequested({
    requestId: "q",
    nodeName: "ask",
    title: "Ask",
    params: [],
    createdAt: new Date(),
  });
  // The result is a success, as if the program had swallowed the error that should have stopped
  // it. The recorded question still decides the status, and no terminal event follows.
  const report = await runtime.finish({ result: { ok: true, data: {} } });
  assert.equal(report.status, "waiting_for_input");
  assert.equal(report.pendingUserInput?.requestId, "q");
  assert.deepEqual(events, ["user_input_requested"]);
});

test("observers see everything in order, and a failing one stops nobody", async (t) => {
  // Keeps the expected complaint out of the test's output and lets the last assertion read it.
  const log = t.mock.method(console, "error", () => {});
  const seen: string[] = [];
  const layer = (name: string) => ({
    name,
    createNodeHooks: () => ({ onNodeStart: () => seen.push(`${name} node`) }),
    onBeforeRun: () => seen.push(`${name} before`),
    onAfterRun: () => seen.push(`${name} after`),
    onRuntimeEvent: ({ type }: WorkflowRuntimeEvent) => seen.push(`${name} ${type}`),
  });
  // The overriding hook throws without logging, so "b node" is missing below while "a node" still
  // appears.
  const broken = {
    ...layer("b"),
    createNodeHooks: () => ({
      onNodeStart() {
        throw new Error("observer");
      },
    }),
  };
  const { report } = await runBody({ layers: [broken, layer("a")] }, (context) =>
    runNode(createInputNode(), {}, context),
  );
  assert.equal(report.status, "success");
  // Each event passes through both layers before the next step. "node_started" reaches them ahead
  // of their own node hooks, because the reporter's hooks come first.
  assert.deepEqual(seen.slice(0, 7), [
    "b before",
    "a before",
    "b workflow_started",
    "a workflow_started",
    "b node_started",
    "a node_started",
    "a node",
  ]);
  assert.deepEqual(seen.slice(-2), ["b after", "a after"]);
  assert.equal(
    log.mock.calls[0]?.arguments[0],
    '[workflow] Node execution hook "onNodeStart" threw an error:',
  );
});
