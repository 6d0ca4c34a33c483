/*
 * Drives LocalWorkflowScheduler through whole lives of a schedule against a test store, with
 * mocked time and scripted runs instead of processes. A test creates schedules, moves the clock,
 * and then compares the fires in the store with the runs that were asked for. A scripted run stays
 * open until the test ends it by its schedule's name. Time and progress are separate: moving the
 * clock sets off ticks, but promises go on only when the test yields, so an assertion on a started
 * run has to come after a settle.
 */
import assert from "node:assert/strict";
import { test, type TestContext } from "node:test";
import type { WorkflowScheduleInput } from "@orvanta/shared/schedules";
import type { LocalRunRecord } from "../store/index.ts";
import { NOON, openTestStore } from "../store/store.testing.ts";
import { LocalWorkflowScheduler } from "./scheduler.ts";
import type { LocalWorkflowScheduleExecution } from "./types.ts";

const SECOND = 1000;
const MINUTE = 60 * SECOND;

/** Fires every five minutes. */
function input(name: string, fields: Partial<WorkflowScheduleInput> = {}): WorkflowScheduleInput {
  // The overrides come last, so a test can replace a default such as the target or the trigger.
  return {
    name,
    enabled: true,
    resolvedTarget: "dev",
    entrypointId: "main",
    timezone: "UTC",
    trigger: { kind: "cron", expression: "*/5 * * * *" },
    paramValues: {},
    ...fields,
  };
}

/** A scheduler at noon, whose runs start, fail and end as the test says. */
function createScriptedScheduler(t: TestContext, context = openTestStore(t)) {
  // The recovery test calls this helper twice with one context, and timers that are already mocked
  // can't be enabled again without a reset. The clock also returns to noon.
  t.mock.timers.reset();
  // setImmediate stays real, because settle needs it to go off without the clock being moved.
  t.mock.timers.enable({ apis: ["setInterval", "Date"], now: new Date(NOON) });
  const { store } = context;
  // Keyed by schedule name, so schedules that run together in one test need different names.
  const running = new Map<string, LocalWorkflowScheduleExecution & { end(status: string): void }>();
  const changes: string[] = [];
  const warnings: string[] = [];
  const refusals = new Map<string, string>();

  // Tick length, lateness limit and clock are left at their defaults: a tick every 5 seconds, 60
  // seconds of lateness, and a new Date, which follows the mocked time.
  const scheduler = new LocalWorkflowScheduler({
    store,
    withFileReferenceWrite: async (write) => write(store),
    async prepareRun(_workflowId, { name }) {
      // Looked up at each preparation, so a test can create a schedule first and have it refused
      // later.
      if (refusals.has(name)) throw new Error(refusals.get(name));
      return { args: ["--name", name], entrypointTitle: "Main" };
    },
    executeRun(execution) {
      const { name } = execution.claim.schedule;
      const { runId } = execution.claim.fire;
      // The run lasts until the test settles this promise through end.
      const { promise, resolve, reject } = Promise.withResolvers<LocalRunRecord>();
      running.set(name, {
        ...execution,
        end(status) {
          running.delete(name);
          // A rejection stands for a run that left no record; any other text becomes the status of
          // the record.
          if (status === "no record") reject(new Error(status));
          else resolve({ runId, status } as LocalRunRecord);
        },
      });
      return promise;
    },
    // Scripted runs store nothing, so this finds just the records that a test has put into the
    // store itself.
    getRun: (workflowId, runId) => store.getLocalRunRecord(workflowId, runId),
    onChange: (workflowId) => changes.push(workflowId),
    logger: { warn: (message, detail) => warnings.push(`${message} ${detail}`) },
  });

  return {
    ...context,
    scheduler,
    running,
    changes,
    warnings,
    refusals,
    create: (name: string, fields?: Partial<WorkflowScheduleInput>) =>
      scheduler.createSchedule({ workflowId: "w", input: input(name, fields) }),
    /** Lets time pass, and what was started in it go on. */
    async pass(milliseconds: number) {
      // The interval callbacks go off inside this call, but the preparation and start of a run
      // continue in promises, hence the settle after it.
      t.mock.timers.tick(milliseconds);
      await settle();
    },
    /** Newest first. */
    fires: (scheduleId: string) =>
      scheduler
        .listFires("w", scheduleId)
        .map(({ status, reason }) => (reason ? `${status}: ${reason}` : status)),
  };
}

