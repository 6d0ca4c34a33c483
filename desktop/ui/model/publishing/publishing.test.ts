/*
 * Covers two sides of publishing: which execution targets a version may have, and how texts and
 * request ids are made. Targets go from unchecked input through the normalizer to command-line
 * options. Texts stay descriptions until they are formatted, so the language set last by
 * `initI18n` decides the wording, and the order of those calls matters.
 */
import assert from "node:assert/strict";
import { test } from "node:test";
import { initI18n } from "@orvanta/shared/i18n";
import type { WorkflowProjectType } from "@orvanta/shared/project-types";
import {
  createExecutionTargetCliArgs,
  createPublishFailureText,
  createPublishI18nText,
  createPublishRequestId,
  formatPublishProgressText,
  normalizeWorkflowVersionExecutionTargets,
  readWorkflowVersionExecutionTargets,
} from "./index.ts";

test("a version runs where its project can", () => {
  // The normalizer stops at its first complaint, so each case passes the checks that come before
  // its own. In the fourth, "macos" is accepted and the index 1 points at "linux".
  const refused: [targets: unknown, projectType: WorkflowProjectType, message: RegExp][] = [
    [[], "workflow", /must be an object/],
    [{ server: 1, desktop: [] }, "workflow", /server must be a boolean/],
    [{ server: true }, "workflow", /desktop must be an array/],
    [{ server: true, desktop: ["macos", "linux"] }, "workflow", /desktop\[1\] must be "macos" or/],
    [{ server: true, desktop: [] }, "kanban", /^kanban projects do not support Server/],
    [{ server: false, desktop: [] }, "conversation", /^Executable projects must enable Server/],
  ];
  for (const [targets, projectType, message] of refused) {
    assert.throws(() => normalizeWorkflowVersionExecutionTargets(targets, projectType), {
      message,
    });
  }
  // The repeated platform is dropped, so the options name it once.
  const given = { server: true, desktop: ["windows", "windows"] };
  const targets = normalizeWorkflowVersionExecutionTargets(given, "workflow");
  assert.deepEqual(targets, { server: true, desktop: ["windows"] });
  assert.deepEqual(createExecutionTargetCliArgs(targets), [
    "--server-runtime",
    "--desktop-platform",
    "windows",
  ]);
  // Without stored targets, the server side follows from the project type and the desktops from
  // the source mode.
  assert.deepEqual(readWorkflowVersionExecutionTargets(undefined, "source", "kanban"), {
    server: false,
    desktop: ["macos", "windows"],
  });
});

test("what a publishing says is in the language of whoever reads it", () => {
  const reason = createPublishI18nText("noFailureReason");
  const stage = createPublishI18nText("preparationStageBundling");
  // Stage and reason are nested descriptions, translated along with the sentence around them.
  const failure = createPublishI18nText("preparationStageFailedReason", { stage, reason });
  // Output falls back to stdout because stderr is empty. Its final newline survives, as trimming
  // serves only to detect blank text.
  const build = { error: "Exit 1", stderr: "", stdout: "src/index.ts: what?\n" };
  const orvantaI18n = { namespace: "desktop", key: "permissionDenied" };
  initI18n({ preference: "zh-CN" });
  assert.match(formatPublishProgressText(failure), /失败：服务器未返回失败原因。$/);
  initI18n({ preference: "en" });
  // The texts are formatted while this array is built, so English must already be set.
  const cases: [text: string, expected: RegExp][] = [
    [formatPublishProgressText(failure), /^Bundling\/minifying failed: The server did not/],
    [formatFailure("No.", { build }), /^No\.\n\nExit 1\n\nsrc\/index.ts: what\?\n$/],
    [formatFailure("No.", { orvantaI18n, build }), /^Your account lacks .*\n\nExit 1\n\nsrc/],
    [formatFailure("No.", { orvantaI18n: { ...orvantaI18n, key: "newer" } }), /^No\.$/],
  ];
  for (const [text, expected] of cases) assert.match(text, expected);
  // Each run of other characters becomes one hyphen, giving "a-b-c"; "///" leaves just "-", which
  // is replaced by "workflow".
  assert.match(createPublishRequestId("a b/c"), /^publish-a-b-c-[a-z0-9]+-[a-z0-9]{6}$/);
  assert.match(createPublishRequestId("///"), /^publish-workflow-/);
});

function formatFailure(errMessage: string, data: unknown): string {
  return formatPublishProgressText(createPublishFailureText(errMessage, data));
}
