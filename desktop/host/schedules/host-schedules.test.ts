/*
 * Takes one schedule through a whole application: a window creates it, closes, and the mocked
 * clock moves on to its due time. The fire and the stored run are then read back and compared, and
 * at last the application quits to show that schedules are refused from then on.
 */
import assert from "node:assert/strict";
import { test } from "node:test";
import { setTimeout as pause } from "node:timers/promises";
import { openExample, startTestApplication } from "@orvanta/testing/application";
import type { PreviewedWorkflowSchedule, WorkflowScheduleFire } from "../store/index.ts";

test("a schedule runs its workflow while no window is open", async (t) => {
  // Only setInterval and Date are mocked. The pause below relies on setTimeout, which keeps to
  // real time, so the test can wait for a run that really takes a while.
  t.mock.timers.enable({ apis: ["setInterval", "Date"], now: new Date("2026-01-05T12:00:00Z") });
  const application = await startTestApplication(t);
  const { shell, host, events } = application;
  const { id: workflowId } = await openExample(application, "hailstones");
  const window = shell.windows[0]!;
  const ask = async <Value>(operation: string, ...args: unknown[]) => {
    const answer = (await window.call(operation, workflowId, ...args)) as any;
    assert.equal(answer.error, undefined);
    return answer.value as Value;
  };

  const schedule = await ask<PreviewedWorkflowSchedule>("createLocalWorkflowSchedule", {
    name: "Noon hail",
    enabled: true,
    resolvedTarget: "dev",
    entrypointId: "throw",
    timezone: "UTC",
    trigger: { kind: "cron", expression: "5 12 * * *" },
    paramValues: { numbers: "6 7" },
  });
  assert.deepEqual(events("onLocalWorkflowSchedulesChanged"), [{ workflowId }]);
  await window.close();
  // From 12:00 to 12:05 UTC, the minute that the expression "5 12 * * *" names.
  t.mock.timers.tick(5 * 60_000);

  // The closed test window can still carry calls to the host. Fires come newest first, so the
  // first is the one just started.
  const readFire = async () =>
    (await ask<WorkflowScheduleFire[]>("listLocalWorkflowScheduleFires", schedule.id))[0]!;
  while ((await readFire()).status === "running") await pause(20);
  const fire = await readFire();
  assert.deepEqual([fire.status, fire.reason], ["success", undefined]);
  const run = host.store.getLocalDesktopStore().getLocalRunRecord(workflowId, fire.runId!)!;
  assert.deepEqual(
    [run.status, run.entrypointTitle, run.args, run.scheduleName, run.fireId],
    ["success", "Throw some stones", ["--numbers", "6 7"], "Noon hail", fire.id],
  );
  // The sequence from 7 climbs 7, 22, 11, 34, 17, 52, while that from 6 peaks at 16. So 52 shows
  // that the 7 has reached the run.
  assert.match(JSON.stringify(run.report), /highest 52/);

  await shell.quit();
  // Quitting drops the scheduler, and the error comes back as an answer with its catalog key
  // instead of a rejected call.
  assert.deepEqual(await window.call("runLocalWorkflowSchedule", workflowId, schedule.id), {
    ok: false,
    error: {
      message: "Local workflow scheduler is not initialized.",
      orvantaI18n: { namespace: "common", key: "schedule.operation.schedulerUnavailable" },
    },
  });
});