/**
 * Promise callbacks that are already queued, and those they queue in turn, run before the
 * immediate does.
 */
const settle = () => new Promise((resolve) => setImmediate(resolve));

const MISSED =
  "skipped_missed: Missed triggers were skipped while the Desktop was not actively scheduling.";

test("a due schedule runs, and its fire follows the run", async (t) => {
  const { scheduler, running, changes, create, pass, fires } = createScriptedScheduler(t);
  await scheduler.start();
  const { id } = await create("tea");
  // One millisecond before 12:05. The next 5 seconds then contain exactly one tick, the one at
  // 12:05:00.
  await pass(5 * MINUTE - 1);
  assert.equal(running.size, 0);
  // Drops the change told by the creation, so that the count at the end covers the fire alone.
  changes.length = 0;
  await pass(5 * SECOND);

  const { prepared, source, claim, end } = running.get("tea")!;
  assert.deepEqual(prepared, { args: ["--name", "tea"], entrypointTitle: "Main" });
  assert.deepEqual(source, {
    source: "schedule",
    scheduleId: id,
    scheduleName: "tea",
    fireId: claim.fire.id,
    scheduledFor: "2026-01-05T12:05:00.000Z",
    triggerKind: "cron",
  });
  assert.deepEqual(fires(id), ["running"]);
  end("waiting_for_input");
  await settle();
  assert.deepEqual(fires(id), ["waiting_for_input"]);
  // The run had already ended for executeRun when it began to wait, so its later outcome reaches
  // the fire only through this call.
  scheduler.reconcileRun({ runId: claim.fire.runId, status: "success" } as LocalRunRecord);
  assert.deepEqual(fires(id), ["success"]);
  // Told for the claim, then for running, waiting_for_input and success.
  assert.deepEqual(changes, ["w", "w", "w", "w"]);
});

test("what fell due while nobody could look is skipped", async (t) => {
  const { scheduler, running, create, pass, fires } = createScriptedScheduler(t);
  const { id } = await create("tea");
  // The scheduler isn't started yet, so an hour of five-minute occurrences goes by. Starting
  // leaves a single skipped fire for all of them.
  await pass(60 * MINUTE);
  await scheduler.start();
  assert.deepEqual(fires(id), [MISSED]);

  scheduler.suspend();
  // Ticks still come during the pause but return at once. On waking at 13:05:01 the 13:05
  // occurrence is just a second late, far below the lateness limit; it is skipped because it fell
  // due before the end of the pause.
  await pass(5 * MINUTE + SECOND);
  assert.equal(fires(id).length, 1);
  await scheduler.resumeAfterSuspend();
  assert.deepEqual(fires(id), [MISSED, MISSED]);

  await pass(5 * MINUTE);
  assert.deepEqual(fires(id), ["running", MISSED, MISSED]);
  running.get("tea")!.end("success");
});

test("a backlog is worked off in turns, and what falls due meanwhile still runs", async (t) => {
  const { scheduler, store, running, create, pass } = createScriptedScheduler(t);
  const daily = (hour: number) => ({
    trigger: { kind: "cron", expression: `0 ${hour} * * *` } as const,
  });
  for (let index = 0; index < 45; index += 1) await create(`old ${index}`, daily(13));
  await create("new", daily(14));
  await pass(2 * 60 * MINUTE - SECOND);
  // ISO times sort as text. A skipped schedule moves on to the next day and drops out of the
  // count, and 14:00 itself sorts after the shorter "2026-01-05T14".
  const countOverdue = () =>
    store.listWorkflowSchedules("w").filter(({ nextFireAt }) => nextFireAt! < "2026-01-05T14")
      .length;

  // It is 13:59:59. One tick handles at most 20 claims, so the 45 old schedules go down to 25
  // here, then to 5 and to 0.
  await scheduler.start();
  const turns = [countOverdue()];
  for (let tick = 1; tick <= 2; tick += 1) {
    await pass(5 * SECOND);
    turns.push(countOverdue());
  }
  // Nothing runs yet although "new" fell due at 14:00: the tick that skips the last five finds
  // nothing older than the cutoff, clears it and ends. The following tick claims "new", 14 seconds
  // late and within the limit.
  assert.deepEqual([turns, running.size], [[25, 5, 0], 0]);
  await pass(5 * SECOND);
  assert.deepEqual([...running.keys()], ["new"]);
});

