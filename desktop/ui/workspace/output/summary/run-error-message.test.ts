/*
 * Checks which text a run that has not succeeded gives as its reason. Each case lays a few fields
 * over one and the same live run record and compares the whole message, so the cases also show
 * which source wins when there are several.
 */
import assert from "node:assert/strict";
import { test } from "node:test";
import { initI18n } from "@orvanta/shared/i18n";
import { createLiveLocalRunRecord, type LocalRunRecord } from "../../../model/runs/index.ts";
import { readRunErrorMessage } from "./run-error-message.ts";

// The expected messages are English texts, so the language has to be set before a case is read.
initI18n({ preference: "en" });

test("a run tells what has ended it", () => {
  // Holds just the fields that the message is read from; the cast lets it stand in for a full
  // report.
  const say = (errMessage: string) =>
    ({ nodes: [], result: { ok: true, data: { errCode: 1, errMessage } } }) as never;
  const cases: [run: Partial<LocalRunRecord>, message: string][] = [
    [{ status: "failed", report: say("No milk."), stderr: "A warning\n" }, "No milk."],
    [
      {
        status: "failed",
        report: {
          ...(say("No route") as object),
          failure: { outerMessages: ["The shop cannot be reached."], place: "index.ts:3:5" },
        } as never,
      },
      "No route\nThe shop cannot be reached.\nindex.ts:3:5",
    ],
    [{ status: "failed", stderr: "\n \x1b[31mThe cow has gone.\x1b[0m\n" }, "The cow has gone."],
    [{ status: "failed" }, "Workflow execution failed."],
    [{ status: "aborted", report: say("user_cancelled") }, "Run cancelled."],
    [{ status: "aborted", report: say("Orvanta CLI process was interrupted.") }, "Run cancelled."],
    [
      { status: "aborted", interrupted: true, report: say("It waits for user input.") },
      "The run was interrupted before its final result could be saved.",
    ],
  ];
  const run = createLiveLocalRunRecord({ runId: "r", workflowName: "w", startedAt: "2026-01-01" });
  for (const [end, message] of cases) {
    // The fields of the case come last and so replace those of the live run.
    assert.equal(readRunErrorMessage({ ...run, ...end }), message);
  }
});
