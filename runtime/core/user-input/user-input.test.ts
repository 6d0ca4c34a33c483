/*
 * Checks how a question node pauses a run, finds its answer on the next start and fails when it
 * can't ask. The first test runs a whole program twice, feeding the id from the first report into
 * the second run. Others call `createRequest` alone to see how a request is put together, or run
 * the node with small handmade contexts to reach each way of failing.
 */
import assert from "node:assert/strict";
import { describe, test } from "node:test";
import { runNode } from "../control-flow/index.ts";
import { runProgram } from "../control-flow/run.testing.ts";
import type { WorkflowParamDefinition } from "../executor/index.ts";
import type { WorkflowContext } from "../run/index.ts";
import { createDefaultRequestId, createUserInputNode } from "./index.ts";

const params: WorkflowParamDefinition[] = [{ name: "name", options: [{ value: "a" }] }];

describe("a question to the user", () => {
  // The space in the name becomes a hyphen in the request's id but stays in `nodeName`, and the
  // title loses its outer spaces.
  const askName = createUserInputNode({ name: "ask name", title: " Your name ", params });
  // Without a title, the request falls back to the node's name, which the last assertion of the
  // first test relies on.
  const askAge = createUserInputNode({ name: "ask age", params });
  const program = async (context: WorkflowContext) => {
    // Without an answer this call fails and the program goes no further, so the second node starts
    // only in the second run.
    const { values } = await runNode(askName, {}, context);
    await runNode(askAge, {}, context);
    return values;
  };

  test("pauses the run, which finds the answer when it starts again", async () => {
    const first = await runProgram(program);
    assert.deepEqual(first.steps, ["start user-input", "user_input_requested"]);
    assert.equal(first.report.status, "waiting_for_input");
    // The creation time differs from run to run, so it is taken out before the comparison.
    const { createdAt: _now, ...request } = first.report.pendingUserInput!;
    assert.deepEqual(request, {
      requestId: "demo:run-1:ask-name",
      nodeName: "ask name",
      title: "Your name",
      params,
      metadata: { type: "user-input", title: "Your name", version: "1.0.0" },
    });

    // Already in the form that `toISOString` writes, so the node's output repeats it unchanged.
    const submittedAt = "2030-01-01T00:00:00.000Z";
    const { requestId, nodeName } = request;
    const answer = { requestId, nodeName, values: { name: "Ada" }, submittedAt };
    const second = await runProgram(program, { answers: [answer] });
    assert.deepEqual(second.steps, [
      "start user-input",
      "user_input_resolved",
      "finish user-input success",
      "start user-input",
      "user_input_requested",
    ]);
    assert.deepEqual(second.report.nodes[0]?.output, {
      errCode: 0,
      errMessage: "",
      requestId,
      values: { name: "Ada" },
      submittedAt,
    });
    // The answer passed in has no `request`; the report supplies the question that it belongs to.
    assert.equal(second.report.resolvedUserInputs?.[0]?.request?.title, "Your name");
    assert.equal(second.report.pendingUserInput?.title, "ask age");
  });

  test("is built from what the node finds in its input", async () => {
    // What the input yields wins field by field: title and params come from `resolveRequest`,
    // while the default values, which it leaves out, come from these options. The blank
    // description is dropped, key and all.
    const node = createUserInputNode<string, string>({
      title: "Option",
      description: " ",
      params,
      defaultValues: { name: "a" },
      resolveRequest: (input) => ({
        title: `About ${input}`,
        params: [{ name: "day", type: "string", control: "date" }],
      }),
      // Replaces the default id as a whole: "it" gives "question-it", with neither workflow nor
      // run in it.
      createRequestId: (input) => `question-${input}`,
    });
    const { createdAt: _now, metadata: _node, ...request } = await node.createRequest("it", {});
    assert.deepEqual(request, {
      requestId: "question-it",
      nodeName: "user-input",
      title: "About it",
      params: [{ name: "day", type: "string", control: "date" }],
      defaultValues: { name: "a" },
    });
  });

  test("offers options and defaults that are written as plain values", async () => {
    // Values end up as text. The number 2 becomes "2" both as an option and as the default, so the
    // two still match; a list becomes JSON.
    const params = [
      { name: "drink", options: ["tea", { value: 2, label: "Two" }], defaultValue: 2 },
      { name: "days", multiple: true, defaultValue: ["mon"] },
    ];
    const node = createUserInputNode({ params });
    assert.deepEqual((await node.createRequest({}, {})).params, [
      {
        name: "drink",
        options: [{ value: "tea" }, { value: "2", label: "Two" }],
        defaultValue: "2",
      },
      { name: "days", multiple: true, defaultValue: '["mon"]' },
    ]);
  });

  test("without params it can't be asked", async () => {
    // The constructor accepts missing params, since `resolveRequest` could still supply them; the
    // error comes when the node runs.
    const { report } = await runProgram((context) => runNode(createUserInputNode(), {}, context));
    assert.equal(report.status, "failed");
    assert.match(report.result.data.errMessage, /"user-input" has no params/);
    // Params given to the constructor are checked there, so a bad definition fails before any run.
    const quick = [{ name: "day", type: "string", control: "date", panel: "quick" } as const];
    assert.throws(() => createUserInputNode({ params: quick }), { type: "input_validation" });
  });

  const aborted = AbortSignal.abort();
  const late = new AbortController();
  // With no answer found, each context that has a handler goes on to ask the question.
  const answerless = { getResolvedInput: () => undefined };
  // Each row holds the case, the context, the error type and the end of the message. Without
  // metadata the ids start with "workflow:run". A handler that returns normally still makes the
  // node fail, as "registered only" shows.
  const failures: [string, WorkflowContext, string, string][] = [
    ["no handler", {}, "user_input_required", "requires a runtime userInput handler."],
    [
      "aborted before",
      { abortSignal: aborted, userInput: { ...answerless, requestInput: () => {} } },
      "execution_aborted",
      'was cancelled before it could pause for input "workflow:run:ask-name".',
    ],
    [
      "registered only",
      { userInput: { ...answerless, requestInput: () => {} } },
      "user_input_required",
      'is waiting for request "workflow:run:ask-name".',
    ],
    [
      "aborted meanwhile",
      {
        abortSignal: late.signal,
        userInput: {
          ...answerless,
          // The signal is aborted by the time the error arrives, so the node reports the
          // cancellation instead of "closed".
          requestInput() {
            late.abort();
            throw new Error("closed");
          },
        },
      },
      "execution_aborted",
      'was cancelled while waiting for request "workflow:run:ask-name".',
    ],
  ];
  for (const [name, context, type, message] of failures) {
    test(`fails: ${name}`, async () => {
      await assert.rejects(askName.run({}, context), {
        type,
        message: `User input node "ask name" ${message}`,
        nodeName: "ask name",
      });
    });
  }
});

test("default ids hold only plain characters and tell names apart", () => {
  // Outer spaces go, and the slash with the spaces around it becomes a single hyphen: "My-flow-2".
  const context = { metadata: { workflow: " My flow / 2 ", runId: "20300101-a" } };
  assert.equal(createDefaultRequestId(context, "ask me"), "My-flow-2:20300101-a:ask-me");
  assert.equal(createDefaultRequestId({}, " "), "workflow:run:user-input");
  // Both names have four letters and start alike. Each letter is spelled out by its code point, so
  // the ids differ in their second half; with hyphens instead they would be equal.
  const [name, age] = ["询问姓名", "询问年龄"].map((node) => createDefaultRequestId({}, node));
  assert.match(name!, /^[\w:-]+$/);
  assert.notEqual(name, age);
});
