/*
 * Drives schedules and their fires through a test store, with the clock passed in as seconds after
 * a fixed noon. Most tests store schedules that are due at noon, claim at a chosen second, and
 * then compare both the fire that comes back and the next due time left in the schedule. Raw SQL
 * stands in where a row must hold something the store would refuse to write. Order matters within
 * a test: a claim moves the schedule on and can leave an active fire, which decides what the next
 * claim, update or delete returns.
 */
import assert from "node:assert/strict";
import { describe, test, type TestContext } from "node:test";
import { fileReference, NOON, openTestStore } from "./store.testing.ts";
import type { WorkflowScheduleClaim, WorkflowScheduleRecord } from "./types.ts";

/**
 * Compared word for word with the reason kept in a fire that is skipped as missed, so the two
 * texts must change together.
 */
const MISSED = "Missed triggers were skipped while the Desktop was not actively scheduling.";

/**
 * Takes fractions and negative numbers: 59.999 is one millisecond short of a minute, -1 is a
 * second before noon, and 300 is the next time of the five-minute trigger.
 */
const secondsAfterNoon = (seconds: number) =>
  new Date(Date.parse(NOON) + seconds * 1000).toISOString();

/** Due at noon, and every five minutes. */
function schedule(
  id: string,
  fields: Partial<WorkflowScheduleRecord> = {},
): WorkflowScheduleRecord {
  // The fields come last and so win over the defaults. A disabled schedule made here still carries
  // noon as its next fire, which the store drops when it is created.
  return {
    id,
    workflowId: "w",
    name: id,
    enabled: true,
    resolvedTarget: "dev",
    entrypointId: "main",
    timezone: "UTC",
    trigger: { kind: "cron", expression: "*/5 * * * *" },
    paramValues: { tone: "dry" },
    createdByUserId: "local-user",
    nextFireAt: NOON,
    createdAt: NOON,
    updatedAt: NOON,
    ...fields,
  };
}

function openWithSchedules(t: TestContext, ...schedules: WorkflowScheduleRecord[]) {
  const context = openTestStore(t);
  for (const record of schedules) context.store.createWorkflowSchedule(record);
  // A fire counts as missed from 60 000 ms after its time. The options are spread last, so that a
  // test can add the end of a pause or replace either default.
  const claim = (seconds: number, options = {}) =>
    context.store.claimNextWorkflowScheduleFire({
      now: secondsAfterNoon(seconds),
      missedAfterMs: 60_000,
      ...options,
    });
  // Looks in workflow "w" alone; for a schedule of another workflow the result is null and the
  // access throws.
  const nextFireAt = (id: string) => context.store.getWorkflowSchedule("w", id)!.nextFireAt;
  return { ...context, claim, nextFireAt };
}

/** The claimed or skipped fire, in short. */
function outcome(claim: WorkflowScheduleClaim) {
  // A claimed fire sits one level deeper than one that was only advanced, and "none" carries no
  // fire at all. A claim at noon reads "s pending", for example.
  if (claim.kind === "none") return "none";
  const fire = claim.kind === "claimed" ? claim.claim.fire : claim.fire;
  return `${fire.scheduleId} ${fire.status}`;
}

function claimedFire(claim: WorkflowScheduleClaim) {
  // Also narrows the type, without which the nested fire could not be reached below.
  assert.equal(claim.kind, "claimed");
  return claim.claim.fire;
}

test("a schedule reads back as it was created, with its next runs", (t) => {
  const { store } = openTestStore(t);
  // The name loses its outer spaces, and the bare date becomes midnight UTC in the stored form of
  // times.
  const created = store.createWorkflowSchedule(
    schedule("s", { name: " s ", updatedAt: "2026-01-05" }),
  );
  // Only creating and listing add a preview, so it is taken off before the comparison with a plain
  // record.
  const { preview, ...record } = created;
  assert.equal(preview.nextRuns.length, 5);
  assert.deepEqual(record, schedule("s", { updatedAt: "2026-01-05T00:00:00.000Z" }));
  // The spaces around the workflow id show that ids are trimmed for a lookup, too.
  assert.deepEqual(store.getWorkflowSchedule(" w ", "s"), record);
  assert.deepEqual(
    store.listWorkflowSchedules("w").map(({ id }) => id),
    ["s"],
  );
  // The next fire is removed from what is expected and then passed in all the same: a disabled
  // schedule must come back without that key, not with an undefined value.
  const { nextFireAt: _next, ...disabled } = schedule("off", { enabled: false });
  store.createWorkflowSchedule({ ...disabled, nextFireAt: NOON });
  assert.deepEqual(store.getWorkflowSchedule("w", "off"), disabled);
});

