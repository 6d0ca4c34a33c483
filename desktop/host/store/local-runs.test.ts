import assert from "node:assert/strict";
import { describe, test, type TestContext } from "node:test";
import { fileReference, NOON, openTestStore } from "./store.testing.ts";
import type { LocalRunRecord, LocalRunReport } from "./types.ts";

const minutesAfterNoon = (minutes: number) =>
  new Date(Date.parse(NOON) + minutes * 60_000).toISOString();

/** A report is more than these tests need; the store takes any. */
const reportOf = (report: object) => report as LocalRunReport;

const queuedFiles = ({ query }: ReturnType<typeof openTestStore>) =>
  query("SELECT file_id FROM migration_file_cleanup ORDER BY file_id").map((row) => row.file_id);

test("a run reads back as it was stored, its report only where it is asked for", (t) => {
  const { store } = openTestStore(t);
  const run = {
    runId: "r",
    workflowName: "Writer",
    target: "dev",
    resolvedTarget: "local",
    args: ["--tone", "dry"],
    status: "success",
    createdAt: NOON,
    durationMs: 12,
    exitCode: 0,
    stdout: "out",
    stderr: "",
    report: reportOf({ outputs: [{ output: "x".repeat(2000) }, { output: "x".repeat(2000) }] }),
    addedLater: { any: "field" },
  };
  const stored = { ...run, localReportStored: true };
  assert.deepEqual(store.upsertLocalRunRecord("w", { ...run, clientRequestId: "page" }), stored);
  assert.deepEqual(store.getLocalRunRecord("w", "r"), stored);
  assert.equal(store.getLocalRunStorageReport("w", "r")!.report.mode, "compact");

  const summary = { ...stored, report: null, reportHydrated: false };
  assert.deepEqual(store.listLocalRunRecords("w"), [summary]);
  assert.deepEqual(store.readSnapshot().localRunRecords, { w: [summary] });
  assert.throws(() => store.upsertLocalRunRecord("w", summary as LocalRunRecord), {
    message: "Cannot persist a local run summary without its report.",
  });
  assert.equal(store.getLocalRunRecord("other", "r"), null);
});

test("a list of runs reads no long logs, also of runs that an older version has stored", (t) => {
  const { store, query } = openTestStore(t);
  const stdout = "A line.\n".repeat(20_000);
  const read = (runId: string) => store.getLocalRunRecord("w", runId)!.stdout;
  store.upsertLocalRunRecord("w", { runId: "new", stdout });
  store.upsertLocalRunRecord("w", { runId: "old" });
  const old = "json_set(summary_json, '$.stdout', ?)";
  query(`UPDATE local_runs SET summary_json = ${old} WHERE run_id = 'old'`, stdout);
  assert.deepEqual([read("new"), read("old")], [stdout, stdout]);
  assert.deepEqual(
    store.listLocalRunRecords("w").map((run) => run.stdout),
    ["", ""],
  );
  assert.deepEqual([read("new"), read("old")], [stdout, stdout]);
  const [longest] = query("SELECT max(length(summary_json)) AS length FROM local_runs");
  assert.ok((longest!.length as number) < 1000);

  store.rebindWorkflowId("w", "v");
  assert.equal(store.getLocalRunLogs("v", "old")!.stdout, stdout);
  store.deleteLocalRunRecord("v", "old");
  store.upsertLocalRunRecord("v", { runId: "new", stdout: "Short." });
  assert.deepEqual(query("SELECT count(*) AS count FROM local_run_logs"), [{ count: 0 }]);
});

test("a record that lacks its fields is completed", (t) => {
  const { store } = openTestStore(t);
  const run = store.upsertLocalRunRecord("w", {
    runId: " ",
    createdAt: "soon",
    args: [1] as never,
  });
  assert.match(run.runId, /^local-[0-9a-z]+$/);
  assert.ok(Math.abs(Date.parse(run.createdAt) - Date.now()) < 60_000);
  const { workflowName, args, status, durationMs, stdout, report } = run;
  assert.deepEqual(
    { workflowName, args, status, durationMs, stdout, report },
    { workflowName: "w", args: ["1"], status: "failed", durationMs: 0, stdout: "", report: null },
  );
});

