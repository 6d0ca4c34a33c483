/*
 * Checks the pure functions behind the schedule screens without a browser: wording of triggers,
 * dates and fire reasons, conversion of parameters between form and stored input, and the choice
 * of targets. Most cases feed a value in and compare the exact result, so a changed English
 * message or a changed order of targets fails here.
 */
import assert from "node:assert/strict";
import { test } from "node:test";
import { initI18n } from "@orvanta/shared/i18n";
import type { WorkflowParamDefinition } from "@orvanta/shared/workflow-params";
import { createFormValues, formValuesToScheduleInputs } from "./editor/schedule-values.ts";
import { listScheduleTargets } from "./schedule-repository.ts";
import {
  formatFireReference,
  formatScheduleDate,
  formatWorkflowScheduleTrigger,
} from "./schedule-texts.ts";

// The expected texts below are English, so the language is set before a test asks for a message.
initI18n({ preference: "en" });

test("triggers and times are told in the user's language and the schedule's zone", () => {
  const windows = [
    { start: "09:00", end: "12:00" },
    { start: "13:00", end: "18:00" },
  ];
  // Days count from Monday as 1 to Sunday as 7, hence "Mon, Sun". The two windows are joined by a
  // slash.
  const trigger = { kind: "window-interval", weekdays: [1, 7], windows, intervalMinutes: 60 };
  assert.equal(
    formatWorkflowScheduleTrigger(trigger as never),
    "Mon, Sun 09:00-12:00 / 13:00-18:00, every 60 minutes",
  );
  // Noon UTC is 20:00 in Shanghai, eight hours ahead. For the unknown zone just the shape is
  // matched, because the hour, and even the day, may depend on the machine.
  const noon = "2026-01-05T12:00:00.000Z";
  assert.equal(formatScheduleDate(noon, "Asia/Shanghai"), "2026-01-05 20:00:00");
  assert.match(formatScheduleDate(noon, "Mars/Olympus"), /^2026-01-0\d \d\d:\d\d:\d\d$/);
  assert.equal(formatScheduleDate("soon"), "soon");
});

test("a fire shows its run, else why there was none, in words that the user knows", () => {
  const show = (reason?: string, runId?: string) => formatFireReference({ reason, runId }, "-");
  assert.equal(show("Any reason.", "run-1"), "run-1");
  assert.equal(show(), "-");
  // Each pair holds a stored reason and the text shown for it. The first is not recognised and
  // comes back unchanged, its trailing space included. The others show that an entrypoint is
  // understood with or without quotes, with a space in its name, and when the name is empty.
  for (const [reason, text] of [
    ["Only Workflow projects can be scheduled. ", "Only Workflow projects can be scheduled. "],
    [
      "The run was deleted while it waited for input.",
      "The Run was deleted while it waited for input.",
    ],
    ['Previous fire "f-1" is still running.', 'Previous trigger "f-1" is still running.'],
    ['Previous fire "f-1" has not finished.', 'Previous trigger "f-1" has not finished.'],
    ["Entrypoint main no longer exists.", 'Entrypoint "main" no longer exists.'],
    [
      'Entrypoint "main" no longer exists in the local Workflow source.',
      'Entrypoint "main" no longer exists.',
    ],
    ['Entrypoint "a b" no longer exists.', 'Entrypoint "a b" no longer exists.'],
    ['Unknown entrypoint "" for workflow "w".', 'Entrypoint "" no longer exists in Workflow "w".'],
  ] as const) {
    assert.equal(show(reason), text);
  }
});

test("parameters go back and forth between their types and the form", () => {
  const params = [
    { name: "count", type: "number" },
    { name: "loud", type: "boolean" },
    { name: "tags", multiple: true },
    { name: "note", label: "Note", required: true },
    { name: "left", defaultValue: "" },
    { name: "to", defaultValue: "Ada" },
    { name: "stamps", multiple: true, defaultValue: "owl" },
  ] as WorkflowParamDefinition[];
  // The values that are easily lost are here on purpose: `false`, an empty text where the default
  // is "Ada", and an empty list where the default is "owl". Each must survive the round trip and
  // not turn into its default. `left` was never stored and must stay absent, and `gone` has no
  // definition and is dropped.
  const stored = { count: 3, loud: false, tags: ["a", "b"], note: "x", to: "", stamps: [] };
  const values = createFormValues(params, { ...stored, gone: 1 });
  assert.deepEqual(formValuesToScheduleInputs(params, values), stored);
  // A lone space does not satisfy a required parameter. The message uses the label where there is
  // one, and otherwise the name, as with `count` below.
  assert.throws(() => formValuesToScheduleInputs(params, { ...values, note: " " }), {
    message: "Entrypoint parameter “Note” is required.",
  });
  assert.throws(() => formValuesToScheduleInputs(params, { ...values, count: "many" }), {
    message: "Entrypoint parameter “count” must be a number.",
  });
});

test("a schedule leaves defaults to the day of each run", () => {
  const params = [
    { name: "prompt", defaultValue: "\nWrite a poem.\n" },
    { name: "lines", type: "number", defaultValue: "12" },
    { name: "rhymes", type: "boolean", defaultValue: "true" },
    { name: "tags", multiple: true, defaultValue: "old" },
    { name: "card", type: "number" },
  ] as WorkflowParamDefinition[];
  // These 19 digits exceed the largest integer that a JavaScript number holds exactly, so the
  // value has to stay text although the parameter is a number. The untouched defaults are left out
  // of the result.
  const card = "6222021234567890123";
  const values = { ...createFormValues(params, {}), card };
  assert.deepEqual(formValuesToScheduleInputs(params, values), { card });
});

test("a server project is scheduled at exactly one of its online versions", () => {
  // In order: the resolved version goes before the latest; a draft gives way to the latest; a
  // latest version that is not online is ignored; the words "draft" and "latest" are no exact
  // versions and leave nothing.
  const cases: [versions: string[], latest: string | null, shown: string, targets: string[]][] = [
    [["1.0.0", "1.1.0"], "1.1.0", "1.0.0", ["1.0.0", "1.1.0"]],
    [["1.0.0", "1.1.0"], "1.1.0", "draft", ["1.1.0", "1.0.0"]],
    [["1.0.0"], "1.1.0", "1.1.0", ["1.0.0"]],
    [["draft", "latest"], "latest", "draft", []],
  ];
  for (const [online, latest, resolvedTarget, targets] of cases) {
    const project = { versions: online.map((version) => ({ version })), latest };
    assert.deepEqual(listScheduleTargets(project, "server", { resolvedTarget }), targets);
    assert.deepEqual(listScheduleTargets(project, "local"), ["dev"]);
  }
});
