/*
 * Builds small run records and checks which texts end the answer: the output alone, or the output
 * followed by a reason.
 */
import assert from "node:assert/strict";
import { test } from "node:test";
import { initI18n } from "../../i18n/index.ts";
import type { LiveRunRecord } from "../types.ts";
import { readAnswerEnd } from "./index.ts";

initI18n({ preference: "en" });

test("an answer that broke off keeps what was said, and tells why it has ended", () => {
  const items = [{ id: "1", title: "Output", content: "Half a word", contentType: "markdown" }];
  const outputs = [{ order: 1, nodeName: "output", output: { errCode: 0, errMessage: "", items } }];
  // Fills in just what these cases need, which is why the record has to be cast.
  const read = (result: object, status = "failed") => {
    const report = { status, nodes: [], outputs, result };
    const run = { runId: "r", status, stdout: "", stderr: "", report };
    return readAnswerEnd(run as unknown as LiveRunRecord).items.map(({ content }) => content);
  };
  const error = { type: "workflow_execution", message: "The server has gone." };
  // A result that isn't ok marks the run as broken off, so the reason follows the partial output.
  assert.deepEqual(read({ ok: false, error }), ["Half a word", "The server has gone."]);
  // Here the result is ok, and the status "aborted" alone causes the added line.
  const cancellation = { ok: true, data: { errCode: 499, errMessage: "user_cancelled" } };
  assert.deepEqual(read(cancellation, "aborted"), ["Half a word", "Run cancelled."]);
  // Its own words say what the workflow wants to say.
  assert.deepEqual(read({ ok: true, data: { errCode: 1, errMessage: "No." } }), ["Half a word"]);
});
