/*
 * Checks the namespaces of a context against a store in memory that has only the two required
 * methods. Because this store records its writes, the tests can see which identity, value and
 * source reach it, and that refused input does not get that far. Optional members are added to it
 * one at a time to show that namespaces mirror them. The last test covers the context that stands
 * in when no store is given.
 */
import assert from "node:assert/strict";
import { test } from "node:test";

import type { JsonValue } from "@orvanta/shared/json";

import {
  createUnavailableWorkflowPersistentValueContext,
  createWorkflowKVContext,
  createWorkflowKVNamespace,
  createWorkflowPersistentValueContext,
} from "./index.ts";
import type { WorkflowKVNamespaceInput, WorkflowKVStore } from "./index.ts";

/** The least that an embedding program may bring. */
function createPlainStore() {
  // Holds writes only; reads leave no trace here.
  const calls: unknown[] = [];
  const values = new Map<string, JsonValue>();
  const store: WorkflowKVStore = {
    async getValue(input) {
      // The JSON text of the identity is the map key, so a value is found again only if reading
      // and writing pass the same fields in the same order.
      return values.get(JSON.stringify(input));
    },
    async setValue({ value, source, ...input }) {
      calls.push({ input, value, source });
      values.set(JSON.stringify(input), value as JsonValue);
    },
  };
  return { store, calls };
}

const source = { workflowName: "notes", runId: "run-1" };

test("each namespace of a context names its values, trimmed and with the writer", async () => {
  const { store, calls } = createPlainStore();
  const kv = createWorkflowKVContext({
    store,
    workflowName: " notes ",
    conversationId: "talk",
    source,
  });
  await kv.setValue(" a b ", 1);
  await kv.workflow.setValue("c", 2);
  await kv.conversation.setValue("d", 3);
  assert.deepEqual(calls, [
    { input: { scope: "global", key: "a b" }, value: 1, source },
    { input: { scope: "workflow", workflowName: "notes", key: "c" }, value: 2, source },
    {
      input: { scope: "conversation", workflowName: "notes", conversationId: "talk", key: "d" },
      value: 3,
      source,
    },
  ]);
  assert.equal(await kv.getValue("a b"), 1);
  // This store has no updateValue, so the namespace reads 1, computes 2 and writes it with
  // setValue.
  assert.equal(await kv.updateValue("a b", (current) => Number(current) + 1), 2);
  assert.equal(await kv.getValue("a b"), 2);
});

test("what a store can't do atomically, its namespaces don't offer", () => {
  const { store } = createPlainStore();
  // Runs the operation at once. Only the presence of the function matters to this test.
  const lock = async <T>(_namespace: unknown, operation: () => T | Promise<T>) => operation();
  // The first three members are getValue, setValue and updateValue, which each namespace has.
  // Cutting them off leaves the optional ones, in the order in which they were added.
  const names = (extra: Partial<WorkflowKVStore>) =>
    Object.keys(createWorkflowKVNamespace({ ...store, ...extra }, { scope: "global" })).slice(3);
  assert.deepEqual(names({}), []);
  assert.deepEqual(names({ withNamespaceLock: lock, withNamespaceReadLock: lock }), [
    "withLock",
    "withReadLock",
  ]);
  assert.deepEqual(names({ executeNamespaceMutation: async () => {} }), ["executeMutation"]);
});

test("bad input is refused before the store is touched", async () => {
  const { store, calls } = createPlainStore();
  const kv = createWorkflowKVContext({ store, workflowName: "notes" });
  const unknownScope = { scope: "user" } as unknown as WorkflowKVNamespaceInput;
  // Each case breaks one rule, except setValue("", undefined), which breaks two: the value is
  // checked before the key, so the message is about the value. The incomplete contexts are built
  // without complaint and fail only when used.
  const cases: [() => Promise<unknown>, string | RegExp][] = [
    [() => kv.getValue("  "), "Workflow KV key must be a non-empty string."],
    [() => kv.setValue("", undefined), "Workflow KV value cannot be undefined."],
    [() => kv.updateValue("a", () => undefined), "Workflow KV value cannot be undefined."],
    // Its JSON text is "{}", which would replace the value.
    [() => kv.updateValue("a", async () => 1), /must be JSON serializable\. .*no async function/],
    [
      () => createWorkflowKVContext({ store, workflowName: " " }).workflow.getValue("a"),
      "Workflow KV workflow scope requires a workflow name.",
    ],
    [
      () => kv.conversation.getValue("a"),
      "Workflow KV conversation scope requires a conversation id.",
    ],
    [
      () => createWorkflowKVNamespace(store, unknownScope).getValue("a"),
      "Unsupported workflow KV scope: user.",
    ],
  ];
  // Expects a rejected promise. Were a check to throw before the promise exists, assert.rejects
  // would reject with that error instead of comparing it.
  for (const [use, message] of cases) {
    await assert.rejects(use, { type: "input_validation", message });
  }
  assert.deepEqual(calls, []);
});

test("without a store every operation says what to configure", async () => {
  const context = createWorkflowPersistentValueContext({ workflowName: "notes" });
  const message = /^Workflow PersistentValue requires a configured local store/;
  // The context itself is the global namespace, so all three scopes are covered.
  for (const namespace of [context, context.workflow, context.conversation]) {
    await assert.rejects(namespace.getValue("a"), { type: "input_validation", message });
    // The operation would return 1, but withLock refuses without calling it.
    await assert.rejects(
      namespace.withLock!(() => 1),
      { message },
    );
  }
  // Absent rather than refusing, so code that looks for the member finds that it is not supported.
  assert.equal(createUnavailableWorkflowPersistentValueContext().executeMutation, undefined);
});
