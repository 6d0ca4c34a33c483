import assert from "node:assert/strict";
import { test } from "node:test";
import { openNewProject } from "@orvanta/testing/application";
import { startTestStore } from "@orvanta/testing/store";
import { loadRunHistory, loadWorkflows, run, useDesktopStore } from "../index.ts";

test("a run that has ended stays so in the history while the host can't store its end", async (t) => {
  const { application } = await startTestStore(t);
  await openNewProject(application, "");
  await loadWorkflows();
  t.mock.method(application.host.store.getLocalDesktopStore(), "upsertLocalRunRecord", () => {
    throw new Error("database or disk is full");
  });
  await run([]);
  await loadRunHistory();
  const { runHistory, output } = useDesktopStore.getState();
  assert.deepEqual([runHistory.length, runHistory[0]!.status], [1, "success"]);
  assert.equal(output.type, "error");
});
