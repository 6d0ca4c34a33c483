/*
 * Checks how a local run takes the answer to its question, with a real workflow behind the store.
 * Each test lets `askForWay` bring a run to its question and then uses the `answer` it gets back,
 * so answers can be sent twice or left open while something else happens.
 */
import assert from "node:assert/strict";
import { test, type TestContext } from "node:test";
import { initI18n } from "@orvanta/shared/i18n";
import { openNewProject } from "@orvanta/testing/application";
import { startTestStore } from "@orvanta/testing/store";
import {
  cancelWorkflowRun,
  loadWorkflows,
  run,
  submitUserInput,
  useDesktopStore,
} from "../index.ts";

initI18n({ preference: "en" });

const readRun = () => useDesktopStore.getState().selectedRun!;

/** Runs a workflow that asks for a way, and then tells which one it has gone. */
async function askForWay(t: TestContext, lines = "") {
  const store = await startTestStore(t);
  await openNewProject(
    store.application,
    `const askNode = workflow.createUserInputNode({
      name: "ask",
      createRequestId: () => "crossroads",
      resolveRequest: () => ({ title: "Where to?", params: [{ name: "way", flag: "--way" }] }),
    });
    const { way } = (await workflow.runNode(askNode, args, context)).values;
    console.log("went " + way);
    ${lines}`,
  );
  await loadWorkflows();
  await run([]);
  const { runId, pendingUserInput } = readRun();
  // The id and the question are the ones read at the start, so a second call answers the same
  // question even when the run has gone on.
  const answer = (way: string) => submitUserInput(runId, pendingUserInput!, { way });
  return { store, runId, answer };
}

test("of two answers to one question, the run goes on with the first alone", async (t) => {
  const { answer } = await askForWay(t);
  // Both calls begin before either has settled. The first marks the run as answered, and the
  // second is refused with 400 without reaching the workflow.
  const answers = await Promise.all([answer("left"), answer("right")]);
  assert.deepEqual([answers[0].errCode, answers[1].errCode], [0, 400]);
  assert.deepEqual([readRun().status, readRun().stdout.trim()], ["success", "went left"]);
});

test("a run can be stopped from the moment in which it has its answer", async (t) => {
  const { store, runId, answer } = await askForWay(
    t,
    "await new Promise(() => setInterval(() => {}, 9));",
  );
  const answered = answer("left");
  // The action begins once the answer has been accepted, which is the earliest moment this test
  // wants to stop the run in.
  await store.until(({ projectAction }) => projectAction);
  await cancelWorkflowRun(runId);
  assert.equal(readRun().status, "aborted");
  await answered;
  const { selectedWorkflow } = useDesktopStore.getState();
  // The late end of the answer must not overwrite the status, neither on the page nor in the
  // stored record.
  const stored = await store.application.call("getLocalRunRecord", selectedWorkflow, runId);
  assert.deepEqual([readRun().status, stored?.status], ["aborted", "aborted"]);
});
