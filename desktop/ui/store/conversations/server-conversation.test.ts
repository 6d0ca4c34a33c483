import assert from "node:assert/strict";
import { test } from "node:test";
import { apiClient } from "../../server/index.ts";
import { openConversation, readOpenPlace, useDesktopStore } from "../index.ts";
import { findConversation } from "./place.ts";

/** As the server keeps it; `minute` is when it began. */
function createRun(minute: number, message: string, said: string, more = {}) {
  const time = `2026-05-01T10:0${minute}:00.000Z`;
  const items = said ? [{ id: said, title: "", content: said, contentType: "markdown" }] : [];
  const report = {
    runId: `run-${minute}`,
    workflowName: "p",
    status: "success",
    startedAt: time,
    endedAt: time,
    durationMs: 0,
    nodes: [],
    outputs: [{ order: 1, nodeName: "say", output: { errCode: 0, errMessage: "", items } }],
  };
  const args = message ? ["--message", message] : ["--way", "home"];
  const run = { runId: report.runId, conversationId: "c", status: "success", createdAt: time };
  return { ...run, args, report, ...more };
}

test("a conversation with a server project is put together again from its runs", async (t) => {
  const waiting = { status: "waiting_for_input" };
  const runs = [
    createRun(3, "", "", waiting),
    createRun(2, "Elsewhere", "", { conversationId: "other" }),
    createRun(1, "First", "One"),
  ];
  const answer = (data: unknown) => ({ errCode: 0, errMessage: "", data }) as any;
  t.mock.method(apiClient, "listRunsPage", async () => answer({ items: runs }));
  t.mock.method(apiClient, "getRun", async (_: string, id: string) =>
    answer(runs.find(({ runId }) => runId === id)),
  );
  useDesktopStore.setState({ selectedWorkflow: "p", selectedProjectSource: "server" });

  assert.equal(await openConversation("c"), true);
  const session = findConversation(readOpenPlace(), "c")!;
  const said = session.messages.map(({ content, items = [] }) => items[0]?.content ?? content);
  assert.deepEqual(said, ["First", "One", "--way home", ""]);
  assert.deepEqual([session.title, session.activeRunId], ["First", "run-3"]);

  runs.push(createRun(4, "Now", "", { conversationId: "other", status: "running" }));
  assert.equal(await openConversation("other"), false, "nobody tells how its last run ends");
});