test("one that can't be read any more doesn't hide the others", (t) => {
  const { store, query } = openWithSchedules(t, schedule("lost"), schedule("kept"));
  const warn = t.mock.method(console, "warn", () => {});
  // Goes round the checks of the store, which would refuse this time zone on creation.
  query("UPDATE workflow_schedules SET timezone = 'Nowhere' WHERE schedule_id = 'lost'");
  const listed = store.listWorkflowSchedules("w").map(({ id }) => id);
  // One warning for the one lost row, and the list still holds the other.
  assert.deepEqual([listed, warn.mock.callCount()], [["kept"], 1]);
});

test("nothing is stored of a schedule that is refused", (t) => {
  const { store } = openTestStore(t);
  const cases: [Partial<WorkflowScheduleRecord>, RegExp][] = [
    [{ timezone: "Nowhere" }, /timezone "Nowhere" is invalid/],
    [{ createdByUserId: " " }, /^Workflow schedule creator must not be empty\.$/],
    [{ nextFireAt: "soon" }, /^Workflow schedule next fire is invalid\.$/],
    [{ createdAt: "" }, /^Workflow schedule creation time is invalid\.$/],
  ];
  // Each of these fails while the record is checked, before the insert, so the same id can be used
  // again and the list at the end must be empty.
  for (const [fields, message] of cases) {
    assert.throws(() => store.createWorkflowSchedule(schedule("s", fields)), { message });
  }
  assert.deepEqual(store.listWorkflowSchedules("w"), []);
});

