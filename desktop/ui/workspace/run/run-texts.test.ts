/*
 * Checks the wording of run titles and argument lists, and which runs are listed beside a selected
 * one. The expected strings are English, so the language is set before the tests run.
 */
import assert from "node:assert/strict";
import { before, test } from "node:test";
import { initI18n } from "@orvanta/shared/i18n";
import type { RunHistoryEntry } from "../../model/runs/index.ts";
import { listRuns } from "./listed-runs.ts";
import { formatWorkflowRunArgs, formatWorkflowRunSummaryTitle } from "./run-texts.ts";

before(() => initI18n({ systemLanguages: ["en"] }));

const createRun = (runId: string, createdAt: string) => ({ runId, createdAt }) as RunHistoryEntry;

test("a run is named by its entrypoint and its time, as far as they are known", () => {
  const createdAt = "2026-05-01T14:03:00"; // Local time.
  // Each run takes another path: a padded title is trimmed, a blank one gives way to the default
  // wording, and an unreadable time without an id leaves out both time and brackets.
  const titles = [
    { entrypointId: "plan", entrypointTitle: " Plan ", createdAt },
    { entrypointId: "main", entrypointTitle: " ", createdAt },
    { entrypointTitle: "Plan", createdAt: "yesterday" },
  ].map(formatWorkflowRunSummaryTitle);
  assert.deepEqual(titles, [
    "Run record · Plan [plan] · 05-01 14:03",
    "Run record · Default/legacy entrypoint [main] · 05-01 14:03",
    "Run record · Plan",
  ]);
  assert.equal(formatWorkflowRunArgs(["--message", "hello world"]), "--message hello world");
  assert.equal(formatWorkflowRunArgs([""]), "No arguments");
  const files = ["guests.txt", "menu.csv"].map((name) => {
    return { id: `wf_${name}`, name, mimeType: "", size: 1, kind: "file", storage: "local" };
  });
  // `[1]` is JSON too but refers to no file, so it stays as written.
  const args = ["--loud", "--files", JSON.stringify(files), "[1]"];
  assert.equal(formatWorkflowRunArgs(args), "--loud --files guests.txt, menu.csv [1]");
});

test("beside a selected run, the newest 20 are listed; without one, the history as it is", () => {
  const runs = Array.from({ length: 25 }, (_, minute) =>
    createRun(`run-${minute}`, `2026-05-01T14:${10 + minute}:00.000Z`),
  );
  assert.equal(listRuns(runs, null), runs);
  // Not in the history, and as new as run-24: it must still come first, and takes one of the 20
  // places.
  const twin = createRun("run-9999", runs[24]!.createdAt);
  const ids = listRuns(runs, twin).map(({ runId }) => runId);
  assert.deepEqual([ids.length, ...ids.slice(0, 3)], [20, "run-9999", "run-24", "run-23"]);
  // Being selected doesn't bring the oldest of 25 into the list.
  assert.ok(!listRuns(runs, runs[0]!).includes(runs[0]!));
});