test("a workflow keeps its newest 100 runs, and the files of the others are queued", (t) => {
  const context = openTestStore(t);
  const { store } = context;
  const file = fileReference("old");
  for (let index = 0; index <= 101; index += 1) {
    store.upsertLocalRunRecord("w", {
      runId: `run-${String(index).padStart(3, "0")}`,
      createdAt: minutesAfterNoon(Math.max(index, 1)),
      args: index === 0 ? [JSON.stringify([file])] : [],
    });
  }
  const kept = store.listLocalRunRecords("w", 500).map((run) => run.runId);
  // The first two are of the same time: the smaller id goes first.
  assert.deepEqual([kept.length, kept[0], kept.at(-1)], [100, "run-101", "run-002"]);
  assert.deepEqual(queuedFiles(context), [file.id]);
  assert.deepEqual(
    [0, 2.5, NaN, undefined].map((limit) => store.listLocalRunRecords("w", limit).length),
    [1, 3, 1, 20],
  );
});

test("schedules push out neither the user's runs nor the last ones of a schedule that seldom runs", (t) => {
  const { store } = openTestStore(t);
  for (const id of ["often", "monthly", "deleted"]) {
    store.createWorkflowSchedule({
      id,
      workflowId: "w",
      name: id,
      enabled: false,
      resolvedTarget: "dev",
      entrypointId: "main",
      timezone: "UTC",
      trigger: { kind: "cron", expression: "0 8 1 * *" },
      paramValues: {},
      createdByUserId: "local-user",
      createdAt: NOON,
      updatedAt: NOON,
    });
  }
  let minutes = 0;
  const addRuns = (count: number, name: string, fields: Partial<LocalRunRecord> = {}) => {
    for (let index = 1; index <= count; index += 1) {
      const createdAt = minutesAfterNoon((minutes += 1));
      store.upsertLocalRunRecord("w", { runId: `${name} ${index}`, createdAt, ...fields });
    }
  };
  const ofSchedule = (scheduleId: string) => ({ source: "schedule" as const, scheduleId });
  addRuns(1, "by hand");
  addRuns(14, "monthly", ofSchedule("monthly"));
  addRuns(1, "deleted", ofSchedule("deleted"));
  store.deleteWorkflowSchedule("w", "deleted");
  addRuns(101, "often", ofSchedule("often"));
  const isKept = (runId: string) => store.getLocalRunRecord("w", runId) !== null;
  const runIds = ["by hand 1", "monthly 2", "monthly 3", "deleted 1", "often 1", "often 2"];
  assert.deepEqual(runIds.filter(isKept), ["by hand 1", "monthly 3", "often 2"]);
  const listed = store.listLocalRunRecords("w", 2).map(({ runId }) => runId);
  assert.deepEqual(listed, ["often 101", "often 100", "by hand 1"]);
});

test("however many runs follow, none is cut off that waits, goes on or has only just ended", (t) => {
  const { store } = openTestStore(t);
  const asks = { runId: "asks", status: "waiting_for_input", createdAt: NOON };
  const works = { runId: "works", status: "running", createdAt: NOON };
  for (const run of [asks, works]) store.upsertLocalRunRecord("w", run);
  const addRuns = (from: number, count: number) => {
    for (let index = from; index < from + count; index += 1) {
      store.upsertLocalRunRecord("w", { runId: `${index}`, createdAt: minutesAfterNoon(index) });
    }
  };
  addRuns(1, 110);
  const ids = () => store.readSnapshot().localRunRecords.w!.map(({ runId }) => runId);
  assert.deepEqual(ids().slice(19), ["91", "works", "asks"]);
  store.upsertLocalRunRecord("w", { ...works, status: "success", durationMs: 110 * 60_000 });
  assert.deepEqual(ids().slice(19), ["91", "asks"]);
  assert.ok(store.getLocalRunRecord("w", "works"));
  addRuns(111, 100);
  assert.equal(store.getLocalRunRecord("w", "works"), null);
});

