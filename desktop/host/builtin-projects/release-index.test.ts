/*
 * Checks the validation of a project's index and the two selections made from it, on hand-made
 * values without network or disk. Small factories build data that passes, and a case overrides the
 * fields that it wants broken. The first test walks a table of refused indexes and compares whole
 * messages; the second follows accepted ones from validation to the release and archive chosen.
 * The real catalog supplies the contracts, so the ids and targets used here depend on it.
 */
import assert from "node:assert/strict";
import { test } from "node:test";
import { BUILTIN_PROJECTS } from "./catalog.ts";
import {
  selectBuiltinProjectResource,
  selectCompatibleBuiltinProjectRelease,
  validateBuiltinProjectIndex,
} from "./release-index.ts";
import type { BuiltinProjectId } from "./types.ts";

/**
 * Upper case passes validation, so the second test can see it come out in lower case.
 */
const HASH = "A".repeat(64);

/**
 * The url is relative, which lets the second test see it resolved against the address of the
 * index.
 */
function createResource(platform = "all", arch = "all", changes: object = {}) {
  return { platform, arch, url: `${platform}-${arch}.tgz`, size: 1, sha256: HASH, ...changes };
}

/**
 * The tag is that of "conversation"; a release of another project has to override it.
 */
function createRelease(version: string, changes: object = {}) {
  return {
    version,
    minDesktopVersion: "1.0.0",
    tag: `builtin-conversation/v${version}`,
    commitSha: "B".repeat(40),
    publishedAt: "today",
    dependencies: [],
    resources: [createResource()],
    ...changes,
  };
}

/**
 * The changes are spread last, so `{ id: undefined }` really replaces the valid id.
 */
function validate(releases: unknown, changes: object = {}, id: BuiltinProjectId = "conversation") {
  const index = { schemaVersion: 2, id, updatedAt: "today", releases, ...changes };
  return validateBuiltinProjectIndex(index, id, `https://feed/${id}/index.json`, BUILTIN_PROJECTS);
}

test("a wrong index is refused with the first thing that is wrong", () => {
  // Leaving out platform and arch passes undefined on, which brings back the "all" defaults.
  const withResource = (changes: object, platform?: string, arch?: string) => [
    createRelease("1.0.0", { resources: [createResource(platform, arch, changes)] }),
  ];
  const withDependencies = (...ids: string[]) => [
    createRelease("1.0.0", { dependencies: ids.map((id) => ({ id, minVersion: "1.0.0" })) }),
  ];
  const index = (detail: string) => `index ${detail}`;
  const release = (detail: string, version = "1.0.0") => `release "${version}" ${detail}`;
  const manifest = (detail: string) => `manifest for version "1.0.0" ${detail}`;
  // A case must satisfy the checks that come before its own, or another message appears. 1.10.0
  // after 1.2.0 shows that versions are compared by number: as text, "1.10.0" sorts lower and
  // would pass.
  const cases: [detail: string, releases: unknown, changes?: object][] = [
    [index("has invalid schemaVersion"), [], { schemaVersion: 1 }],
    [index("has invalid id undefined"), [], { id: undefined }],
    [index("has invalid updatedAt"), [], { updatedAt: " " }],
    [index("has no releases"), []],
    [index("release 1 is invalid"), [createRelease("1.0.0"), null]],
    ['release "#0" has invalid tag', [{}]],
    [release("has invalid commitSha"), [createRelease("1.0.0", { commitSha: "b" })]],
    ['manifest for version "1.0" has invalid version', [createRelease("1.0")]],
    ['manifest for version "01.0.0" has invalid version', [createRelease("01.0.0")]],
    [manifest("resource is invalid at index 0"), withResource({}, "all", "x64")],
    [manifest("resource is invalid at index 0"), withResource({ size: 1024 ** 3 + 1 })],
    [
      manifest("resource all-all URL must use HTTP(S) without embedded credentials"),
      withResource({ url: "https://you@feed/x.tgz" }),
    ],
    [
      manifest("resource all-all URL must use HTTP(S) without embedded credentials"),
      withResource({ url: "ftp://feed/x.tgz" }),
    ],
    [index("has an invalid resource target set"), withResource({}, "darwin", "arm64")],
    [
      release("has a tag that does not match its version"),
      [createRelease("1.0.0", { tag: "builtin-conversation/v2.0.0" })],
    ],
    [release("is duplicated"), [createRelease("1.0.0"), createRelease("1.0.0")]],
    [
      release("is not ordered newest first", "1.10.0"),
      [createRelease("1.2.0"), createRelease("1.10.0")],
    ],
    [release("dependency 0 is invalid"), withDependencies("conversation")],
    [release("dependency 0 is invalid"), withDependencies("other")],
    [release("dependency 1 is invalid"), withDependencies("codex", "codex")],
  ];
  for (const [detail, releases, changes] of cases) {
    const message = `Built-in project "conversation" ${detail}.`;
    assert.throws(() => validate(releases, changes), { message });
  }
});

test("the newest release that the application can run is offered, with the archive of this machine", () => {
  const needs = (version: string, minDesktopVersion: string) =>
    createRelease(version, { minDesktopVersion });
  // Here the needed application version differs from the release's own, so mixing up the two
  // fields would change the answers below.
  const index = validate([
    needs("3.0.0", "3.0.0"),
    needs("2.0.0", "2.1.0"),
    needs("1.0.0", "2.0.0"),
  ]);
  const select = (desktopVersion: string) =>
    selectCompatibleBuiltinProjectRelease(index, desktopVersion)?.version;
  assert.equal(select("2.5.0-20260101001"), "2.0.0");
  // The suffix doesn't place 2.1.0 below the minimum 2.1.0, as a semver prerelease would be.
  assert.equal(select("2.1.0-20260101001"), "2.0.0");
  assert.equal(select("1.9.9"), undefined);
  // An unreadable application version throws, and so can't be mistaken for "nothing compatible".
  assert.throws(() => select("2.5.0-beta.1"), {
    message: "Invalid Desktop version 2.5.0-beta.1. Expected X.Y.Z or X.Y.Z-YYYYMMDDNNN.",
  });
  // The tuple cast tells the compiler that a first release exists; validation refuses an empty
  // list.
  const [{ resources, commitSha }] = index.releases as [(typeof index.releases)[0]];
  assert.equal(resources[0]!.url, "https://feed/conversation/all-all.tgz");
  assert.equal(resources[0]!.sha256 + commitSha, "a".repeat(64) + "b".repeat(40));

  const targets = ["darwin-arm64", "darwin-x64", "win32-x64"].map((target) => target.split("-"));
  // The three targets together satisfy the contract of "codex", whereas a lone darwin-arm64 is
  // refused for "conversation" above.
  const native = createRelease("1.0.0", {
    tag: "builtin-codex/v1.0.0",
    resources: targets.map(([platform, arch]) => createResource(platform, arch)),
  });
  const [codex] = validate([native], {}, "codex").releases;
  const find = (platform: string, arch: string) =>
    selectBuiltinProjectResource(codex!, { platform, arch })?.url;
  assert.equal(find("win32", "x64"), "https://feed/codex/win32-x64.tgz");
  // There is no "all" archive here to fall back on.
  assert.equal(find("linux", "x64"), undefined);
});
