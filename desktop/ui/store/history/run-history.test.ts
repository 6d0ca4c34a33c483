import assert from "node:assert/strict";
import { test } from "node:test";
import { openNewProject } from "@orvanta/testing/application";
import { startTestStore } from "@orvanta/testing/store";
import {
  loadRunHistory,
  loadWorkflows,
  run,
  selectRun,
  showRun,
  useDesktopStore,
} from "../index.ts";

test("of runs that have ended the page holds only the shown one whole", async (t) => {
  const { application } = await startTestStore(t);
  await openNewProject(application, "");
  await loadWorkflows();
  await run([]);
  const { selectedRun, selectedWorkflow, localRunRecords } = useDesktopStore.getState();
  const [listed] = localRunRecords[selectedWorkflow]!;
  assert.deepEqual([listed!.status, listed!.reportHydrated], ["success", false]);
  assert.notDeepEqual(selectedRun!.report, listed!.report);
  showRun(null);
  await selectRun(listed!.runId);
  assert.deepEqual(useDesktopStore.getState().selectedRun!.report, selectedRun!.report);
});

test("a run that has ended stays so in the history while the host can't store its end", async (t) => {
  const { application } = await startTestStore(t);
  await openNewProject(application, "");
  await loadWorkflows();
  await application.host.store.withMigrationFileReferenceWrite((database) =>
    t.mock.method(database, "upsertLocalRunRecord", () => {
      throw new Error("database or disk is full");
    }),
  );
  await run([]);
  await loadRunHistory();
  const { runHistory, output } = useDesktopStore.getState();
  assert.deepEqual([runHistory.length, runHistory[0]!.status], [1, "success"]);
  assert.equal(output.type, "error");
});
