/*
 * Checks how lists of run records are built, cut, merged, searched and read back from storage,
 * with small records made by the helper `run`. The first suite works on plain state objects and
 * looks at the patches that the list functions return. The second feeds half-filled stored values
 * to the normalizers and a summary to the hydrating call, whose store is a stub. The last test
 * moves the records and report states of one project id to another. No test shares changing state
 * with the next, so their order does not matter.
 */
import assert from "node:assert/strict";
import { describe, test } from "node:test";
import {
  clearLocalRunStorageReportsForRebind,
  createLiveLocalRunRecord,
  createLiveRunCachePatch,
  createPendingRunId,
  createVisibleRunPatch,
  findRuntimeEventRunRecord,
  hydrateLocalRunRecordIfNeeded,
  isRunRecordMatch,
  isStoredLocalRun,
  mergeRunSummaries,
  normalizeLocalRunRecords,
  normalizeWorkflowRunRecord,
  rebindLocalRunRecordsState,
  summarizeRunRecord,
  upsertLocalRunRecord,
  type LocalRunRecord,
} from "./index.ts";

/**
 * A greater `minute` makes a newer run, counted from the epoch, which is what the sorting tests
 * rely on. The `fields` are spread last and replace top-level keys only: a `status` given here
 * leaves the status inside `report` as it was.
 */
const run = (runId: string, minute = 0, fields: Partial<LocalRunRecord> = {}): LocalRunRecord => ({
  ...createLiveLocalRunRecord({
    runId,
    workflowName: "W",
    startedAt: new Date(minute * 60_000).toISOString(),
  }),
  ...fields,
});
/**
 * The default lets a patch without the field read as an empty list.
 */
const ids = (runs: { runId: string }[] = []) => runs.map(({ runId }) => runId);

describe("the runs of a project", () => {
  // Upserting does not sort: the new record goes in front and the others keep their order. The
  // pending entry of "q" and the old "r" go first. Then the new "r" has place 0 and the nineteen
  // "x" places 1 to 19, so "asks", "old" and "works" are all past the limit, and only the ended
  // "old" is cut.
  test("a record takes the place of its run and of its request; 20 stay, and whatever is open", () => {
    const [ended, asks] = [{ status: "success" }, { status: "waiting_for_input" }];
    const old = [
      run(createPendingRunId("q")),
      run("r"),
      ...Array.from({ length: 19 }, () => run("x", 0, ended)),
      ...[run("asks", 0, asks), run("old", 0, ended), run("works")],
    ];
    // Without the `requestId` the pending entry would stay beside the run that it became, as its
    // id differs from "r".
    const { w } = upsertLocalRunRecord({ w: old }, "w", run("r", 1), { requestId: "q" });
    assert.deepEqual(ids(w), ["r", ...Array(19).fill("x"), "asks", "works"]);
  });

  // The two kinds are counted apart. The 21 ended runs of the schedule take places 0 to 20, so the
  // last one is cut, while "r" and "own" have places 0 and 1 of their own count.
  test("those of schedules push out no others", () => {
    const ofSchedule = run("x", 0, { status: "success", source: "schedule" });
    const old = [...Array(21).fill(ofSchedule), run("own", 0, { status: "success" })];
    const { w } = upsertLocalRunRecord({ w: old }, "w", run("r", 1));
    assert.deepEqual(ids(w), ["r", ...Array(20).fill("x"), "own"]);
  });

  // The remote "a" is dropped before sorting, so its target "1.0.0" can't win. "b" began a minute
  // later and therefore comes first.
  test("of one run in both histories the local entry counts", () => {
    const [local, remote] = [run("a", 1, { target: "dev" }), run("a", 1, { target: "1.0.0" })];
    const merged = mergeRunSummaries([summarizeRunRecord(local)], [run("b", 2), remote]);
    assert.deepEqual([ids(merged), merged[1]!.target], [["b", "a"], "dev"]);
    assert.equal("report" in merged[1]!, false);
  });

  // The second record matches by its `clientRequestId`, the third by a pending id made from the
  // same request. The first has neither, and must not match just because no run id was asked for.
  test("a request finds its run before that has an id", () => {
    const records = [run("r"), run("r", 0, { clientRequestId: "q" }), run(createPendingRunId("q"))];
    const matches = records.map((record) => isRunRecordMatch(record, { requestId: "q" }));
    assert.deepEqual(matches, [false, true, true]);
  });

  // The project "v" has no list at all, which counts as not stored and does not throw.
  test("only the run itself says whether its report is stored", () => {
    const w = [run("stored", 0, { localReportStored: true }), run("live")];
    const isStored = (projectId: string, runId: string) =>
      isStoredLocalRun({ localRunRecords: { w } }, projectId, runId);
    assert.deepEqual(
      [isStored("w", "stored"), isStored("w", "live"), isStored("v", "stored")],
      [true, false, false],
    );
  });

  test("a live run shows where its user looks at it, and only there", () => {
    const [shown, live] = [run("a"), run("b", 1)];
    const state = {
      localRunRecords: { w: [shown] },
      serverRuntimeRunMemory: {},
      selectedWorkflow: "w",
      selectedProjectSource: "local" as const,
      selectedRun: shown,
      runHistory: [summarizeRunRecord(shown)],
    };
    // The project "w" is open on the local side, so its records and the history both change. "b"
    // is the newer one and stands before "a" in both.
    const patch = createLiveRunCachePatch(state, "w", live);
    assert.deepEqual(
      [ids(patch.localRunRecords?.w), ids(patch.runHistory)],
      [
        ["b", "a"],
        ["b", "a"],
      ],
    );
    // A run of a project that is not open changes the records alone; the key `runHistory` is
    // absent from the patch.
    assert.equal(createLiveRunCachePatch(state, "other", live).runHistory, undefined);
    assert.deepEqual(createVisibleRunPatch(state, live), {});
    assert.equal(createVisibleRunPatch(state, shown).selectedRun, shown);
    const nothing = { ...state, selectedRun: null };
    // With nothing selected a live run must not select itself.
    assert.deepEqual(createVisibleRunPatch(nothing, live), {});
    assert.equal(findRuntimeEventRunRecord(state, "w", { runId: "a" }), shown);
    // The selected run is a candidate whichever side is searched, so this case uses the state
    // without one. The server memory is empty, and the answer is null.
    assert.equal(findRuntimeEventRunRecord(nothing, "w", { runId: "a" }, "server"), null);
  });
});