describe("a due schedule", () => {
  // The seconds say when the claim is made; the schedule is due at noon. A delay of 60 seconds is
  // already missed, one of 59.999 is not. With a pause, the bound decides instead: due before it
  // is skipped, due exactly at it runs even 120 seconds late, and due after it waits for a later
  // claim.
  const cases: [name: string, seconds: number, options: object, expected: string][] = [
    ["runs", 59.999, {}, "s pending"],
    ["is missed a minute later", 60, {}, "s skipped_missed"],
    [
      "is missed when it was due before a pause ended",
      1,
      { skipPastDueBefore: secondsAfterNoon(1) },
      "s skipped_missed",
    ],
    ["runs when it is due as a pause ends", 120, { skipPastDueBefore: NOON }, "s pending"],
    ["waits when it is due after a pause", 1, { skipPastDueBefore: secondsAfterNoon(-1) }, "none"],
    ["is not due before its time", -1, {}, "none"],
  ];
  for (const [name, seconds, options, expected] of cases) {
    test(name, (t) => {
      const { claim, nextFireAt } = openWithSchedules(t, schedule("s"));
      assert.equal(outcome(claim(seconds, options)), expected);
      // A skipped fire moves the schedule on just as a claimed one does, to 12:05. Only "none"
      // leaves it at noon.
      assert.equal(nextFireAt("s"), expected === "none" ? NOON : secondsAfterNoon(300));
    });
  }

  test("that was missed for long gets one fire, and goes on after the present", (t) => {
    const { store, claim, nextFireAt } = openWithSchedules(t, schedule("s"));
    // At 13:00:10 the times from 12:00 to 13:00 have passed, thirteen in all. One fire is
    // recorded, for noon, and the next is due at 13:05, which is 3900 seconds after noon.
    claim(3610);
    assert.equal(nextFireAt("s"), secondsAfterNoon(3900));
    assert.equal(outcome(claim(3610)), "none");
    const [fire, ...others] = store.listWorkflowScheduleFires({ workflowId: "w", scheduleId: "s" });
    const now = secondsAfterNoon(3610);
    // The id is made by the store and can't be foretold. The rest must match exactly, so a skipped
    // fire has neither a run nor a start time, and it ends at the moment it is created.
    const { id: _id, ...rest } = fire!;
    assert.deepEqual(others, []);
    assert.deepEqual(rest, {
      scheduleId: "s",
      workflowId: "w",
      scheduledFor: NOON,
      status: "skipped_missed",
      reason: MISSED,
      finishedAt: now,
      createdAt: now,
      updatedAt: now,
    });
  });

  test("is skipped while its previous fire has not ended", (t) => {
    // Stored in the order b, a, but both are due at noon, and then the smaller id is claimed
    // first.
    const { store, claim } = openWithSchedules(t, schedule("b"), schedule("a"));
    const fire = claimedFire(claim(0));
    assert.equal(fire.scheduleId, "a");
    // The pending fire of "a" holds up only its own schedule.
    assert.equal(outcome(claim(0)), "b pending");
    store.markWorkflowScheduleFireRunning(fire.id);
    // Both are due again at 12:05 and "a" comes first, with its noon fire still running.
    const skipped = claim(300);
    assert.equal(
      skipped.kind === "advanced" && skipped.fire.reason,
      `Previous fire "${fire.id}" is still running.`,
    );
  });

  test("whose time a run at once has taken is moved on", (t) => {
    const { store, claim, nextFireAt } = openWithSchedules(t, schedule("s"), schedule("t"));
    // This takes the pair of schedule and noon, which the fires table allows once. The claim
    // therefore finds that fire, returns it unchanged and only moves the schedule to 12:05.
    const immediate = claimedFire(store.createImmediateWorkflowScheduleFire("w", "s", NOON));
    assert.deepEqual(claim(1), { kind: "advanced", fire: immediate });
    assert.equal(nextFireAt("s"), secondsAfterNoon(300));
    assert.equal(outcome(claim(1)), "t pending");
  });

  test("that can't be read any more is switched off, and the others go on", (t) => {
    const { claim, query } = openWithSchedules(t, schedule("a"), schedule("b"), schedule("c"));
    query("UPDATE workflow_schedules SET trigger_json = '{' WHERE schedule_id = 'a'");
    // An empty text sorts before any stored time, so "b" is met before "a", and its warning comes
    // first.
    query("UPDATE workflow_schedules SET next_fire_at = '' WHERE schedule_id = 'b'");
    const warn = t.mock.method(console, "warn", () => {});
    // A single claim passes over both broken rows and still returns a fire.
    assert.equal(outcome(claim(0)), "c pending");
    assert.equal(outcome(claim(0)), "none");
    assert.deepEqual(
      warn.mock.calls.map(({ arguments: [text] }) => String(text).match(/"\w" .*/)![0]),
      [
        '"b" (b) was switched off: Workflow schedule next fire is invalid.',
        '"a" (a) was switched off: stored workflow schedule trigger must be an object.',
      ],
    );
    // Read with plain SQL, as the store could not turn the row of "a" into a record. With no next
    // fire and not enabled, neither row can come up again.
    assert.deepEqual(
      query("SELECT enabled, next_fire_at FROM workflow_schedules WHERE schedule_id < 'c'"),
      [
        { enabled: 0, next_fire_at: null },
        { enabled: 0, next_fire_at: null },
      ],
    );
  });
});

test("a run at once needs no enabled schedule and never repeats a time", (t) => {
  const { store, nextFireAt } = openWithSchedules(t, schedule("s", { enabled: false }));
  const first = store.createImmediateWorkflowScheduleFire("w", "s", NOON);
  // The same moment is asked for twice. The second fire is put one millisecond later to keep its
  // time unique, and it is skipped because the first is still pending.
  const second = store.createImmediateWorkflowScheduleFire("w", "s", NOON);
  assert.deepEqual([outcome(first), outcome(second)], ["s pending", "s skipped_overlap"]);
  assert.equal(second.kind === "advanced" && second.fire.scheduledFor, "2026-01-05T12:00:00.001Z");
  assert.equal(nextFireAt("s"), undefined);
  // An unknown schedule gives "none" and doesn't throw.
  assert.deepEqual(store.createImmediateWorkflowScheduleFire("w", "gone"), { kind: "none" });
});

