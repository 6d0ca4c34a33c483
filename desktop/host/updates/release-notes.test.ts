/*
 * Checks both sources of release notes: the changelogs that ship with the application, and the
 * `release.json` of a feed. The first test reads the real changelogs, so it fails when the
 * package's version is raised without an entry in each language. The others work on texts made
 * here and a sender that answers from memory, without any network.
 */
import assert from "node:assert/strict";
import path from "node:path";
import { test } from "node:test";
import packageJson from "../../../package.json" with { type: "json" };
import {
  extractCurrentDesktopReleaseNotes,
  fetchDesktopLocalizedReleaseNotes,
  loadCurrentDesktopReleaseNotesByLocale,
} from "./release-notes.ts";

test("the changelogs tell of this version in both languages", async () => {
  const root = path.resolve(import.meta.dirname, "../../..");
  const notes = await loadCurrentDesktopReleaseNotesByLocale(packageJson.version, root);
  assert.ok(notes["zh-CN"] && notes.en);
});

test("a version's notes reach to the heading of the next version", () => {
  // Joined with CRLF although the expected notes have plain line feeds: the lines are split at
  // either and joined anew. "## Thanks" names no version, so it doesn't end the notes of 1.4.0.
  const changelog = [
    "# Changelog",
    "## [v1.4.0] - 2026-12-30",
    "### Added",
    "One",
    "## Thanks",
    "Two",
    "## 1.3.2+7",
    "Three",
    "## 1.3.1",
  ].join("\r\n");
  // The build suffix belongs to the version, so 1.3.2 doesn't find 1.3.2+7. The heading of 1.3.1
  // exists, but nothing stands under it, which counts as no notes.
  const cases: [version: string, notes: string | undefined][] = [
    ["v1.4.0", "### Added\nOne\n## Thanks\nTwo"],
    ["1.3.2", undefined],
    ["1.3.2+7", "Three"],
    ["1.3.1", undefined],
    ["", undefined],
  ];
  for (const [version, notes] of cases) {
    assert.equal(extractCurrentDesktopReleaseNotes(changelog, version), notes, version);
  }
});

test("the feed's notes count only for exactly the offered version, in both languages", async () => {
  const chinese = { format: "markdown", body: " 新 " };
  const create = (
    change: object,
    english: object | undefined = { format: "markdown", body: "New" },
  ) =>
    JSON.stringify({
      unit: "desktop",
      version: "1.5.0",
      releaseNotes: { localizations: { "zh-CN": chinese, en: english } },
      ...change,
    });
  const fetchNotes = (body: string, status = 200) =>
    fetchDesktopLocalizedReleaseNotes("https://feed.example/stable", "1.5.0", async (url) => {
      // The feed's address has no slash at its end; resolved as it stands, "stable" would be
      // replaced by the file's name.
      assert.equal(url, "https://feed.example/stable/release.json");
      return new Response(body, { status });
    });
  assert.deepEqual(await fetchNotes(create({})), { "zh-CN": "新", en: "New" });
  // Each differs from the accepted record in one point, except the last, which is no JSON and
  // makes the parser throw. "v1.5.0" is refused because the versions are compared as plain texts.
  const refused = [
    create({ unit: "cli" }),
    create({ version: "v1.5.0" }),
    create({}, { format: "text", body: "New" }),
    create({}, { format: "markdown", body: " " }),
    "no record",
  ];
  for (const body of refused) assert.equal(await fetchNotes(body), undefined, body);
  // The body is valid here, so the status alone decides.
  assert.equal(await fetchNotes(create({}), 500), undefined);
});
