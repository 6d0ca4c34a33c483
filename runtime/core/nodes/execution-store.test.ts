/*
 * Checks the execution record through real nodes: an input node for success and history, a node
 * that throws, and a stream that is left early. The nodes are run directly with an empty context,
 * so what is seen comes from the base classes and the store they extend.
 */
import assert from "node:assert/strict";
import { describe, test } from "node:test";
import { BaseNode, BaseStreamNode, createInputNode, serializeError } from "./index.ts";

class FailingNode extends BaseNode {
  execute(): never {
    throw new TypeError("broken");
  }
}

class CountingNode extends BaseStreamNode<unknown, number> {
  *createStream() {
    yield* [1, 2, 3];
  }
}

describe("the record of a node's executions", () => {
  test("is idle before the first one, and then tells of the latest", async () => {
    // The blank title is trimmed away and gives way to the node's name, " 2 " becomes "2", and the
    // type comes from the standard name.
    const node = createInputNode({ metadata: { title: " ", version: " 2 " } });
    assert.deepEqual(node.metadata, { type: "input", title: "input", version: "2" });
    const idle = { name: "input", status: "idle", successLogs: [], errorLogs: [] };
    assert.deepEqual(node.executionInfo, idle);

    await node.run("x", {});
    const info = node.getExecutionInfo();
    assert.equal(info.status, "success");
    assert.equal(info.successLogs[0]?.message, 'Node "input" executed successfully.');
    assert.deepEqual(info.successLogs[0]?.metadata, { durationMs: info.durationMs });

    // Emptying the returned array must not reach the node's own record, which still holds its one
    // log.
    info.successLogs.length = 0;
    assert.equal(node.getExecutionInfo().successLogs.length, 1);
  });

  test("a failure passes through and is logged", async () => {
    const node = new FailingNode({ name: "custom" });
    await assert.rejects(node.run(1, {}), TypeError);
    const [log] = node.executionInfo.errorLogs;
    assert.equal(log?.message, 'Node "custom" failed.');
    assert.equal(log?.error?.name, "TypeError");
    assert.match(log?.error?.stack ?? "", /broken/);
  });

  test("a stream that nobody reads to its end is cancelled", async () => {
    const node = new CountingNode({ name: "count" });
    const unread = node.stream(0, {});
    // Calling a generator function runs none of its body, so the execution begins with the first
    // read.
    assert.equal(node.status, "idle");
    // Leaving the loop makes the runtime call `return()` on the generator, which runs its
    // `finally` block while the status is still "running".
    for await (const number of unread) if (number === 1) break;
    assert.equal(node.status, "cancelled");
    const [log] = node.executionInfo.errorLogs;
    assert.equal(log?.message, 'Node "count" execution was cancelled.');
    assert.equal(log?.error, undefined);
  });

  test("the history keeps the latest executions", async () => {
    const node = createInputNode({ historyLimit: 2 });
    const forgetful = createInputNode({ historyLimit: 0 });
    for (let run = 0; run < 3; run += 1) {
      await node.run(run, {});
      // Logs to the current record after the run has ended, which must not add an entry to the
      // history: three runs with a limit of 2 leave 2.
      node.logSuccess(`run ${run}`);
      await forgetful.run(run, {});
    }
    assert.equal(node.getExecutionHistory().length, 2);
    node.clearExecutionHistory();
    assert.equal(node.getExecutionHistory().length, 0);
    // Clearing forgets the finished executions but leaves the current record and its status.
    assert.equal(node.status, "success");
    assert.equal(forgetful.getExecutionHistory().length, 0);
    assert.equal(forgetful.status, "success");
  });

  test("anything that is thrown has a message", () => {
    assert.deepEqual(serializeError("text"), { message: "text" });
    assert.deepEqual(serializeError({ name: "E", message: 5 }), {
      name: "E",
      message: "Unknown object error.",
    });
  });
});
