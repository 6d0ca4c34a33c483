/*
 * Checks how a server preparation is polled to its end, and how a restored one reports into the
 * publish progress of the store. The API call and the timer are mocked, so the real loop runs
 * through scripted answers without its pauses. The order of those answers matters: each poll takes
 * the next one, also across several waits in one test.
 */
import assert from "node:assert/strict";
import { test, type TestContext } from "node:test";
import { initI18n } from "@orvanta/shared/i18n";
import {
  createPublishProgress,
  formatPublishProgressText,
  type PublishProgress,
} from "../../model/publishing/index.ts";
import { apiClient, type ApiResponse, type ServerPreparationJob } from "../../server/index.ts";
import { useDesktopStore } from "../index.ts";
import { monitorRestoredPreparation, waitForServerPreparation } from "./index.ts";

initI18n({ preference: "en" });

const queued: ServerPreparationJob = {
  jobId: "j",
  workflowId: "p",
  status: "queued",
  stage: "queued",
  createdAt: "",
};
const installing = { ...queued, status: "preparing", stage: "installing" } as const;
const failed = { ...queued, status: "failed", stage: "bundling" } as const;

/** The server answers each question with the next of the jobs; nobody has to wait between them. */
function answerWith(t: TestContext, ...jobs: ServerPreparationJob[]) {
  t.mock.method(globalThis, "setTimeout", (next: () => void) => void setImmediate(next));
  // With the jobs used up, data is undefined, which ends a wait as a missing result.
  const answer = async () => ({ errCode: 0, errMessage: "", data: jobs.shift() });
  return t.mock.method(apiClient, "getPreparation", answer).mock;
}

test("a preparation is followed to its end", async (t) => {
  const result = { executionTargets: { server: true, desktop: [] } };
  const success = { ...queued, status: "success", stage: "committing" } as const;
  // The first wait takes three jobs, the next two take one each, and the aborted one takes the
  // last.
  answerWith(t, queued, installing, { ...success, result }, success, failed, queued);
  const stages: string[] = [];
  const job = { workflowId: "p", jobId: "j", onJob: (at: typeof queued) => stages.push(at.stage) };
  assert.deepEqual((await waitForServerPreparation(job)).data, result);
  assert.deepEqual(stages, ["queued", "installing", "committing"]);
  assert.match((await waitForServerPreparation(job)).errMessage, /build result is missing/);
  const { errCode, errMessage } = await waitForServerPreparation(job);
  assert.equal(errCode, 500);
  assert.match(errMessage, /^Bundling\/minifying failed: The server did not return a failure/);
  // The mock ignores the signal, so the queued job is still read; the abort counts only after the
  // pause.
  const signal = AbortSignal.abort();
  assert.equal((await waitForServerPreparation({ ...job, signal })).errCode, 499);
});

test("a server that can't be asked for a while goes on preparing all the same", async (t) => {
  const pauses: number[] = [];
  t.mock.method(globalThis, "setTimeout", (next: () => void, milliseconds: number) => {
    pauses.push(milliseconds);
    setImmediate(next);
  });
  const lost: ApiResponse<never> = { errCode: 503, errMessage: "No.", isUnanswered: true };
  const refused: ApiResponse<never> = { errCode: 500, errMessage: "It is gone." };
  const under = { errCode: 0, errMessage: "", data: installing };
  // Each lost answer doubles the pause, from 750 to 1500, 3000 and 6000, whatever its errCode; the
  // answered one resets it to 750. The refusal ends the wait without another pause.
  const answers = [under, lost, lost, { ...lost, errCode: -1 }, under, refused];
  t.mock.method(apiClient, "getPreparation", async () => answers.shift()!);
  assert.deepEqual(await waitForServerPreparation({ workflowId: "p", jobId: "j" }), refused);
  assert.deepEqual(pauses, [750, 1500, 3000, 6000, 750]);
});

test("one that was found under way shows how it ends, unless the user has turned to another", async (t) => {
  const show = (requestId: string) => {
    const publishProgress = createPublishProgress({ requestId } as PublishProgress);
    useDesktopStore.setState({ publishProgress });
  };
  const read = () => useDesktopStore.getState().publishProgress!;
  const questions = answerWith(t, installing, failed, installing, failed);
  show("preparation-j");
  // Both calls name job j: the second returns at once while the first follows it, so only the
  // first asks, twice.
  await Promise.all([1, 2].map(() => monitorRestoredPreparation(queued, "Tea")));
  assert.equal(questions.callCount(), 2);
  assert.deepEqual(
    [read().phase, read().resultPhase, read().progress],
    ["failed", "preparing", 100],
  );
  assert.match(formatPublishProgressText(read().message), /^Bundling/);

  show("publish-another");
  // Job j can be followed again, as its end has released it. Its request id is not the one shown
  // now, so neither its stage nor its failure touches the progress.
  await monitorRestoredPreparation(queued, "Tea");
  assert.equal(read().phase, "saving");
});