test("a schedule skips its turn while its previous run lasts", async (t) => {
  const { scheduler, running, create, pass, fires } = createScriptedScheduler(t);
  await scheduler.start();
  // Disabled, so that no tick adds a fire of its own; runNow works all the same.
  const { id } = await create("tea", { enabled: false });
  const fire = scheduler.runNow("w", id);
  assert.equal(fire.status, "pending");
  await settle();
  const overlap = `skipped_overlap: Previous fire "${fire.id}" is still running.`;
  assert.equal(scheduler.runNow("w", id).status, "skipped_overlap");
  // Both fires were made at the same mocked instant, so the test sorts them instead of relying on
  // their order.
  assert.deepEqual(fires(id).sort(), ["running", overlap]);

  const busy = { message: /while a fire is active\.$/ };
  // The same update is refused during the run and accepted after it. It also enables the schedule,
  // since that is the default of input.
  const update = { workflowId: "w", scheduleId: id, input: input("coffee") };
  await assert.rejects(scheduler.updateSchedule(update), busy);
  await assert.rejects(scheduler.deleteSchedule("w", id), busy);
  running.get("tea")!.end("aborted");
  await settle();
  assert.deepEqual(fires(id).sort(), ['failed: Run finished with status "aborted".', overlap]);

  assert.equal((await scheduler.updateSchedule(update)).nextFireAt, "2026-01-05T12:05:00.000Z");
  await pass(5 * MINUTE);
  assert.ok(running.has("coffee"));
});

test("a schedule that can't run never keeps the others from running", async (t) => {
  const { scheduler, running, refusals, create, pass, fires, warnings } =
    createScriptedScheduler(t);
  await scheduler.start();
  const [gone, silent, good] = [await create("gone"), await create("silent"), await create("good")];
  // Set after the creation, which prepares the run too and would have failed.
  refusals.set("gone", "The entrypoint is gone.");
  await pass(5 * MINUTE);
  running.get("silent")!.end("no record");
  running.get("good")!.end("success");
  await settle();
  // A second round at 12:10 shows that neither a refusal nor a failed run takes a schedule out of
  // its rhythm.
  await pass(5 * MINUTE);
  assert.deepEqual(
    [gone, silent, good].map(({ id }) => fires(id)),
    [
      [
        "skipped_invalid_target: The entrypoint is gone.",
        "skipped_invalid_target: The entrypoint is gone.",
      ],
      ["running", "failed: no record"],
      ["running", "success"],
    ],
  );
  assert.deepEqual(warnings, []);
});

test("stopping waits for what runs and starts nothing more", async (t) => {
  const { scheduler, running, create, pass, fires } = createScriptedScheduler(t);
  await scheduler.start();
  const { id } = await create("running");
  const late = await create("preparing", { enabled: false });
  await pass(5 * MINUTE);
  // Stopping follows without a yield in between, which catches this fire after its claim and
  // before its run has started.
  scheduler.runNow("w", late.id);
  let hasStopped = false;
  const stop = scheduler.stop().then(() => (hasStopped = true));
  // An hour of further occurrences adds no fire, and the stop still waits for the open run.
  await pass(60 * MINUTE);
  assert.equal(hasStopped, false);
  assert.throws(() => scheduler.runNow("w", id), {
    message: "Local workflow scheduler is stopping.",
  });
  running.get("running")!.end("aborted");
  await stop;
  assert.deepEqual(fires(id), ['failed: Run finished with status "aborted".']);
  assert.deepEqual(fires(late.id), [
    "failed: Desktop exited before the scheduled Workflow run started.",
  ]);
});

