/*
 * Checks how one node execution is reported and how it ends, for plain nodes and for streaming
 * ones. Some cases go through runProgram, which turns the runtime's events into short strings, so
 * that one comparison of the steps fixes both which events came and in what order. The others call
 * the runners directly with an empty context or with hand-made hooks, where the returned value or
 * the order of the hook calls is what counts. Cases that abort wrap the context's own hooks
 * instead of replacing them, because those hooks feed the recorded events.
 */
import assert from "node:assert/strict";
import { describe, test } from "node:test";
import { BaseStreamNode, createInputNode } from "../nodes/index.ts";
import { createOutputNode } from "../output/index.ts";
import { runNode, runStreamNode, type NodeExecutionHooks } from "./index.ts";
import { runProgram } from "./run.testing.ts";

/** Yields letters and remembers whether it was closed. */
class LetterNode extends BaseStreamNode<string, string, string> {
  isClosed = false;

  constructor() {
    super({ name: "letters" });
  }

  /**
   * A finally block also runs when a generator is closed before its end, so isClosed turns true
   * for an interrupted read as well as for a full one. Delegating to a string yields one chunk per
   * character.
   */
  async *createStream(word: string) {
    try {
      yield* word;
    } finally {
      this.isClosed = true;
    }
  }
}

/**
 * Rejects with a plain Error, so runNode has to wrap it, and has no getExecutionInfo, which
 * runNode must do without.
 */
const failingNode = { name: "flaky", run: () => Promise.reject(new Error("no luck")) };

describe("runNode", () => {
  test("reports a start and a finish with the node's own record", async () => {
    const node = createInputNode({ name: "my input", parse: (text: string) => text.length });
    const { events, steps, result } = await runProgram((context) => runNode(node, "four", context));
    assert.deepEqual(steps, ["start input", "finish input success", "workflow_succeeded"]);
    assert.deepEqual(result, { ok: true, data: 4 });
    // The steps checked above prove that the second event is the finish; the cast only narrows its
    // type.
    const finish = events[1] as Extract<(typeof events)[1], { type: "node_finished" }>;
    assert.match(finish.executionId, /^\d+-\d+-input$/);
    assert.deepEqual(finish.metadata, { type: "input", title: "my input", version: "1.0.0" });
    assert.equal(finish.input, "four");
    assert.equal(finish.output, 4);
    assert.deepEqual(finish.executionInfo, node.getExecutionInfo());
  });

  test("a foreign failure becomes the cause of a node failure", async () => {
    const { steps, report, result } = await runProgram((context) =>
      runNode(failingNode, undefined, context),
    );
    assert.deepEqual(steps, ["start flaky", "finish flaky failed", "workflow_failed"]);
    // The report tells the user the innermost message, while the result carries the wrapper that
    // runNode made around it.
    assert.equal(report.result.data.errMessage, "no luck");
    assert.ok(!result.ok);
    assert.equal(result.error.type, "node_execution");
    assert.equal(result.error.message, 'Node "flaky" failed.');
    assert.equal(result.error.nodeName, "flaky");
  });

  test("a node that is run by the wrong call names the right one", async () => {
    // The casts switch off the type check, which would otherwise refuse these calls before the
    // check at run time is reached.
    const streaming = { name: "tale", stream: async function* () {} } as never;
    const plain = { name: "sum", run: () => 1 } as never;
    await assert.rejects(runNode(streaming, 1, {}), {
      message: 'Node "tale" streams: run it with workflow.runStreamNode.',
    });
    await assert.rejects(runStreamNode(plain, 1, {}), {
      message: 'Node "sum" doesn\'t stream: run it with workflow.runNode.',
    });
  });

  test("an aborted run starts no node, and leaves the node that met the abort running", async () => {
    const { steps, report } = await runProgram(async (context, runtime) => {
      const hooks: NodeExecutionHooks = {
        ...context.nodeHooks,
        async onNodeStart(event) {
          // The start has to be recorded before the abort, or the steps below would lack "start
          // input".
          await context.nodeHooks?.onNodeStart?.(event);
          runtime.abort(new Error("enough"));
        },
      };
      const interrupted = runNode(createInputNode(), 1, { ...context, nodeHooks: hooks });
      await assert.rejects(interrupted, { type: "execution_aborted", message: "enough" });
      // This call meets the abort at the first check, before any start is reported, so it adds no
      // step.
      return runNode(createInputNode(), 2, context);
    });
    assert.deepEqual(steps, ["start input", "workflow_aborted"]);
    assert.equal(report.nodes[0]?.status, "running");
  });

  test("observers run in order, and one that fails does not matter", async () => {
    const calls: string[] = [];
    const observe = (name: string) => () => {
      // Recorded before the throw, so the list shows that a failing observer keeps neither the
      // later ones nor the node's result from coming.
      calls.push(name);
      throw new Error(name);
    };
    const nodeHooks: NodeExecutionHooks = {
      onNodeStart: observe("start"),
      onNodeSuccess: observe("success"),
      onNodeError: observe("error"),
      onNodeFinish: observe("finish"),
    };
    assert.equal(await runNode(createInputNode(), 1, { nodeHooks }), 1);
    await assert.rejects(runNode(failingNode, 1, { nodeHooks }));
    assert.deepEqual(calls, ["start", "success", "finish", "start", "error", "finish"]);
  });
});

describe("runStreamNode", () => {
  test("reports every chunk before it asks for the next", async () => {
    const log: string[] = [];
    const node = createOutputNode({
      async *stream() {
        for (const letter of ["a", "b"]) {
          log.push(`yield ${letter}`);
          yield letter;
        }
      },
      format: ({ text }) => text,
    });
    const nodeHooks: NodeExecutionHooks = {
      async onNodeChunk({ chunk, chunkOrder }) {
        // Makes the hook end later than its call. A runner that did not wait for it could log
        // "yield b" before "1: a".
        await Promise.resolve();
        log.push(`${chunkOrder}: ${String(chunk)}`);
      },
    };
    const result = await runStreamNode(node, undefined, { nodeHooks });
    assert.deepEqual(result, { chunks: ["a", "b"], output: "ab" });
    assert.deepEqual(log, ["yield a", "1: a", "yield b", "2: b"]);
  });

  test("a chunk that comes after an abort is dropped, and its source is closed", async () => {
    const node = new LetterNode();
    const { steps, report } = await runProgram((context, runtime) => {
      const hooks: NodeExecutionHooks = {
        ...context.nodeHooks,
        async onNodeChunk(event) {
          await context.nodeHooks?.onNodeChunk?.(event);
          // The "o" is already recorded when the abort comes; whatever the source gives next meets
          // the abort check before it can be reported.
          if (event.chunkOrder === 2) runtime.abort(new Error("enough"));
        },
      };
      return runStreamNode(node, "word", { ...context, nodeHooks: hooks });
    });
    assert.deepEqual(steps, [
      "start letters",
      'chunk letters "w"',
      'chunk letters "o"',
      "workflow_aborted",
    ]);
    assert.equal(report.result.data.errMessage, "enough");
    assert.ok(node.isClosed);
    assert.equal(node.status, "cancelled");
  });

  test("a node without a final step gives its chunks and no output", async () => {
    const result = await runStreamNode(new LetterNode(), "ab", {});
    // The strict comparison would also fail on an output key that holds undefined: the key must be
    // absent.
    assert.deepEqual(result, { chunks: ["a", "b"] });
  });
});