test("a fire follows its run, and keeps its schedule from changes until it has ended", (t) => {
  const { store, claim } = openWithSchedules(t, schedule("s"));
  const fire = claimedFire(claim(0));
  // What remains after taking out the id, owner, next fire and times is the input that an update
  // accepts.
  const {
    id: _id,
    workflowId,
    createdByUserId: _user,
    nextFireAt: _next,
    createdAt: _at,
    updatedAt: _then,
    ...input
  } = schedule("s", { name: "Renamed" });
  const update = { workflowId, scheduleId: "s", input, updatedAt: secondsAfterNoon(9) };
  // Tells only whether there is an end time, since none is passed in and its value depends on the
  // real clock.
  const follow = (status: string) => {
    const {
      status: fireStatus,
      reason,
      finishedAt,
    } = store.reconcileWorkflowScheduleFireForRun({
      runId: fire.runId!,
      status,
    })!;
    return [fireStatus, reason, finishedAt !== undefined];
  };

  const started = store.markWorkflowScheduleFireRunning(fire.id, secondsAfterNoon(1))!;
  assert.deepEqual(started, {
    ...fire,
    status: "running",
    startedAt: secondsAfterNoon(1),
    updatedAt: secondsAfterNoon(1),
  });
  // Marking it again changes nothing; the first start time stays.
  assert.deepEqual(store.markWorkflowScheduleFireRunning(fire.id), started);
  // A run reported as queued doesn't take a running fire back.
  assert.deepEqual(follow("queued"), ["running", undefined, false]);
  assert.deepEqual(follow("waiting_for_input"), ["waiting_for_input", undefined, false]);
  assert.deepEqual(
    store.listActiveWorkflowScheduleFires().map(({ id }) => id),
    [fire.id],
  );
  // Waiting for input still counts as active, so neither an update nor a deletion goes through.
  assert.equal(store.updateWorkflowSchedule(update), "active_fire");
  assert.equal(store.deleteWorkflowSchedule("w", "s"), "active_fire");

  assert.deepEqual(follow("aborted"), ["failed", 'Run finished with status "aborted".', true]);
  // A later report replaces the end already recorded and clears its reason.
  assert.deepEqual(follow("success"), ["success", undefined, true]);
  assert.equal(
    store.reconcileWorkflowScheduleFireForRun({ runId: "other", status: "success" }),
    null,
  );

  const updated = store.updateWorkflowSchedule(update);
  assert.ok(updated && updated !== "active_fire");
  const { preview: _preview, ...record } = updated;
  // The update named no next fire, so the noon of the old record is gone although the schedule is
  // enabled.
  const { nextFireAt: _due, ...expected } = schedule("s", {
    name: "Renamed",
    updatedAt: secondsAfterNoon(9),
  });
  assert.deepEqual(record, expected);
  assert.deepEqual(store.getWorkflowSchedule("w", "s"), expected);
  assert.equal(store.updateWorkflowSchedule({ ...update, scheduleId: "gone" }), null);
  assert.equal(store.deleteWorkflowSchedule("w", "s"), "deleted");
  assert.equal(store.deleteWorkflowSchedule("w", "s"), "not_found");
  // The fire went with its schedule.
  assert.equal(store.getWorkflowScheduleFire(fire.id), null);
});