describe("live snapshots", () => {
  const cases: [stored: string | undefined, isAccepted: boolean][] = [
    [undefined, true],
    ["running", true],
    ["waiting_for_input", true],
    ["success", false],
    ["timed_out", false],
  ];
  for (const [stored, isAccepted] of cases) {
    test(`${isAccepted ? "replace" : "never replace"} a run that is ${stored ?? "new"}`, (t) => {
      const { store } = openTestStore(t);
      if (stored) store.upsertLocalRunRecord("w", { runId: "r", status: stored });
      const live = { runId: "r", status: "running", stdout: "live" };
      assert.equal(store.upsertLiveLocalRunRecord("w", live), isAccepted);
      assert.equal(store.getLocalRunRecord("w", "r")!.stdout, isAccepted ? "live" : "");
    });
  }
});

test("a snapshot from before a question does not take it back", (t) => {
  const { store } = openTestStore(t);
  const pendingUserInput = { requestId: "q", nodeName: "ask", title: "?" } as never;
  store.upsertLocalRunRecord("w", { runId: "r", status: "waiting_for_input", pendingUserInput });
  const live = { runId: "r", status: "running" };
  assert.equal(store.upsertLiveLocalRunRecord("w", live), false);
  const resolvedUserInputs = [{ requestId: "q" }] as never;
  assert.equal(store.upsertLiveLocalRunRecord("w", { ...live, resolvedUserInputs }), true);
});

describe("runs that were left open", () => {
  function openRuns(t: TestContext) {
    const { store, query } = openTestStore(t);
    const schedule = { source: "schedule" as const, status: "running" };
    const pendingUserInput = { requestId: "q", nodeName: "ask", title: "?" } as never;
    const asks = { status: "waiting_for_input", pendingUserInput };
    const runs: Partial<LocalRunRecord>[] = [
      { runId: "asks", ...asks },
      { runId: "asked a month ago", ...asks, createdAt: minutesAfterNoon(2 - 30 * 24 * 60) },
      { runId: "asks in a conversation", ...asks, conversationId: "c", stderr: "own words" },
      { runId: "done", status: "success" },
      { runId: "scheduled", ...schedule },
      { runId: "scheduled and asks", ...schedule, status: "waiting_for_input" },
      {
        runId: "started later",
        status: "running",
        report: reportOf({ startedAt: minutesAfterNoon(1) }),
      },
      { runId: "unreadable", status: "running" },
    ];
    for (const run of runs) store.upsertLocalRunRecord("w", { createdAt: NOON, ...run });
    query("UPDATE local_runs SET report_json = '{}' WHERE run_id = 'unreadable'");
    const interrupted = () =>
      store
        .listLocalRunRecords("w")
        .filter((run) => run.interrupted)
        .map((run) => run.runId)
        .sort();
    return { store, interrupted };
  }

  test("are marked unless they can be answered, but scheduled ones only on request", (t) => {
    const { store, interrupted } = openRuns(t);
    assert.equal(store.recoverInterruptedLocalRuns(minutesAfterNoon(2)), 3);
    const lost = ["asked a month ago", "asks in a conversation", "started later"];
    assert.deepEqual(interrupted(), lost);
    assert.equal(store.recoverInterruptedLocalRuns(NOON, { includeScheduledRuns: true }), 1);
    assert.deepEqual(interrupted(), [...lost, "scheduled"].sort());
  });

  test("end with the time and the reason of the interruption", (t) => {
    const { store } = openRuns(t);
    store.recoverInterruptedLocalRuns(minutesAfterNoon(2));
    const reason = "Run interrupted before a final response was saved.";
    const { status, exitCode, durationMs, stderr, report } = store.getLocalRunRecord(
      "w",
      "started later",
    )!;
    assert.deepEqual([status, exitCode, durationMs, stderr], ["aborted", 499, 60_000, reason]);
    assert.deepEqual(report, {
      startedAt: minutesAfterNoon(1),
      status: "aborted",
      endedAt: minutesAfterNoon(2),
      durationMs: 60_000,
      runner: { exitCode: 499, stderr: reason },
    });
    assert.equal(store.getLocalRunRecord("w", "asks in a conversation")!.stderr, "own words");
  });
});

