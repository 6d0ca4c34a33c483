/*
 * Tests how the runs of a conversation are collected from the selected run, the local records and
 * the history. The runs differ in how they belong to the conversation, and one of them is known
 * from three places, so the test covers finding, ordering and merging at once.
 */
import assert from "node:assert/strict";
import { test } from "node:test";
import type { ConversationSession } from "../../../model/conversations/index.ts";
import { createLiveLocalRunRecord, summarizeRunRecord } from "../../../model/runs/index.ts";
import { collectConversationRunRecords, createSummaryRunRecord } from "./conversation-runs.ts";

test("the runs of a conversation are found by its messages and by what they say of themselves", () => {
  const createRun = (runId: string, second: number, more = {}) => ({
    ...createLiveLocalRunRecord({
      runId,
      workflowName: "duck",
      startedAt: `2026-05-01T14:00:0${second}Z`,
    }),
    ...more,
  });
  // Only "answer" is named by a message; the second message has no run and must do no harm.
  const session = {
    conversationId: "c",
    messages: [{ runId: "answer" }, {}],
  } as ConversationSession;
  const answer = createRun("answer", 1);
  // Same id as the local record and the summary, but with more output, to show which copy wins.
  const selectedRun = { ...answer, stdout: "more" };
  const ofConversation = createRun("own", 2, { conversationId: "c", exitCode: 2 });
  const external = createRun("external", 3, { external: { conversationId: "c" } });
  const known = {
    selectedRun,
    localRunRecords: [answer, createRun("other", 4, { conversationId: "d" })],
    summaries: [external, ofConversation, answer]
      .map(summarizeRunRecord)
      .map(createSummaryRunRecord),
  };

  // The start seconds 3, 2 and 1 give the order, newest first. "other" belongs to conversation "d"
  // and is left out.
  const runs = collectConversationRunRecords(session, known);
  assert.deepEqual(
    runs.map(({ runId }) => runId),
    ["external", "own", "answer"],
  );
  // Compares by identity: the selected record itself must come through, not a copy.
  assert.equal(runs[2], selectedRun);
  assert.equal(runs[1]!.report.runner?.exitCode, 2);
  assert.deepEqual(collectConversationRunRecords(undefined, known), []);
});
