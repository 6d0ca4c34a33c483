/*
 * Puts project info through the module's index as its callers do: from raw values to a normalized
 * record, from there into a `package.json`, and on to the names for display and search. No disk is
 * needed, as all input is plain objects. Refusals are compared by their full message, so a
 * reworded error fails here too.
 */
import assert from "node:assert/strict";
import { test } from "node:test";
import {
  matchesWorkflowProjectSearch,
  normalizeWorkflowProjectInfo,
  readWorkflowProjectInfo,
  resolveWorkflowProjectName,
  writeWorkflowProjectInfo,
} from "./index.ts";

/**
 * Written out, not built by the module, so that a changed default fails the test.
 */
const DEFAULT_INFO = {
  localizedNames: {},
  declarations: [],
  platformSupport: { mode: "agnostic" },
};

test("info is trimmed and freed of repeats", () => {
  // Both spellings of `zh-CN` trim to one key and the later name wins, while the blank `en` goes.
  // "linux" is not among the offered platforms and is still kept.
  assert.deepEqual(
    normalizeWorkflowProjectInfo({
      localizedNames: { " zh-CN ": " 看板 ", en: " ", "zh-CN": "板" },
      declarations: ["multilingual", " multilingual ", "multiplatform"],
      platformSupport: { mode: "specific", platforms: ["linux"] },
    }),
    {
      localizedNames: { "zh-CN": "板" },
      declarations: ["multilingual", "multiplatform"],
      platformSupport: { mode: "specific", platforms: ["linux"] },
    },
  );
});

test("malformed info is refused with its field", () => {
  // Each case is a value for `projectInfo` and the end of its message; the loop puts the common
  // start before it.
  const cases: [unknown, string][] = [
    [null, " must be an object."],
    [{ localizedNames: [] }, ".localizedNames must be an object."],
    [{ localizedNames: { " ": "x" } }, ".localizedNames contains an empty locale."],
    [{ localizedNames: { " en": 1 } }, ".localizedNames.en must be a string."],
    [{ declarations: "x" }, ".declarations must be an array."],
    [{ declarations: ["a", "Web"] }, ".declarations[1] must be a lowercase identifier."],
    [{ platformSupport: {} }, '.platformSupport.mode must be "agnostic" or "specific".'],
    [
      { platformSupport: { mode: "agnostic", platforms: [] } },
      ".platformSupport.platforms is not allowed in agnostic mode.",
    ],
    [
      { platformSupport: { mode: "specific" } },
      ".platformSupport.platforms must contain at least one platform.",
    ],
  ];
  for (const [projectInfo, message] of cases) {
    assert.throws(() => readWorkflowProjectInfo({ orvanta: { projectInfo } }), {
      message: `orvanta.projectInfo${message}`,
    });
  }
  assert.deepEqual(readWorkflowProjectInfo({ orvanta: {} }), DEFAULT_INFO);
  // The `id` and the `kanban` key must outlast the write.
  assert.deepEqual(writeWorkflowProjectInfo({ id: "", orvanta: { kanban: 1 } }, DEFAULT_INFO), {
    id: "",
    orvanta: { kanban: 1, projectInfo: DEFAULT_INFO },
  });
});

test("a project is shown and found by its names", () => {
  const info = normalizeWorkflowProjectInfo({ localizedNames: { EN: "Tasks", "zh-CN": "任务" } });
  // "en-US" has no entry and falls back to "en", which finds the key `EN` without regard to case.
  // "zh-TW" falls back to "zh-cn" in the same way. "fr" and a missing locale end at the default
  // name, trimmed.
  const names = ["en", "en-US", "zh-TW", "fr", undefined].map((locale) =>
    resolveWorkflowProjectName(" Aufgaben ", info, locale),
  );
  assert.deepEqual(names, ["Tasks", "Tasks", "任务", "Aufgaben", "Aufgaben"]);

  const matches = (query: string) => matchesWorkflowProjectSearch("Aufgaben", info, query);
  // An empty query finds every project, and "gabe" shows that a match may lie within a word.
  assert.deepEqual(["", " TASK", "任", "gabe", "x"].map(matches), [true, true, true, true, false]);
  // A capital with a dot, and an accent that is a character of its own.
  for (const [name, query] of [
    ["İstanbul", "istanbul"],
    ["Cafe\u0301", "CAF\u00c9"],
  ] as const) {
    assert(matchesWorkflowProjectSearch(name, info, query), query);
  }
});
