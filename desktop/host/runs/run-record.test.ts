/*
 * Builds records from small finished runs and checks which source wins for each value: the report,
 * the request or the process. It also reads stored schedule and tool settings back out of records,
 * where malformed parts must be dropped.
 */
import assert from "node:assert/strict";
import { test } from "node:test";
import { readScheduleSourceFromLocalRun } from "@orvanta/shared/live-runs";
import type { LocalRunRecord, LocalRunReport } from "../store/types.ts";
import {
  createLocalRunRecordForPersistence,
  readToolPermissionPoliciesFromExternal,
  type FinishedLocalRun,
} from "./run-record.ts";

const SCHEDULE = {
  source: "schedule",
  scheduleId: "s",
  scheduleName: "Noon",
  fireId: "f",
  scheduledFor: "2026-01-01T12:00:00.000Z",
  triggerKind: "cron",
} as const;

/**
 * Without a report the record must rest on the request alone. The two times lie two seconds apart,
 * which gives the `durationMs` of 2000 below.
 */
function createRecord(run: Partial<FinishedLocalRun>, report?: object): LocalRunRecord {
  return createLocalRunRecordForPersistence({
    projectId: "p",
    args: ["a"],
    startedAt: "2026-01-01T00:00:00.000Z",
    endedAt: "2026-01-01T00:00:02.000Z",
    exitCode: 0,
    stdout: "",
    stderr: "",
    report: (report ?? null) as LocalRunReport | null,
    cancelled: false,
    ...run,
  });
}

test("status and exit code follow from cancellation, report and process, in this order", () => {
  type Case = [run: Partial<FinishedLocalRun>, reported: string | undefined, [string, number]];
  // A status other than success never keeps exit code 0: `waiting_for_input` with 0 becomes 1,
  // while 130 and 7 stay. A blank status counts as none, so the exit code decides.
  const cases: Case[] = [
    [{ exitCode: 1 }, "success", ["success", 0]],
    [{ exitCode: 0 }, "waiting_for_input", ["waiting_for_input", 1]],
    [{ exitCode: 130, cancelled: true }, "success", ["aborted", 130]],
    [{ exitCode: 0, cancelled: true }, "success", ["aborted", 1]],
    [{ exitCode: 0 }, " ", ["success", 0]],
    [{ exitCode: 7 }, undefined, ["failed", 7]],
  ];
  for (const [run, reported, expected] of cases) {
    const { status, exitCode } = createRecord(run, { status: reported });
    assert.deepEqual([status, exitCode], expected);
  }
});

test("the report tells what a run was, and the request fills what it leaves open", () => {
  const { runId, ...silent } = createRecord({ entrypointTitle: " Title ", entrypointId: " " });
  assert.match(runId, /^local-[0-9a-z]+$/);
  // The comparison is strict, so a blank `entrypointId` must leave no key behind, nor may an empty
  // `external` appear.
  assert.deepEqual(silent, {
    workflowName: "p",
    entrypointTitle: "Title",
    target: "dev",
    resolvedTarget: "local",
    args: ["a"],
    status: "success",
    createdAt: "2026-01-01T00:00:00.000Z",
    durationMs: 2000,
    exitCode: 0,
    stdout: "",
    stderr: "",
    report: null,
  });

  const question = { requestId: "q", nodeName: "n", title: "?" };
  const answer = { requestId: "a", nodeName: "n", values: {}, submittedAt: "t" };
  // This start lies one second after the end of the run, so the difference of -1000 is raised to
  // 0. The id keeps its spaces, because a filled string is taken as it stands.
  const report = {
    runId: " r ",
    startedAt: "2026-01-01T00:00:03.000Z",
    conversationId: "c",
    pendingUserInput: question,
    resolvedUserInputs: [answer, { ...answer, values: 1 }],
  };
  const record = createRecord(
    { schedule: SCHEDULE, conversationId: "other", toolPermissionPolicies: {} },
    report,
  );
  // The conversation of the report replaces `other` in `external` too, and an empty policy map is
  // kept because it is still a choice.
  assert.partialDeepStrictEqual(record, {
    ...SCHEDULE,
    runId: " r ",
    conversationId: "c",
    durationMs: 0,
    external: { source: "schedule", conversationId: "c", toolPermissionPolicies: {} },
    pendingUserInput: question,
    report,
  });
  // The second answer is dropped because its `values` is no record. The partial comparison above
  // would not show an extra answer.
  assert.deepEqual(record.resolvedUserInputs, [answer]);
  assert.deepEqual(readScheduleSourceFromLocalRun(record), SCHEDULE);
  assert.equal(readScheduleSourceFromLocalRun({ ...record, triggerKind: "moon" }), undefined);
});

test("the tools that a stored run was allowed are read with care", () => {
  const read = (toolPermissionPolicies: unknown) =>
    readToolPermissionPoliciesFromExternal({ toolPermissionPolicies });
  // A policy with an unusable setting stays as an empty one, but `c` is no record and loses its
  // name as well.
  assert.deepEqual(read({ a: { enabled: "no" }, b: { autoApprove: true, other: 1 }, c: 1 }), {
    a: {},
    b: { autoApprove: true },
  });
  // When no policy is left, the result is undefined instead of an empty map.
  assert.equal(read({ a: 1 }), undefined);
  assert.equal(read([]), undefined);
});
