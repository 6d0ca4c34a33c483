/*
 * Checks the order of the output column when answers have to be placed among the outputs of nodes,
 * by request id or by time.
 */
import assert from "node:assert/strict";
import { test } from "node:test";
import type { LocalRunRecord } from "../../model/runs/index.ts";
import { createRunOutputBlocks } from "./output-blocks.ts";

test("an answer stands where the run has asked, also one that no node has asked for", () => {
  const at = (second: number) => `2026-12-30T10:00:0${second}.000Z`;
  const say = (nodeOrder: number) => ({ order: nodeOrder, nodeOrder, output: { items: [] } });
  const answer = (requestId: string, second: number) => ({
    requestId,
    request: { createdAt: at(second) },
  });
  // Node 2 holds the id "question", so that answer gets order 2. No node holds "tool": at second 4
  // node 3 was the last to begin, which gives 3.5. "first" comes before every node and gets 0.5.
  const run = {
    report: {
      nodes: [
        { order: 1, startedAt: at(1) },
        { order: 2, startedAt: at(2), output: { requestId: "question" } },
        { order: 3, startedAt: at(3) },
        { order: 4, startedAt: at(5) },
      ],
      outputs: [say(1), say(3), say(4)],
      resolvedUserInputs: [answer("question", 2), answer("tool", 4), answer("first", 0)],
    },
  } as unknown as LocalRunRecord;
  assert.deepEqual(
    createRunOutputBlocks(run).map(({ key }) => key),
    [
      "resolved-first",
      "output-1-1",
      "resolved-question",
      "output-3-3",
      "resolved-tool",
      "output-4-4",
    ],
  );
});