test("fires are listed newest first, 50 unless asked otherwise", (t) => {
  const { store, query } = openWithSchedules(t, schedule("s", { enabled: false }));
  // The first fire stays pending and the other 51 are skipped as overlaps; all are listed alike.
  for (let second = 0; second < 52; second += 1) {
    store.createImmediateWorkflowScheduleFire("w", "s", secondsAfterNoon(second));
  }
  const list = (limit?: unknown) =>
    store.listWorkflowScheduleFires({ workflowId: "w", scheduleId: "s", limit: limit as number });
  // No limit means 50, zero is raised to one, and 500 returns the 52 there are. A text is not read
  // as a number: "10" gives one fire.
  assert.deepEqual(
    [undefined, null, 0, 500, "10"].map((limit) => list(limit).length),
    [50, 50, 1, 52, 1],
  );
  assert.equal(list()[0]!.createdAt, secondsAfterNoon(51));
  // One unknown status makes the whole list fail, unlike an unreadable schedule, which is left
  // out.
  query("UPDATE workflow_schedule_fires SET status = 'queued'");
  assert.throws(() => list(), {
    message: 'Stored workflow schedule fire status "queued" is invalid.',
  });
});

test("key-value revisions count up, and go with the schedules of a removed project", (t) => {
  const { store, claim } = openWithSchedules(
    t,
    schedule("s"),
    schedule("x", { workflowId: "other" }),
  );
  // Leaves an active fire in "w", which must not stop the removal below.
  claim(0);
  assert.equal(store.readWorkflowKVRevision("w"), "local-0");
  assert.equal(store.incrementWorkflowKVRevision("w"), "local-1");
  assert.equal(store.incrementWorkflowKVRevision("w"), "local-2");
  store.deleteWorkflowScheduleProjectState("w");
  // The counter is deleted as well, so it starts again at zero.
  assert.equal(store.readWorkflowKVRevision("w"), "local-0");
  assert.deepEqual(
    [store.listWorkflowSchedules("w"), store.listActiveWorkflowScheduleFires()],
    [[], []],
  );
  assert.equal(store.listWorkflowSchedules("other").length, 1);
});

test("a fire ends when the run that waits for its user is deleted", (t) => {
  const { store, claim } = openWithSchedules(t, schedule("s"));
  const runId = claimedFire(claim(0)).runId!;
  const run = { runId, status: "waiting_for_input" };
  store.upsertLocalRunRecord("w", run);
  // Brings the fire to the same waiting state as its run before the run is deleted.
  store.reconcileWorkflowScheduleFireForRun(run);
  store.deleteLocalRunRecord("w", runId);
  const [fire] = store.listWorkflowScheduleFires({ workflowId: "w", scheduleId: "s" });
  assert.equal(fire!.status, "failed");
});

test("a schedule's file stays when its runs are gone, and goes with the schedule", (t) => {
  const file = fileReference("menu");
  // The file is named inside a JSON text, so it must be found within the parameter value.
  const paramValues = { menu: JSON.stringify([file]) };
  const { store, query, databasePath } = openWithSchedules(t, schedule("a", { paramValues }));
  const run = { runId: "r", status: "success", files: [file] };
  const pending = (from = store) => from.listPendingMigrationFileCleanup().map(({ id }) => id);
  store.upsertLocalRunRecord("w", run as never);
  store.deleteLocalRunRecord("w", "r");
  // The run no longer holds the file, but the schedule does, so it isn't up for cleanup.
  assert.deepEqual(pending(), []);

  // As an older version has stored it.
  query("DELETE FROM file_refs");
  // Opening the same database again must restore the hold of the schedule, or the deletion of the
  // run would release the file.
  const { store: reopened } = openTestStore(t, databasePath);
  reopened.upsertLocalRunRecord("w", run as never);
  reopened.deleteLocalRunRecord("w", "r");
  assert.deepEqual(pending(reopened), []);
  reopened.deleteWorkflowSchedule("w", "a");
  assert.deepEqual(pending(reopened), [file.id]);
});

test("a clock that was ahead for a moment leaves no schedule behind", (t) => {
  const { claim, nextFireAt } = openWithSchedules(t, schedule("a"));
  const aYear = 365 * 24 * 3600;
  assert.equal(outcome(claim(aYear)), "a skipped_missed");
  // The first claim moved the next fire a year ahead. Once the clock is right again, a claim
  // returns nothing but brings the schedule back to 12:05, where it then runs.
  assert.equal(outcome(claim(60)), "none");
  assert.equal(nextFireAt("a"), secondsAfterNoon(300));
  assert.equal(outcome(claim(300)), "a pending");
});
