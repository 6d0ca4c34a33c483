/*
 * Sends thrown values through the error helpers and compares the plain records and user texts that
 * come out. Most cases turn a thrown value into a `WorkflowError`, serialise it and then read a
 * message from the record, so one assertion can cover sanitising, wrapping and formatting
 * together. Each test builds its own errors, so the order of the tests doesn't matter.
 */
import assert from "node:assert/strict";
import { test } from "node:test";
import {
  createWorkflowFailure,
  enrichWorkflowError,
  readOuterErrorMessages,
  readWorkflowErrorMessage,
  sanitizeErrorCause,
  serializeWorkflowError,
  toWorkflowError,
  WorkflowError,
} from "./index.ts";

test("any thrown value leaves a run as a plain record with a message for the user", () => {
  // `headers` must stay behind: the strict comparison fails if a field beyond the known ones
  // reaches the cause.
  const request = Object.assign(new Error("Bad gateway"), {
    statusCode: 502,
    url: "https://models.example/v1",
    isRetryable: true,
    headers: { authorization: "secret" },
  });
  // Only the first issue survives, with its path joined to "params.0.name": "?" is no object and
  // the third has no message. The cause has no message of its own either, so its placeholder text
  // becomes the innermost one, which the user reads.
  const invalid = new Error("Invalid answer", {
    cause: { issues: [{ path: ["params", 0, "name"], message: "Required" }, "?", { path: "x" }] },
  });
  const cases: [thrown: unknown, message: string, cause: unknown, display: string][] = [
    ["  ", "Unexpected workflow error.", { message: "  " }, "Unexpected workflow error."],
    [undefined, "Unexpected workflow error.", undefined, "Unexpected workflow error."],
    [42, "42", { message: "42" }, "42"],
    [new TypeError(" no "), "no", { name: "TypeError", message: " no " }, "no"],
    [
      new Error("Asked in vain", { cause: request }),
      "Asked in vain",
      {
        name: "Error",
        message: "Asked in vain",
        cause: {
          name: "Error",
          message: "Bad gateway",
          statusCode: 502,
          url: "https://models.example/v1",
          isRetryable: true,
        },
      },
      "Bad gateway (status 502, https://models.example/v1)",
    ],
    [
      invalid,
      "Invalid answer",
      {
        name: "Error",
        message: "Invalid answer",
        validation: [{ path: "params.0.name", message: "Required" }],
        cause: { message: "Unknown object error." },
      },
      "Unknown object error.",
    ],
  ];
  for (const [thrown, message, cause, display] of cases) {
    const { error } = createWorkflowFailure(thrown);
    // A strict comparison tells a missing key from an undefined one, so `cause` is added only
    // where one is expected.
    const expected = { type: "workflow_execution", message, ...(cause ? { cause } : {}) };
    assert.deepEqual(error, expected);
    assert.equal(readWorkflowErrorMessage(error), display);
    // A link without a `stack` keeps its own `validation`. Searching its cause for issues again
    // would find none and lose the list.
    assert.deepEqual(sanitizeErrorCause(error.cause), error.cause, "sanitised twice");
  }
});

test("the innermost message wins, and every link adds its details", () => {
  const cause = {
    message: "A",
    statusCode: 400,
    cause: { message: "B", url: "u", cause: { message: " " } },
  };
  // The blank innermost message is skipped, so "B" becomes the text and takes "(u)"; the link
  // around it then adds "(status 400)". "C" would show only if no link had a text.
  const message = readWorkflowErrorMessage({ type: "provider_call", message: "C", cause });
  assert.equal(message, "B (u) (status 400)");
});

test("what an author says around a cause is kept beside it", () => {
  const refused = new Error("fetch failed", { cause: new Error("connect ECONNREFUSED") });
  const failure = new Error("The shop cannot be reached.", { cause: refused });
  const error = toWorkflowError(failure, { type: "node_execution", message: "Node failed" });
  // "connect ECONNREFUSED" is missing because the innermost message is cut off the list.
  assert.deepEqual(readOuterErrorMessages(serializeWorkflowError(error)), [
    "fetch failed",
    "The shop cannot be reached.",
    "Node failed",
  ]);
  // "alone" is both the record's message and its cause's; the two count as one, and that one is
  // cut off.
  assert.deepEqual(readOuterErrorMessages(serializeWorkflowError(new Error("alone"))), []);
});

test("an error that stands for several tells their reasons", () => {
  const refused = new AggregateError([new Error("::1 refused"), new Error("127.0.0.1 refused")]);
  const unreachable = new Error("fetch failed", { cause: refused });
  // The repeated "no luck" is told once. The aggregate inside its own list is already marked as
  // seen and adds nothing.
  const none = new AggregateError([unreachable, "no luck", "no luck"], "All were rejected");
  none.errors.push(none);
  const addresses = "::1 refused; 127.0.0.1 refused";
  for (const [error, message] of [
    [refused, addresses],
    [unreachable, addresses],
    [none, `All were rejected: ${addresses}; no luck`],
  ] as const) {
    assert.equal(readWorkflowErrorMessage(serializeWorkflowError(error)), message);
  }
});

test("a cause that leads back to itself ends", () => {
  const error = new Error("a");
  error.cause = new Error("b", { cause: error });
  // The walk goes from "a" to "b" and stops when it meets "a" again, so "b" has no cause.
  assert.deepEqual(serializeWorkflowError(error).cause, {
    name: "Error",
    message: "a",
    cause: { name: "Error", message: "b" },
  });
});

test("an error keeps what it says itself when its surroundings add to it", () => {
  const error = new WorkflowError({
    type: "provider_call",
    message: "No answer",
    nodeName: "ask",
    metadata: { workflow: "inner" },
  });
  const around = { type: "node_execution", message: "Node failed", nodeName: "outer" };
  // With a node name present and no metadata to add, the very same object comes back.
  assert.equal(enrichWorkflowError(error, { ...around, metadata: {} }), error);

  // `depth` is news, so a new error is built; on the shared key `workflow`, the error's own
  // "inner" wins.
  const enriched = toWorkflowError(error, { ...around, metadata: { workflow: "outer", depth: 1 } });
  assert.deepEqual(serializeWorkflowError(enriched), {
    type: "provider_call",
    message: "No answer",
    nodeName: "ask",
    metadata: { workflow: "inner", depth: 1 },
  });
  // A foreign error takes the fallback's message, and "boom" moves into the cause, which the
  // reader prefers.
  const wrapped = toWorkflowError(new Error("boom"), around);
  assert.equal(wrapped.message, "Node failed");
  assert.equal(readWorkflowErrorMessage(serializeWorkflowError(wrapped)), "boom");
});
