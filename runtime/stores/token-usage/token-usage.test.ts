/*
 * Tests token counting from the single report up to totals that runs share. Reported shapes are
 * read and normalized, stored totals are read back, and then several runs report at once into one
 * temporary folder. The last test goes on to resume a run from its earlier total.
 */
import assert from "node:assert/strict";
import { test } from "node:test";
import { createTemporaryFolder } from "@orvanta/testing/folders";

import { createLocalWorkflowKVStore, createWorkflowKVContext } from "../key-values/index.ts";
import {
  createWorkflowTokenUsageContext,
  normalizeTokenUsage,
  readStoredTokenUsageAggregate,
  readTokenUsageReportInput,
  type TokenUsageAggregate,
  type WorkflowTokenUsageContextOptions,
} from "./index.ts";

/**
 * Expected results are laid over these zeros, so each case names only the counts that differ.
 */
const nothing = {
  inputTokens: 0,
  outputTokens: 0,
  totalTokens: 0,
  reasoningTokens: 0,
  cachedInputTokens: 0,
  cacheCreationTokens: 0,
};

test("counts are read from whatever a vendor calls them", () => {
  // The first name that holds a finite number wins, even with 0, so `promptTokens: 7` is ignored
  // beside `inputTokens: 0`. Fractions are cut and negatives raised to 0: 3.9 and -2 give a total
  // of 3. Without a reported total, reasoning tokens are added too: 4 + 2 = 6.
  for (const [usage, counts] of [
    [
      { promptTokens: 10, completion_tokens: 5 },
      { inputTokens: 10, outputTokens: 5, totalTokens: 15 },
    ],
    [{ inputTokens: 0, promptTokens: 7 }, {}],
    [
      { inputTokens: 3.9, outputTokens: -2 },
      { inputTokens: 3, totalTokens: 3 },
    ],
    [
      {
        input_tokens: 100,
        output_tokens: 20,
        cache_read_input_tokens: 80,
        cache_creation_input_tokens: 10,
      },
      {
        inputTokens: 100,
        outputTokens: 20,
        totalTokens: 120,
        cachedInputTokens: 80,
        cacheCreationTokens: 10,
      },
    ],
    [
      { total_tokens: 9, inputTokenDetails: { cacheReadTokens: 5, cacheWriteTokens: "1" } },
      { totalTokens: 9, cachedInputTokens: 5 },
    ],
    [
      { output_tokens: 4, output_token_details: { reasoning_tokens: 2 } },
      { outputTokens: 4, reasoningTokens: 2, totalTokens: 6 },
    ],
  ]) {
    const input = readTokenUsageReportInput(usage);
    assert.deepEqual(normalizeTokenUsage(input!), { ...nothing, ...counts });
  }
  // None of these holds a finite number under a known name; the string "1" isn't one. The metadata
  // alone doesn't make a report.
  for (const usage of [undefined, [1], {}, { inputTokens: "1", inputTokenDetails: 4 }]) {
    assert.equal(readTokenUsageReportInput(usage, { nodeName: "llm" }), undefined);
  }
  // A zero is a count that was found, so there is a report, although recording it later changes
  // nothing.
  assert.deepEqual(readTokenUsageReportInput({ totalTokens: 0 }, { nodeName: "llm" }), {
    nodeName: "llm",
    totalTokens: 0,
  });
});

test("a stored total goes on when it has the form of one", () => {
  // The count that is taken out here has to come back as 0.
  const { cacheCreationTokens, ...older } = { ...nothing, calls: 2 };
  assert.deepEqual(readStoredTokenUsageAggregate(older), { ...older, cacheCreationTokens });
  assert.equal(readStoredTokenUsageAggregate({ ...older, calls: "2" }), undefined);
  assert.equal(readStoredTokenUsageAggregate({ ...older, updatedAt: 5 }), undefined);
});

test("runs at once count every call, each for itself and all together", async (t) => {
  const rootDir = createTemporaryFolder(t);
  const updates: TokenUsageAggregate[] = [];
  const startRun = (runId: string, options: Partial<WorkflowTokenUsageContextOptions>) => {
    const { conversationId } = options;
    // Every run opens its own store on the same folder, so the shared totals meet only there.
    const store = createLocalWorkflowKVStore({ rootDir });
    const kv = createWorkflowKVContext({ store, workflowName: "demo", conversationId });
    const definition = { enabled: true };
    const onUpdate = (usage: TokenUsageAggregate) => updates.push(usage);
    // The options come last, so the undefined `definition` of the silent run replaces the enabled
    // one.
    const run = { definition, kv, workflowName: "demo", runId, onUpdate, ...options };
    return { kv, tokenUsage: createWorkflowTokenUsageContext(run) };
  };
  const chat = startRun("run/1", { conversationId: "c" });
  const batch = startRun("run 2", {});
  const silent = startRun("run 3", { definition: undefined });

  const call = { inputTokens: 2, outputTokens: 1, modelId: " m ", nodeName: " " };
  // All five reports start before any is awaited. A run takes its sequence number before its first
  // `await`, so the two calls of the chat are numbered in the order they were made.
  const [first, unused, second] = await Promise.all([
    chat.tokenUsage.report(call),
    chat.tokenUsage.report({ totalTokens: 0 }),
    chat.tokenUsage.report(call),
    batch.tokenUsage.report(call),
    silent.tokenUsage.report(call),
  ]);

  // An empty report returns before it is counted, which is why the next call is number 2 and not
  // 3.
  assert.equal(unused, undefined);
  assert.deepEqual([first?.id, second?.id], ["run/1.1", "run/1.2"]);
  // Two updates come from the chat and one from the batch.
  assert.equal(updates.length, 3);
  assert.deepEqual(silent.tokenUsage.getRunUsage(), { ...nothing, calls: 0 });
  const { updatedAt, ...usage } = chat.tokenUsage.getRunUsage();
  assert.deepEqual(usage, {
    ...nothing,
    inputTokens: 4,
    outputTokens: 2,
    totalTokens: 6,
    calls: 2,
  });
  assert.equal(updatedAt, second?.createdAt);

  const readCalls = async (namespace: typeof chat.kv.workflow) =>
    readStoredTokenUsageAggregate(await namespace.getValue("tokenUsage.total"))?.calls;
  // Both runs belong to "demo", so everything and the workflow each count 3 calls. Only the chat
  // has a conversation, with its 2.
  assert.deepEqual(
    [
      await readCalls(chat.kv),
      await readCalls(chat.kv.workflow),
      await readCalls(chat.kv.conversation),
    ],
    [3, 3, 2],
  );
  // An answer starts the run again.
  const earlierUsage = chat.tokenUsage.getRunUsage();
  // The earlier total holds 2 calls, so numbering goes on at 3 and no id is used twice. The tokens
  // go on as well: 6 + 3 = 9.
  const { tokenUsage } = startRun("run/1", { conversationId: "c", earlierUsage });
  assert.equal((await tokenUsage.report(call))?.id, "run/1.3");
  assert.equal(tokenUsage.getRunUsage().totalTokens, 9);
  // The slash is replaced in the key only; the entry keeps the run's id as it was. The blank
  // `nodeName` is gone, and " m " has lost its spaces.
  assert.deepEqual(await chat.kv.conversation.getValue("tokenUsage.entry.run_1.2"), {
    id: "run/1.2",
    workflowName: "demo",
    runId: "run/1",
    conversationId: "c",
    sequence: 2,
    createdAt: second?.createdAt,
    ...nothing,
    inputTokens: 2,
    outputTokens: 1,
    totalTokens: 3,
    modelId: "m",
  });
});