test("the next start takes up the fires that the last process left open", async (t) => {
  const before = createScriptedScheduler(t);
  const { store, query } = before;
  const open = async (name: string, status?: string, fields: Partial<LocalRunRecord> = {}) => {
    const { id } = await before.create(name, { enabled: false });
    const { id: fireId, runId } = before.scheduler.runNow("w", id);
    // Written straight to the store, past reconcileRun, so the fire stays open as if the process
    // had ended in between.
    if (status) store.upsertLocalRunRecord("w", { runId, status, ...fields });
    return { id, fireId, runId };
  };
  const aborted = await open("aborted", "aborted");
  const waiting = await open("waiting", "waiting_for_input");
  const cutOff = await open("cut off", "aborted", { interrupted: true });
  const answered = await open("answered", "aborted", {
    interrupted: true,
    resolvedUserInputs: [{ requestId: "q", nodeName: "ask", values: {}, submittedAt: NOON }],
  });
  const damaged = await open("damaged");
  const lost = await open("lost");
  // Makes reading this schedule throw, which must cost only its own fire and a warning.
  query("UPDATE workflow_schedules SET timezone = 'Nowhere' WHERE schedule_id = ?", damaged.id);

  // A second scheduler on the same store plays the next process; its running map starts empty and
  // shows only what it starts itself.
  const { scheduler, running, warnings } = createScriptedScheduler(t, before);
  await scheduler.start();
  await settle();
  const states = [aborted, waiting, cutOff, answered, damaged, lost].map(({ fireId }) => {
    // Read by SQL because listFires reads the schedule first, which would throw for the damaged
    // one.
    const [fire] = query(
      "SELECT status, reason, run_id FROM workflow_schedule_fires WHERE fire_id = ?",
      fireId,
    );
    return Object.values(fire!);
  });
  assert.deepEqual(states, [
    ["failed", 'Run finished with status "aborted".', aborted.runId],
    ["waiting_for_input", null, waiting.runId],
    ["running", null, cutOff.runId],
    ["failed", 'Run finished with status "aborted".', answered.runId],
    // There is no such run: the user reads the reason.
    ["failed", "Interrupted local schedule fire could not be recovered.", null],
    ["running", null, lost.runId],
  ]);
  assert.deepEqual([...running.keys()].sort(), ["cut off", "lost"]);
  // The repeated run keeps the run id, so its record still belongs to the same fire.
  assert.equal(running.get("lost")!.claim.fire.runId, lost.runId);
  assert.match(warnings.join(), /schedule could not be read\. .*Nowhere/);
});

test("nothing is stored of a schedule that is refused", async (t) => {
  const { scheduler, refusals, changes, create } = createScriptedScheduler(t);
  refusals.set("gone", "The entrypoint is gone.");
  await assert.rejects(create("gone"), { message: "The entrypoint is gone." });
  await assert.rejects(create("online", { resolvedTarget: "v1" }), {
    message: 'Desktop workflow schedules must use resolvedTarget "dev".',
  });
  await assert.rejects(create(" "), { message: "schedule.name must be a non-empty string." });
  const missing = { message: "Workflow schedule not found." };
  // Existence is checked before the input is parsed, so the empty input doesn't change the error.
  const update = { workflowId: "w", scheduleId: "none", input: {} };
  await assert.rejects(scheduler.updateSchedule(update), missing);
  assert.throws(() => scheduler.runNow("w", "none"), missing);
  assert.throws(() => scheduler.listFires("w", "none"), missing);
  assert.deepEqual(await scheduler.deleteSchedule("w", "none"), { deleted: false });
  assert.deepEqual([scheduler.listSchedules("w"), changes], [[], []]);
});

test("a schedule whose workflow can't run any more can still be switched off", async (t) => {
  const { scheduler, create, refusals } = createScriptedScheduler(t);
  const { id } = await create("Broken");
  refusals.set("Broken", "Entrypoint main no longer exists.");
  const update = (enabled: boolean) =>
    scheduler.updateSchedule({
      workflowId: "w",
      scheduleId: id,
      input: input("Broken", { enabled }),
    });
  await assert.rejects(update(true), { message: "Entrypoint main no longer exists." });
  // A disabled input skips the preparation and has no next occurrence.
  assert.equal((await update(false)).nextFireAt, undefined);
});
