/*
 * Checks the way from stored info to a draft and back: ids and languages that the editor doesn't
 * know must survive it, and a project for certain platforms must keep at least one.
 */
import assert from "node:assert/strict";
import { test } from "node:test";
import type { WorkflowProjectInfo } from "@orvanta/shared/project-info";
import type { ProjectSummary } from "../../model/projects/index.ts";
import { createProjectInfo, isPlatformMissing, readInfoDraft } from "./info-draft.ts";

/**
 * Mixes both sorts on purpose of the cases below: offline, signed and linux are unknown to the
 * editor, the other ids are known. The language keys differ in case from the editor's.
 */
const STORED: WorkflowProjectInfo = {
  localizedNames: { ja: "お茶", "zh-cn": "茶", EN: "Tea" },
  declarations: ["offline", "multiplatform", "signed"],
  platformSupport: { mode: "specific", platforms: ["linux", "web", "macos"] },
};
const local = { projectInfo: STORED };
const draft = readInfoDraft({ name: "Tea", projectType: "workflow", local } as ProjectSummary);

test("what the editor doesn't know, or doesn't show, keeps its value and its place", () => {
  // An untouched draft changes only the spelling of the language keys.
  const unchanged = createProjectInfo(STORED, draft);
  assert.deepEqual(unchanged, {
    ...STORED,
    localizedNames: { ja: "お茶", "zh-CN": "茶", en: "Tea" },
  });
  // A blank name is dropped and the other trimmed. Unticked web goes, linux stays though it isn't
  // in the draft, and windows follows the kept macos.
  const changed = createProjectInfo(STORED, {
    ...draft,
    declarations: ["multilingual", "multiplatform"],
    platforms: ["windows", "macos"],
    localizedNames: { "zh-CN": " ", en: " Green tea " },
  });
  assert.deepEqual(changed, {
    localizedNames: { ja: "お茶", en: "Green tea" },
    declarations: ["offline", "multiplatform", "signed", "multilingual"],
    platformSupport: { mode: "specific", platforms: ["linux", "macos", "windows"] },
  });
  // Without multiplatform the platform fields of the draft are ignored and the stored support
  // stands.
  const hidden = { ...draft, declarations: [], platforms: [], platformMode: "agnostic" } as const;
  assert.deepEqual(createProjectInfo(STORED, hidden).platformSupport, STORED.platformSupport);
  const agnostic = { ...hidden, declarations: ["multiplatform"] };
  assert.deepEqual(createProjectInfo(STORED, agnostic).platformSupport, { mode: "agnostic" });
});

test("a project for certain platforms needs one, be it one that only a later version knows", () => {
  // The stored linux still counts, so no platform is missing.
  const none = { ...draft, platforms: [] };
  assert.equal(isPlatformMissing(STORED, none), false);
  const platformSupport = { mode: "specific" as const, platforms: ["web"] };
  const known = { ...STORED, platformSupport };
  assert.equal(isPlatformMissing(known, none), true);
  assert.equal(isPlatformMissing(known, { ...none, declarations: [] }), false);
});
