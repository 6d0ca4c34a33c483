/*
 * Checks what happens when one workflow calls another: which steps are reported, where output
 * goes, how failures and questions travel up, how deep calls may nest and what the child can reach
 * of the stores and the conversation. The cases on reporting run inside runProgram and compare its
 * steps and report. Those on stores and conversation pass a hand-made context straight to
 * runWorkflow, since only the child's reads and writes matter there.
 */
import assert from "node:assert/strict";
import { describe, test } from "node:test";
import type { JsonValue } from "@orvanta/shared/json";
import type { WorkflowConversationContext } from "../../stores/conversations/types.ts";
import type { WorkflowKVContext, WorkflowKVNamespace } from "../../stores/key-values/types.ts";
import { createOutputNode } from "../output/index.ts";
import type { WorkflowContext } from "../run/index.ts";
import { createUserInputNode } from "../user-input/index.ts";
import { runNode, runStreamNode, runWorkflow, type RunWorkflowOptions } from "./index.ts";
import { runProgram } from "./run.testing.ts";

const plainOutput = createOutputNode();
const streamedOutput = createOutputNode({ stream: () => ["a", "b"], format: ({ text }) => text });

/** Shows one plain and one streamed output. */
const child = {
  name: "child",
  // Returns something else than it shows, so that the tests can tell the return value from the
  // outputs.
  async run(input: string, context: WorkflowContext) {
    await runNode(plainOutput, input, context);
    await runStreamNode(streamedOutput, input, context);
    return "returned";
  },
};

/**
 * Has no output node, so its return value is all that a handler can receive.
 */
const silentChild = { name: "silent", run: (input: string) => `${input}!` };

