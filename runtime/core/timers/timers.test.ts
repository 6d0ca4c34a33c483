/*
 * Covers timers from two sides: a whole program shows the order of events and the final report,
 * and a bare timer context shows the rules for ids, copies, metadata and the clock.
 */
import assert from "node:assert/strict";
import { describe, test } from "node:test";
import { runNode } from "../control-flow/index.ts";
import { runProgram } from "../control-flow/run.testing.ts";
import { createTimerNode, createWorkflowTimerContext, endTimer } from "./index.ts";

describe("timers of a run", () => {
  test("are announced, ended by the program or cleared at the end", async () => {
    const { steps, report } = await runProgram(async (context) => {
      const timer = await runNode(createTimerNode({ title: "Work" }), undefined, context);
      // Nothing ends this timer, so the end of the run has to clear it. Its blank title becomes
      // "Timer".
      await runNode(createTimerNode(), { timerId: "left", title: " " }, context);
      await endTimer(timer, context, { status: "failed", message: "gave up" });
    });
    // `timer_started` precedes the node's finish because `start` awaits its hook; "success" there
    // is the node's result, not the timer's. The first `timer_finished` comes from `endTimer`, the
    // second from clearing, still ahead of `workflow_succeeded`.
    assert.deepEqual(steps, [
      "start timer",
      "timer_started",
      "finish timer success",
      "start timer",
      "timer_started",
      "finish timer success",
      "timer_finished",
      "timer_finished",
      "workflow_succeeded",
    ]);
    assert.deepEqual(
      report.timers?.map(({ title, status, message }) => [title, status, message]),
      [
        ["Work", "failed", "gave up"],
        ["Timer", "cleared", "Workflow finished before this timer was ended."],
      ],
    );
  });

  test("a timer ends once, and its id is never used again", async () => {
    const timers = createWorkflowTimerContext();
    const timer = await timers.start({ timerId: " a ", metadata: { a: 1 } });
    assert.equal(timer.timerId, "a");
    assert.ok(!("status" in timer));
    await assert.rejects(timers.finish({ timer: "b" }), {
      message: 'Workflow timer "b" was not started.',
    });
    const ended = await timers.finish({ timer, metadata: { b: 2 } });
    assert.deepEqual([ended.status, ended.metadata], ["success", { a: 1, b: 2 }]);
    // Changes only the caller's copy; the next line shows that the stored record keeps its two
    // members.
    ended.metadata!.c = 3;
    assert.deepEqual(timers.getTimers()[0]?.metadata, { a: 1, b: 2 });
    await assert.rejects(timers.finish({ timer: "a" }), {
      type: "workflow_execution",
      message: 'Workflow timer "a" already finished with status "success".',
      metadata: { timerId: "a", status: "success" },
    });
    await assert.rejects(timers.start({ timerId: "a" }), {
      message: 'Workflow timer "a" already exists.',
    });
  });

  test("a clock that goes backwards gives no negative duration", async () => {
    // One time for `start` and one for `finish`, each of which reads the clock once. The
    // difference of -1000 ms is raised to 0.
    const times = [new Date(2000), new Date(1000)];
    const timers = createWorkflowTimerContext({ now: () => times.shift()! });
    const timer = await timers.start();
    const ended = await timers.finish({ timer });
    assert.equal(ended.durationMs, 0);
    assert.deepEqual(ended.metadata, {});
  });
});
