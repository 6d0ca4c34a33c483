/*
 * Checks which text a reader is offered and which heading lines are taken out of it.
 */
import assert from "node:assert/strict";
import { test } from "node:test";
import { selectDesktopReleaseNotes, stripReleaseNotesSectionHeadings } from "./index.ts";

test("notes are in the reader's language, else English readers get the others", () => {
  const both = { "zh-CN": " 新 ", en: "New" };
  assert.equal(selectDesktopReleaseNotes(both, undefined, "en-GB"), "New");
  assert.equal(selectDesktopReleaseNotes(both, undefined, "zh-CN"), "新");
  // The blank English text trims to nothing, so the fallback is used.
  assert.equal(selectDesktopReleaseNotes({ en: " " }, "新", "en"), "新");
  assert.equal(selectDesktopReleaseNotes({ en: "New" }, undefined, "zh-CN"), undefined);
});

test("headings that name only a kind of change are left out", () => {
  // "#Fixed" has no space after its mark and "## Fixed runs" says more than a kind, so both stay.
  const notes = [
    "## Added",
    "",
    "One",
    "",
    "### 修复 ",
    "",
    "Two",
    "#Fixed",
    "## Fixed runs",
    "Added",
  ];
  assert.equal(
    stripReleaseNotesSectionHeadings(notes.join("\r\n")),
    "One\n\nTwo\n#Fixed\n## Fixed runs\nAdded",
  );
  assert.equal(stripReleaseNotesSectionHeadings("## added\n\n### Security"), "");
});
