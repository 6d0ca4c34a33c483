/*
 * Checks the texts that a user reads about a run: why it failed, how long it took and what its log
 * says. Tables of inputs and expected texts fix the order in which sources of a message are tried.
 */
import assert from "node:assert/strict";
import { test } from "node:test";
import { initI18n } from "@orvanta/shared/i18n";
import {
  formatDuration,
  readWorkflowErrorDisplayMessage,
  readWorkflowReportErrorMessage,
  removeTerminalCodes,
} from "./index.ts";

// Has to run before the tests, since they compare translated texts word for word.
initI18n({ preference: "zh-CN" });

test("an error is told by its translation, else by its direct cause", () => {
  const descriptor = { namespace: "common", key: "runCancelledFallback" };
  const cause = { message: " cause ", cause: { message: "inner" } };
  // A cause that repeats the message is followed inwards until the text differs: own, own, own,
  // then "cause". The search stops there, so "inner" is never shown. A descriptor rules the cause
  // out even if its key has no translation, which leaves "own".
  const cases: [unknown, string][] = [
    [undefined, ""],
    [{}, "Workflow 执行失败。"],
    [{ message: " own " }, "own"],
    [{ message: "own", cause }, "cause"],
    [{ message: "own", cause: { message: "own", cause: { message: "own", cause } } }, "cause"],
    [{ message: "own", cause, metadata: { orvantaI18n: descriptor } }, "运行已取消。"],
    [{ message: "own", cause, orvantaI18n: { ...descriptor, key: "gone" } }, "own"],
  ];
  for (const [error, message] of cases) {
    assert.equal(readWorkflowErrorDisplayMessage(error), message);
  }
});

test("a run is told by its result, else by its first failed step", () => {
  const read = (report: object) => readWorkflowReportErrorMessage(report as never);
  const failed = { status: "failed", name: "llm", error: { message: "broken" } };
  const result = (errCode: unknown, errMessage: string) => ({ data: { errCode, errMessage } });
  const nodes = [{ status: "success" }, failed, { ...failed, error: { message: "later" } }];
  assert.equal(read({ result: { ok: false, error: { message: "refused" } }, nodes }), "refused");
  assert.equal(read({ result: result(7, " refused "), nodes }), "refused");
  assert.equal(read({ result: result(0, "refused"), nodes }), "[llm] broken");
  // A code counts only as a number other than 0, so the string "7" reports nothing.
  assert.equal(read({ result: result("7", "refused"), nodes: [] }), undefined);
  const named = { ...failed, error: { message: "broken", nodeName: "think" } };
  // A blank message falls through to the nodes, where the error's own node name goes before the
  // step's.
  assert.equal(read({ result: result(7, " "), nodes: [named] }), "[think] broken");
});

test("durations", () => {
  // Negative values are raised to 0, and seconds begin at exactly 1000 ms.
  const texts = [undefined, Infinity, -1, 0, 999, 1000, 60_000].map(formatDuration);
  assert.deepEqual(texts, ["-", "-", "0ms", "0ms", "999ms", "1.00s", "60.00s"]);
});

test("a log is read without what steers a terminal", () => {
  const link = "\x1b]8;;https://bakery.example\x1b\\the bakery\x1b]8;;\x1b\\";
  const printed = `\x1b]0;Oven\x07\x1b[?25l\x1b[2K\x1b[38;5;9mHot\x1b(B\x1b[m from ${link}\x1b7\x1b=.`;
  assert.equal(removeTerminalCodes(printed), "Hot from the bakery.");
  const json = JSON.stringify([printed, "\x1b", "b"]);
  assert.equal(removeTerminalCodes(json), String.raw`["Hot from the bakery.","\u001b","b"]`);
});
