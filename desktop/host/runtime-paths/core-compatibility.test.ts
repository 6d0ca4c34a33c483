/*
 * Checks which host versions may run a project that pins a given core version, and which texts
 * count as a pin at all. The first test compares two versions directly; the second reads the pin
 * out of a package and compares nothing.
 */
import assert from "node:assert/strict";
import { test } from "node:test";
import { evaluateCoreCompatibility, readRequiredCoreVersion } from "./index.ts";

test("a project runs on the versions that its pinned one admits", () => {
  const cases: [host: string, required: string, compatible: boolean][] = [
    ["1.4.0", "1.2.0", true],
    ["2.0.0", "1.2.0", false],
    ["1.1.9", "1.2.0", false],
    ["0.3.1", "0.3.0", true],
    ["0.4.0", "0.3.0", false],
    ["0.0.4", "0.0.3", false],
    ["1.3.0-20260101001", "1.2.0", true],
    ["1.2.0-20260101001", "1.2.0", true],
    ["1.3.0-20260201001", "1.3.0-20260101001", true],
    ["1.4.0-20260201001", "1.3.0-20260101001", false],
    ["1.3.0-rc.1", "1.2.0", false],
  ];
  // A dated alpha host is tested as its release only against a pin without a hyphen:
  // 1.3.0-20260101001 counts as 1.3.0 for the pin 1.2.0. Against a dated pin it is tested as it
  // stands, and semver admits a prerelease only at the same major.minor.patch, so
  // 1.4.0-20260201001 fails for 1.3.0-20260101001. The suffix rc.1 isn't eleven digits, so nothing
  // is cut off there.
  for (const [host, required, compatible] of cases) {
    assert.equal(
      evaluateCoreCompatibility(host, required).compatible,
      compatible,
      `${host} ${required}`,
    );
  }
});

test("only an exact version is a pin", () => {
  const read = (version: unknown) =>
    readRequiredCoreVersion({ devDependencies: { orvanta: version } });
  assert.equal(read(" 1.2.0 "), "1.2.0");
  for (const version of ["v1.2.0", "^1.2.0", "1.2.0+build.1"]) {
    assert.throws(() => read(version), {
      message: `Orvanta Core requirement "${version}" must be an exact SemVer version.`,
    });
  }
  // A missing, blank or non-string value counts as no pin, which has a message of its own, apart
  // from that for an inexact version.
  for (const version of [undefined, " ", 1]) assert.throws(() => read(version), /must declare/);
  assert.throws(() => readRequiredCoreVersion([]), /root must be an object/);
});
