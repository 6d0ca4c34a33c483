/*
 * Drives the page's store against the application that startTestStore gives, with small projects
 * whose code is passed in as text. A run is started either by the page through run, or past it by
 * calling runLocalProject on the application, as a schedule would. In the first case the store can
 * be read once run settles. In the second it learns of the run from events or from the history, so
 * the tests wait for a state before they check it.
 */
import assert from "node:assert/strict";
import { once } from "node:events";
import { writeFile } from "node:fs/promises";
import { createServer } from "node:http";
import type { AddressInfo } from "node:net";
import path from "node:path";
import { test } from "node:test";
import { setTimeout as pause } from "node:timers/promises";
import { readOutputItemsFromReport } from "@orvanta/shared/live-runs";
import { openNewProject } from "@orvanta/testing/application";
import { startTestStore } from "@orvanta/testing/store";
import { readCopyableRunContent, type LocalRunRecord } from "../../model/runs/index.ts";
import {
  cancelWorkflowRun,
  loadRunHistory,
  loadRunLogs,
  loadWorkflows,
  run,
  selectRun,
  selectWorkflow,
  useDesktopStore,
} from "../index.ts";

// The first node yields its sentence as a stream and the second hands it over whole, so the copy
// has to join both kinds of output.
test("once a run has ended, all that it has said is copied, not only what has streamed", async (t) => {
  const { application } = await startTestStore(t);
  await openNewProject(
    application,
    `const tellNode = workflow.createOutputNode({
      name: "tell",
      stream: async function* () { yield "The oven is warm."; },
      format: ({ items }) => workflow.createOutputPayload({ items }),
    });
    await workflow.runStreamNode(tellNode, {}, context);
    const sayNode = workflow.createOutputNode({ name: "say" });
    await workflow.runNode(sayNode, "The bread is in.", context);`,
  );
  await loadWorkflows();
  await run([]);
  const { selectedRun, runOutputMarkdown: outputMarkdown } = useDesktopStore.getState();
  const copied = readCopyableRunContent(selectedRun, { outputMarkdown });
  for (const said of ["The oven is warm.", "The bread is in."]) assert.match(copied, RegExp(said));
});

// The project's code doesn't await its fetch, so the run succeeds at once while the open request
// keeps the process alive.
test("a run ends before its process, and its log is read when that has said everything", async (t) => {
  const store = await startTestStore(t);
  const server = createServer();
  // Listens before the run starts, because a request that came earlier would be missed and the
  // wait below would never end.
  const asked = once(server, "request");
  await once(server.listen(0, "127.0.0.1"), "listening");
  t.after(() => server.close().closeAllConnections());
  const { port } = server.address() as AddressInfo;
  await openNewProject(
    store.application,
    `fetch("http://127.0.0.1:${port}").catch(() => console.error("No answer."));`,
  );
  await loadWorkflows();
  await run([]);
  const { runId, status, stderr } = useDesktopStore.getState().selectedRun!;
  assert.deepEqual([status, stderr], ["success", ""]);
  // Not awaited yet: the log is complete only when the fetch has failed, and that takes the cut
  // connection two lines below.
  const logs = loadRunLogs({ runId });
  await asked;
  server.closeAllConnections();
  await logs;
  assert.equal(useDesktopStore.getState().selectedRun!.stderr, "No answer.\n");
});

test("a schedule's run stands in the list, and takes nothing from whoever fills in a form", async (t) => {
  const store = await startTestStore(t);
  const { id } = await openNewProject(store.application, "");
  await loadWorkflows();
  await store.application.call("runLocalProject", id, [], { requestId: "schedule:fire" });
  // The call's answer goes to the test, not to the page, whose history follows by itself.
  await store.until(({ runHistory }) => runHistory[0]?.status === "success");
  assert.equal(useDesktopStore.getState().selectedRun, null);
});

test("a schedule's run is known from its start, whatever project is open then", async (t) => {
  const store = await startTestStore(t);
  const { application } = store;
  const say = (text: string) =>
    `await workflow.runNode(workflow.createOutputNode({ name: "${text}" }), "${text}", context);`;
  const { id, folderPath } = await openNewProject(
    application,
    `${say("One.")}
    while (!process.getBuiltinModule("fs").existsSync("go")) await new Promise((next) => setTimeout(next, 9));
    ${say("Two.")}`,
  );
  const other = await openNewProject(application, "");
  await loadWorkflows();
  await selectWorkflow(other.id, "local");
  // Awaited only after the file "go" is written, since the project loops until it finds that file.
  const ended = application.call("runLocalProject", id, ["rye"], { requestId: "schedule:fire" });
  const listSaid = (run?: LocalRunRecord | null) =>
    readOutputItemsFromReport(run?.report).map(({ content }) => content);
  // The other project is selected here, yet the first sentence must arrive among the records of
  // this one.
  await store.until(({ localRunRecords: { [id]: runs } }) => listSaid(runs?.[0]).length === 1);

  await selectWorkflow(id, "local");
  await loadRunHistory();
  const [listed] = useDesktopStore.getState().runHistory;
  assert.deepEqual([listed?.status, listed?.args], ["running", ["rye"]]);
  await selectRun(listed!.runId);
  assert.deepEqual(listSaid(useDesktopStore.getState().selectedRun), ["One."]);
  await writeFile(path.join(folderPath, "go"), "");
  await ended;
  await store.until(({ selectedRun }) => selectedRun?.status === "success");
  assert.deepEqual(listSaid(useDesktopStore.getState().selectedRun), ["One.", "Two."]);
});

test("a run that somebody else has started, and that tells nothing more, can be stopped", async (t) => {
  const store = await startTestStore(t);
  const { application } = store;
  const { id } = await openNewProject(
    application,
    `await workflow.runNode(workflow.createOutputNode({ name: "say" }), "Hush.", context);
    await new Promise(() => setInterval(() => {}, 9));`,
  );
  const ended = application.call("runLocalProject", id, [], { requestId: "schedule" });
  // Nobody looks at the project yet.
  const isSaid = async () => {
    const [run] = await application.call("listLocalRunRecords", id);
    const record = run && (await application.call("getLocalRunRecord", id, run.runId));
    // The array matters: without a record it gives "[null]", while undefined alone would give no
    // string to search.
    return JSON.stringify([record]).includes("Hush.");
  };
  // The run's only output is told before the page loads anything, so no later event can bring the
  // run to the page.
  while (!(await isSaid())) await pause(20);
  await loadWorkflows();
  await loadRunHistory();
  // The default is evaluated only when the history has no first entry, and then fails the test.
  const [{ runId } = assert.fail("The history is empty.")] = useDesktopStore.getState().runHistory;
  await selectRun(runId);
  await cancelWorkflowRun(runId);
  assert.equal(useDesktopStore.getState().selectedRun!.status, "aborted");
  // The host's own answer must agree with what the page shows.
  assert.equal((await ended).runRecord!.status, "aborted");
});