describe("recent tasks", () => {
  test("are schedules, conversations and single runs, each with its newest run", (t) => {
    const { store, query } = openTestStore(t);
    const schedule = { source: "schedule" as const, scheduleId: " s ", scheduleName: " Daily " };
    const runs: [workflowId: string, run: Partial<LocalRunRecord>][] = [
      ["w", { runId: "s1", ...schedule, status: "failed" }],
      ["w", { runId: "s2", ...schedule, status: "timed_out", conversationId: "c" }],
      ["w", { runId: "s3", ...schedule, status: "aborted" }],
      ["w", { runId: "c1", conversationId: "c", status: "failed" }],
      ["w", { runId: "c2", conversationId: "c" }],
      ["w", { runId: "no schedule", ...schedule, scheduleId: " ", conversationId: "c" }],
      ["other", { runId: "same conversation id", conversationId: "c" }],
      ["w", { runId: "single" }],
      ["w", { runId: "damaged" }],
    ];
    runs.forEach(([workflowId, run], index) =>
      store.upsertLocalRunRecord(workflowId, { ...run, createdAt: minutesAfterNoon(index) }),
    );
    query("UPDATE local_runs SET summary_json = '{' WHERE run_id = 'damaged'");

    const page = store.listRecentLocalRunTasks();
    assert.equal(page.total, 4);
    assert.deepEqual(
      page.items.map(({ runId, scheduleId, scheduleName, runCount, failedCount }) => [
        runId,
        scheduleId,
        scheduleName,
        runCount,
        failedCount,
      ]),
      [
        ["single", undefined, undefined, undefined, undefined],
        ["same conversation id", undefined, undefined, undefined, undefined],
        ["no schedule", undefined, undefined, undefined, undefined],
        ["s3", "s", "Daily", 3, 2],
      ],
    );
    const ids = (options: { limit?: number; offset?: number }) =>
      store.listRecentLocalRunTasks(options).items.map((task) => task.runId);
    assert.deepEqual(ids({ limit: 2, offset: 2.7 }), ["no schedule", "s3"]);
    assert.deepEqual(ids({ limit: 1, offset: -5 }), ["single"]);
    assert.deepEqual(store.listRecentLocalRunTasks({ offset: 10 }), { total: 4, items: [] });
  });

  test("of an empty store are none", (t) => {
    assert.deepEqual(openTestStore(t).store.listRecentLocalRunTasks(), { total: 0, items: [] });
  });
});

test("runs of one id in two workflows keep their files apart", (t) => {
  const context = openTestStore(t);
  const { store, query } = context;
  const [first, second] = [fileReference("first"), fileReference("second")];
  store.upsertLocalRunRecord("a", { runId: "r", args: [JSON.stringify(first)] });
  store.upsertLocalRunRecord("b", { runId: "r", args: [JSON.stringify(second)] });
  const refs = () => query("SELECT workflow_id, file_id FROM file_refs ORDER BY workflow_id");
  assert.deepEqual(refs(), [
    { workflow_id: "a", file_id: first.id },
    { workflow_id: "b", file_id: second.id },
  ]);
  assert.equal(store.deleteLocalRunRecord("b", "r"), true);
  assert.equal(store.deleteLocalRunRecord("b", "r"), false);
  assert.deepEqual(refs(), [{ workflow_id: "a", file_id: first.id }]);
  assert.deepEqual(queuedFiles(context), [second.id]);
});