describe("stored records", () => {
  const { report } = run("r");
  const timedOut = { ...report, status: "timed_out", endedAt: report.startedAt };
  // Each case holds the stored fields, the expected status and the expected exit code. "pending"
  // counts as running, and a timeout is kept with or without a report. A status that is not known
  // is judged by the exit code: "waiting" with 0 is a success, "odd" without a code a failure.
  const cases: [object, string, number][] = [
    [{ status: "pending" }, "running", 1],
    [{ status: "timed_out", report: timedOut }, "timed_out", 1],
    [{ status: "timed_out" }, "timed_out", 1],
    [{ status: "waiting", exitCode: 0 }, "success", 0],
    [{ status: "odd" }, "failed", 1],
    [{ status: "success" }, "success", 0],
  ];
  for (const [value, status, exitCode] of cases) {
    test(`${JSON.stringify(value).slice(0, 40)} reads as ${status}`, () => {
      // The unreadable date must be replaced by one that parses, as the lists are sorted by
      // `createdAt`.
      const record = normalizeWorkflowRunRecord({ runId: "r", createdAt: "never", ...value }, "w")!;
      assert.deepEqual([record.status, record.exitCode], [status, exitCode]);
      assert.equal(Number.isNaN(Date.parse(record.createdAt)), false);
    });
  }

  test("a run that goes on says so, with or without a report", () => {
    const { outputs, ...others } = run("r").report;
    const said = { order: 1, nodeOrder: 1, nodeName: "n", output: { items: [] } };
    // The first report lacks its end but has an output more, which must survive; with null a
    // report is made up, and its outputs are empty.
    for (const told of [{ ...others, outputs: [...outputs, said] }, null]) {
      const stored = { runId: "r", status: "running", report: told };
      const { report } = normalizeWorkflowRunRecord(stored, "w")!;
      assert.deepEqual([report.status, report.outputs], ["running", told?.outputs ?? []]);
    }
  });

  test("a run of a schedule tells of which", () => {
    const schedule = {
      source: "schedule",
      scheduleId: "s",
      scheduleName: "Noon",
      fireId: "f",
      scheduledFor: "2026-01-01T12:00:00.000Z",
      triggerKind: "cron",
    };
    const record = normalizeWorkflowRunRecord({ runId: "r", ...schedule }, "w");
    // Only the six fields of the schedule are compared; what else the normalizer fills in does not
    // matter here.
    assert.partialDeepStrictEqual(record, schedule);
  });

  test("projects without a readable record are left out", () => {
    const stored = { runId: "r", localReportStored: true, interrupted: false };
    // "w" keeps its one readable record, "x" has none, and "y" is not even a list.
    const records = normalizeLocalRunRecords({ w: [stored, {}], x: [{}], y: 1 });
    assert.deepEqual(Object.keys(records), ["w"]);
    assert.deepEqual(
      [records.w![0]!.localReportStored, "interrupted" in records.w![0]!],
      [true, false],
    );
    // The mark of a stored report is taken over only when the whole set of local records is read,
    // not by the normalizer of a single record.
    assert.equal("localReportStored" in normalizeWorkflowRunRecord(stored, "w")!, false);
  });

  // A store that fails gives back the very same summary object, while a store that answers null
  // says that the run is gone. A full record comes back without the mark `reportHydrated: false`.
  test("a summary is completed, unless the store can't be asked", async () => {
    const summary = run("r", 0, { reportHydrated: false });
    const read = (getLocalRunRecord: () => Promise<never>) =>
      hydrateLocalRunRecordIfNeeded("w", summary, { getLocalRunRecord });
    assert.equal(await read(() => Promise.reject(new Error("gone"))), summary);
    assert.equal(await read(async () => null as never), null);
    const full = await read(async () => run("r", 0, { args: ["x"] }) as never);
    assert.deepEqual([full?.args, full?.reportHydrated], [["x"], undefined]);
  });
});

test("a project that takes a new id takes its runs along", () => {
  const args = ['{"workflowId":"old"}'];
  const records = {
    old: [run("a", 2, { args }), run("b")],
    new: [run("b", 1, { target: "kept" })],
  };
  // "b" stands under both ids, and the record already under the new one wins. The project id
  // inside the JSON argument of "a" is rewritten too.
  const moved = rebindLocalRunRecordsState(records, "old", "new");
  assert.deepEqual(
    moved.new!.map(({ runId, args: [arg], target }) => [runId, arg, target]),
    [
      ["a", '{"workflowId":"new"}', "dev"],
      ["b", undefined, "kept"],
    ],
  );
  const reports = { old: { a: { status: "loading" } }, other: {} } as const;
  // The loaded states of the old id are dropped and not moved; those of other projects stay.
  assert.deepEqual(clearLocalRunStorageReportsForRebind(reports, "old", "new"), { other: {} });
});