describe("runWorkflow", () => {
  test("the child's steps appear inside the call", async () => {
    const { steps, report, result } = await runProgram((context) =>
      runWorkflow(child, "hi", context),
    );
    assert.deepEqual(result, { ok: true, data: "returned" });
    assert.deepEqual(steps, [
      "start run-workflow",
      "start output",
      "finish output success",
      "start output",
      'chunk output "a"',
      'chunk output "b"',
      "finish output success",
      "finish run-workflow success",
      "workflow_succeeded",
    ]);
    // Three executions finish with success, but only the two output nodes count; the value
    // returned by the call is not an output of the run.
    assert.equal(report.outputs.length, 2);
    assert.deepEqual(report.nodes[0]?.metadata, {
      type: "workflow",
      title: "child",
      version: "1.0.0",
    });
    assert.deepEqual(report.nodes[0]?.executionInfo, {
      workflowName: "child",
      conversationMode: "shared",
      kvMode: "shared",
      outputVisibility: "visible",
      outputBridge: false,
    });
  });

  test("hidden output reaches the caller's handlers, but not the run's outputs", async () => {
    const received: unknown[] = [];
    // With emitNode false the call has no steps of its own, and with hidden output the chunks are
    // missing from the steps too, though the output nodes still start and finish.
    const options: RunWorkflowOptions = {
      emitNode: false,
      outputVisibility: "hidden",
      onOutputChunk: (chunk) => received.push(`chunk ${String(chunk)}`),
      onOutput: (output, event) => received.push([output, event?.nodeName]),
    };
    const { steps, report } = await runProgram(async (context) => {
      await runWorkflow(child, "hi", context, options);
      await runWorkflow(silentChild, "hi", context, options);
    });
    // The plain output arrives whole and the streamed one only as chunks, without a final "ab".
    // The "returned" of the first child is left out because it has already shown output. The
    // silent child's "hi!" is passed on after its return, and as no node produced it, there is no
    // event and the name is undefined.
    assert.deepEqual(received, [["hi", "output"], "chunk a", "chunk b", ["hi!", undefined]]);
    assert.deepEqual(steps, [
      "start output",
      "finish output success",
      "start output",
      "finish output success",
      "workflow_succeeded",
    ]);
    assert.deepEqual(report.outputs, []);
  });

  test("a failing handler fails the call, even when the child catches the failure", async () => {
    let calls = 0;
    const stubborn = {
      name: "stubborn",
      async run(_input: string, context: WorkflowContext) {
        // Swallows both node failures, so the child itself ends well and only the failure kept by
        // the output bridge can make the call fail.
        for (const text of ["one", "two"]) await runNode(plainOutput, text, context).catch(() => 0);
        return "fine";
      },
    };
    const { steps, result, report } = await runProgram((context) =>
      runWorkflow(stubborn, "", context, {
        onOutput() {
          calls += 1;
          throw new Error("no disk");
        },
      }),
    );
    // Two outputs are shown, but the handler is not called again once it has failed.
    assert.equal(calls, 1);
    // The handler fails while the first output is being finished, which turns that node's end into
    // a failure. The second node succeeds, and the call still fails because runWorkflow looks at
    // the bridge after the child has returned.
    assert.deepEqual(steps, [
      "start run-workflow",
      "start output",
      "finish output failed",
      "start output",
      "finish output success",
      "finish run-workflow failed",
      "workflow_failed",
    ]);
    assert.ok(!result.ok);
    assert.deepEqual(result.error.metadata, { workflow: "stubborn", outputBridgeFailed: true });
    assert.match(report.result.data.errMessage, /^Workflow failed after .*: no disk; /);
  });

  test("the reason of a child's failure reaches the user", async () => {
    const flaky = { name: "flaky", run: () => Promise.reject(new Error("no luck")) };
    const failing = {
      name: "failing",
      run: (input: string, context: WorkflowContext) => runNode(flaky, input, context),
    };
    const { report } = await runProgram((context) => runWorkflow(failing, "", context));
    // The call started before the node inside it, so it is the first in the report.
    const { error } = report.nodes[0]!;
    assert.equal(report.result.data.errMessage, "no luck");
    // The call's error keeps the message of the node's error and adds the child's name as
    // metadata; the user is told the innermost cause, "no luck".
    assert.equal(error?.message, 'Node "flaky" failed.');
    assert.deepEqual(error?.metadata, { workflow: "failing" });
  });

  test("a child's own error keeps its type; a question in it pauses the run", async () => {
    // No answers are given to runProgram, so the question stays open and is thrown as
    // user_input_required.
    const asking = {
      name: "asking",
      run: (input: string, context: WorkflowContext) =>
        runNode(createUserInputNode({ params: [] }), input, context),
    };
    const { steps, report } = await runProgram((context) => runWorkflow(asking, "", context));
    // The node that asks gets no finish, but runWorkflow does finish its call as failed before it
    // throws the error on. No closing workflow event follows, since the run is only waiting.
    assert.deepEqual(steps, [
      "start run-workflow",
      "start user-input",
      "user_input_requested",
      "finish run-workflow failed",
    ]);
    assert.equal(report.status, "waiting_for_input");
    assert.deepEqual(
      report.nodes.map((node) => node.status),
      ["failed", "running"],
    );
  });

  test("calls nest 16 deep unless the caller says otherwise", async () => {
    let deepest = 0;
    const nested = {
      name: "nested",
      async run(depth: number, context: WorkflowContext): Promise<void> {
        // Set before the next call, so it holds the last depth that was really entered.
        deepest = depth;
        await runWorkflow(nested, depth + 1, context, { emitNode: false });
      },
    };
    const { steps, report } = await runProgram((context) => runWorkflow(nested, 1, context));
    // The first call is made at depth 0 and gives its child depth 1. The child at depth 16 still
    // runs, but its own call finds 16 < 16 false and is refused.
    assert.equal(deepest, 16);
    // Only the outermost call is reported, as the inner ones set emitNode to false.
    assert.equal(steps.filter((step) => step.startsWith("start")).length, 1);
    assert.equal(
      report.result.data.errMessage,
      'runWorkflow exceeded maxDepth (16) while calling "nested".',
    );
    // A context already at depth 16 would be refused by default; with maxDepth 20 the check 16 <
    // 20 lets the call through.
    const atLimit = { metadata: { __orvantaRunWorkflowDepth: 16 } };
    assert.equal(await runWorkflow(silentChild, "a", atLimit, { maxDepth: 20 }), "a!");
  });

  test("isolated values are kept under the child's prefix, except global ones", async () => {
    const stored = new Map<string, unknown>();
    // The scopes share one map, with the scope put before the key, so the test sees the exact key
    // that reached each store.
    const namespace = (scope: string): WorkflowKVNamespace => ({
      getValue: async (key) => stored.get(`${scope}/${key}`) as JsonValue,
      setValue: async (key, value) => void stored.set(`${scope}/${key}`, value),
      updateValue: () => Promise.reject(new Error("unused")),
    });
    const kv: WorkflowKVContext = {
      ...namespace("global"),
      workflow: namespace("workflow"),
      conversation: namespace("conversation"),
    };
    const writer = {
      name: "writer",
      async run(_input: string, context: WorkflowContext) {
        await context.kv!.setValue("a", 1);
        // The spaces are trimmed before the prefix is added, so the read of "a" below finds this
        // value.
        await context.kv!.workflow.setValue(" a ", 2);
        await context.kv!.conversation.setValue("a", 3);
        return context.kv!.workflow.getValue("a");
      },
    };
    assert.equal(await runWorkflow(writer, "", { kv }, { kvMode: "isolated" }), 2);
    // The global key stays as it was written. The conversation key has the word "conversation"
    // after the child's name, which the workflow key lacks.
    assert.deepEqual(Object.fromEntries(stored), {
      "global/a": 1,
      "workflow/runWorkflow:writer:a": 2,
      "conversation/runWorkflow:writer:conversation:a": 3,
    });
  });

  test("a read-only conversation drops what the child writes", async () => {
    const state = {
      conversationId: "c1",
      workflowName: "demo",
      createdAt: "2030-01-01T00:00:00.000Z",
      updatedAt: "2030-01-01T00:00:00.000Z",
      messages: [],
      values: {},
    };
    // Any write that got through to the real conversation would reject here and fail the test.
    const refuse = () => Promise.reject(new Error("written"));
    const conversation: WorkflowConversationContext = {
      enabled: true,
      conversationId: "c1",
      getValue: async () => state,
      setValue: refuse,
      setTitle: refuse,
      appendMessage: refuse,
    };
    const writer = {
      name: "writer",
      run: async (_input: string, context: WorkflowContext) => [
        await context.conversation!.setTitle("New"),
        await context.conversation!.appendMessage({ role: "user", content: "Hi" }),
      ],
    };
    const options = { conversationMode: "shared-readonly" } as const;
    // Both dropped writes answer with the state as it stands, so the child gets a usable value and
    // no error.
    assert.deepEqual(await runWorkflow(writer, "", { conversation }, options), [state, state]);
    const disabled = await runWorkflow(
      writer,
      "",
      { conversation: { ...conversation, enabled: false, conversationId: undefined } },
      options,
    );
    // With the conversation disabled there is no state to give back: setTitle resolves to
    // undefined, while appendMessage still returns a state, with "disabled" as its id.
    assert.equal(disabled[0], undefined);
    assert.equal(disabled[1]?.conversationId, "disabled");
  });
});
