/*
 * Checks how runs become tasks, how live runs join the stored ones, and how a task's texts are
 * made. The cases build their runs with one helper, whose ids and times follow from a minute, so
 * the expected order can be read off the numbers. Everything runs on plain objects, without a page
 * or a host.
 */
import assert from "node:assert/strict";
import { test } from "node:test";
import { initI18n } from "@orvanta/shared/i18n";
import { addLiveTasks, createLiveTasksSelector } from "./live-tasks.ts";
import { findConversationTitles, formatRunCreatedAt, formatTaskDuration } from "./task-texts.ts";
import { collapseRecentRunTasks, type LiveRunTask, type RecentRunTask } from "./tasks.ts";

// The texts compared below, such as "Unknown time", are the English ones.
initI18n({ preference: "en" });

/** `minute` is when it began, and its id. */
function createTask(minute: number, more: Partial<LiveRunTask> = {}): LiveRunTask {
  // A finished local run that is not yet stored; a case states only what differs.
  return {
    source: "local",
    workflowId: "p",
    runId: `run-${minute}`,
    workflowName: "p",
    status: "success",
    createdAt: `2026-05-01T12:${String(minute).padStart(2, "0")}:00.000Z`,
    isStored: false,
    ...more,
  };
}

const nightly = { scheduleId: "s", scheduleName: "Nightly", runCount: 5, failedCount: 2 };
const running = { status: "running" };

test("runs of a conversation or a schedule make one task, shown by the newest of them", () => {
  // Out of order and with blanks around the id: the key trims it, and the sort has to find minute
  // 3 as the newest.
  const runs = [1, 3, 2].map((minute) => createTask(minute, { conversationId: " c " }));
  // The second has the same conversation id in another project, so it stays a task of its own.
  const others = [createTask(4), createTask(5, { workflowId: "q", conversationId: "c" })];
  const ids = collapseRecentRunTasks([...runs, ...others]).map(({ runId }) => runId);
  assert.deepEqual(ids, ["run-5", "run-4", "run-3"]);
});

test("runs that the page follows stand among the stored tasks, each once", () => {
  // One stored task meets one live run in each case. A new run of the schedule makes 5 runs into 6
  // and leaves 2 failures. When the failed run itself is running again, the runs stay 5 and its
  // own failure is taken off, 2 - 1 = 1. An older run that is already stored adds nothing.
  const cases: [stored: RecentRunTask, live: LiveRunTask, shown: string[]][] = [
    [createTask(1), createTask(2, running), ["run-2 running", "run-1 success"]],
    [createTask(1, running), createTask(1), ["run-1 success"]],
    // Another page holds it.
    [createTask(1), createTask(2, { ...running, isStored: true }), ["run-1 success"]],
    [
      createTask(1, { conversationId: "c" }),
      createTask(2, { ...running, conversationId: "c", isStored: true }),
      ["run-2 running"],
    ],
    [createTask(1, nightly), createTask(2, { ...running, ...nightly }), ["run-2 running 6 2"]],
    [
      createTask(1, { ...nightly, status: "failed" }),
      createTask(1, { ...running, ...nightly }),
      ["run-1 running 5 1"],
    ],
    // The list has counted it before it ended.
    [createTask(2, nightly), createTask(1, { ...nightly, isStored: true }), ["run-2 success 5 2"]],
  ];
  for (const [stored, live, expected] of cases) {
    const { tasks, newCount } = addLiveTasks([stored], [live]);
    const shown = tasks.map(({ runId, status, runCount, failedCount }) =>
      [runId, status, runCount, failedCount].filter((part) => part !== undefined).join(" "),
    );
    assert.deepEqual(shown, expected);
    // Each case starts with one stored task, so only a further entry counts as new; a merged or
    // omitted run gives 0.
    assert.equal(newCount, expected.length - 1);
  }
});

test("what a run prints changes nothing; a run that has ended stays until the list is read again", () => {
  const run = { ...createTask(1, running), report: {} };
  // Each call gets a fresh selector unless one is passed in, since a selector remembers its last
  // result.
  const select = (runs: object[], selectTasks = createLiveTasksSelector(0)) =>
    selectTasks({ localRunRecords: { p: runs } } as never);
  const selectTasks = createLiveTasksSelector(0);
  const tasks = select([run], selectTasks);
  assert.equal(tasks.length, 1);
  // Compares identity, not content: the same array has to come back, or output alone would draw
  // the list again.
  assert.equal(select([{ ...run, stdout: "more" }], selectTasks), tasks);
  // Began at 12:01:00 and took 60,000 ms, so it ended at 12:02:00. A list read at 12:01:30 can't
  // have its end and the run stays; one read at 12:02:30 makes it drop out.
  const ended = { ...run, status: "success", durationMs: 60_000 };
  const endedSince = (time: string) =>
    select([ended], createLiveTasksSelector(Date.parse(`2026-05-01T${time}Z`)));
  assert.equal(endedSince("12:01:30")[0]!.status, "success");
  assert.deepEqual(endedSince("12:02:30"), []);
});

test("a task of a conversation is called what the user wrote", () => {
  // Joins the two sides: it shares `r2` with the second question and `run-1` with the task.
  const answer = { role: "assistant", content: "", requestId: "r2", runId: "run-1" };
  const messages = [
    { role: "user", content: "First", requestId: "r1" },
    { role: "user", content: " Second ", requestId: "r2" },
    answer,
  ];
  const sessions = [{ conversationId: "c", title: " Talk ", messages }];
  const conversations = { p: { sessions } } as never;
  const find = (runId: string) =>
    findConversationTitles(conversations, createTask(1, { runId, conversationId: "c" }));
  assert.deepEqual(find("run-1"), { run: "Second", conversation: "Talk" });
  // No message belongs to this run, yet the conversation still gives its title.
  assert.deepEqual(find("run-2"), { run: undefined, conversation: "Talk" });
});

test("times and durations are as short as they can be", () => {
  // Values on both sides of the limits: 89,900 ms is 1.498 minutes and rounds to 1, 90,000 ms is
  // 1.5 and rounds to 2.
  const durations = [0, 999, 1500, 59_999, 89_900, 90_000].map((durationMs) =>
    formatTaskDuration(createTask(1, { durationMs })),
  );
  assert.deepEqual(durations, [undefined, "999ms", "1.5s", "60.0s", "1min", "2min"]);
  // Dates are built from local parts, so the expected texts hold in any time zone. Months count
  // from 0: 2 is March.
  const now = new Date(2026, 4, 1);
  assert.equal(formatRunCreatedAt(new Date(2026, 2, 3, 4, 5).toISOString(), now), "03-03 04:05");
  const lastYear = new Date(2025, 11, 31, 23, 59).toISOString();
  assert.equal(formatRunCreatedAt(lastYear, now), "2025-12-31 23:59");
  assert.equal(formatRunCreatedAt("never", now), "Unknown time");
});
