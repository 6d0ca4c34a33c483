/*
 * Runs projects through a test store and checks what the page then holds of their runs: the list,
 * the shown run and the stored reports. The tests work on the one `useDesktopStore`, so each
 * begins with `startTestStore`. Where the host's database or the server has to misbehave, a method
 * is replaced through `t.mock`, which puts it back when the test ends. The last test needs no
 * project: it sets the selection itself and moves the clock by hand.
 */
import assert from "node:assert/strict";
import { test } from "node:test";
import { setImmediate as settle } from "node:timers/promises";
import { translateDesktop } from "@orvanta/shared/i18n";
import { openNewProject } from "@orvanta/testing/application";
import { startTestStore } from "@orvanta/testing/store";
import { apiClient } from "../../server/index.ts";
import {
  ensureLocalRunStorageReport,
  loadRunHistory,
  loadWorkflows,
  run,
  selectRun,
  selectWorkflow,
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
  // With the run still shown, the last comparison could pass without anything having been read
  // again.
  showRun(null);
  await selectRun(listed!.runId);
  assert.deepEqual(useDesktopStore.getState().selectedRun!.report, selectedRun!.report);
});

test("a stored report tells what each step has answered, also where many have answered the same", async (t) => {
  const { application } = await startTestStore(t);
  await openNewProject(
    application,
    `const sayNode = workflow.createOutputNode({ name: "say" });
    for (const _ of [1, 2, 3]) await workflow.runNode(sayNode, "Hush. ".repeat(999), context);`,
  );
  await loadWorkflows();
  await run([]);
  const { selectedWorkflow, selectedRun } = useDesktopStore.getState();
  const { runId } = selectedRun!;
  await ensureLocalRunStorageReport(selectedWorkflow, runId);
  const stored = useDesktopStore.getState().localRunStorageReports[selectedWorkflow]![runId]!;
  assert.ok(stored.status === "ready");
  // Five characters tell a text from a missing one: `String(undefined)` would begin with "undef".
  // Each of the three steps has to have its own answer, though all are the same 5994 characters.
  const answers = stored.report.nodes.map(({ output }) => String(output).slice(0, 5));
  assert.deepEqual(answers, ["Hush.", "Hush.", "Hush."]);
});

test("a run that is no longer kept here is told of as such, also where a server doesn't know its project", async (t) => {
  const { application } = await startTestStore(t);
  await openNewProject(application, "");
  await loadWorkflows();
  useDesktopStore.setState(({ connection }) => ({ connection: { ...connection, apiKey: "k" } }));
  const errMessage = 'Workflow "w" does not exist.';
  t.mock.method(apiClient, "getRun", async () => ({ errCode: 404, errMessage }));
  await selectRun("gone");
  const { output } = useDesktopStore.getState();
  // Where the output is no error, the left side is `false` and the comparison fails as well. The
  // message expected is the page's own, not the one the server sent.
  assert.equal(output.type === "error" && output.errMessage, translateDesktop("runNotKept"));
});

test("a run that has ended stays so in the history while the host can't store its end", async (t) => {
  const { application } = await startTestStore(t);
  await openNewProject(application, "");
  await loadWorkflows();
  // Replaced only once the project is open, so that just the storing of runs fails from here on.
  await application.host.store.withMigrationFileReferenceWrite((database) =>
    t.mock.method(database, "upsertLocalRunRecord", () => {
      throw new Error("database or disk is full");
    }),
  );
  await run([]);
  await loadRunHistory();
  const { runHistory, output } = useDesktopStore.getState();
  // One entry: the run is neither lost nor listed twice after the history has been read again.
  assert.deepEqual([runHistory.length, runHistory[0]!.status], [1, "success"]);
  assert.equal(output.type, "error");
});

test("a schedule's run that has ended in another project isn't listed as running until its end is stored", async (t) => {
  const store = await startTestStore(t);
  const { application } = store;
  const { id } = await openNewProject(application, "");
  const other = await openNewProject(application, "");
  await loadWorkflows();
  await selectWorkflow(other.id, "local");
  await application.host.store.withMigrationFileReferenceWrite((database) =>
    t.mock.method(database, "upsertLocalRunRecord", () => {
      throw new Error("database or disk is full");
    }),
  );
  // Not awaited: the run goes on while the other project is open, and the next line waits until
  // the page has heard of its end.
  void application.call("runLocalProject", id, [], { requestId: "schedule:fire" });
  await store.until(({ localRunRecords }) => localRunRecords[id]?.[0]?.status === "success");
  await selectWorkflow(id, "local");
  await loadRunHistory();
  assert.equal(useDesktopStore.getState().runHistory[0]!.status, "success");
});

test("a server's run that others have started is asked for until it has ended, or nobody looks", async (t) => {
  t.mock.timers.enable({ apis: ["setTimeout"] });
  const run = { runId: "r", workflowName: "p", createdAt: "2026-05-01T10:00:00.000Z", args: [] };
  let status = "running";
  const data = () => [{ ...run, status }];
  // `data()` is built at each request, so a new `status` shows from the next one on.
  const ask = async () => ({ errCode: 0, errMessage: "", data: data() });
  const { mock } = t.mock.method(apiClient, "listRuns", ask);
  const load = async () => {
    useDesktopStore.setState({ selectedWorkflow: "p", selectedProjectSource: "server" });
    // The count begins before the load, whose own request is therefore part of every number below.
    mock.resetCalls();
    await loadRunHistory();
  };
  // Goes second by second and lets pending promises settle after each, since a timer that is set
  // only after an answer would be missed by one long tick. `settle` rests on `setImmediate`, which
  // isn't mocked.
  const countAfter = async (seconds: number) => {
    for (; seconds > 0; seconds -= 1) {
      t.mock.timers.tick(1000);
      await settle();
    }
    return mock.callCount();
  };
  await load();
  assert.equal(await countAfter(3), 3);
  status = "success";
  // Just one request more in a whole minute: the fourth learns of the end, and none follows it.
  assert.equal(await countAfter(60), 4);
  assert.equal(useDesktopStore.getState().runHistory[0]!.status, "success");

  status = "running";
  await load();
  useDesktopStore.setState({ selectedWorkflow: "q" });
  // The user has left before the first tick, so it stays at the request of the load.
  assert.equal(await countAfter(60), 1);
});
