/*
 * Checks a table of version pairs both ways round, so that `compareDesktopVersions` must answer
 * with opposite signs when its arguments change places.
 */
import assert from "node:assert/strict";
import { test } from "node:test";
import { compareDesktopVersions } from "./versions.ts";

test("versions have an order of their own", () => {
  const cases: [first: string, order: "=" | ">", second: string][] = [
    ["1.2", "=", "1.2.0"],
    ["v1.2.3", "=", "1.2.3"],
    ["1.2.3+7", "=", "1.2.3"],
    ["1.2.3-Beta", "=", "1.2.3-beta"],
    ["1.10.0", ">", "1.9.9"],
    ["1.2.3", ">", "1.2.3-20261230001"],
    ["1.2.3-20261230010", ">", "1.2.3-20261230009"],
    ["1.2.3-alpha.1", ">", "1.2.3-alpha"],
    ["1.2.3-alpha", ">", "1.2.3-1"],
    ["1.2.3-rc-2", ">", "1.2.3-rc-1.9"],
    ["1.2.x", ">", "1.2.3"],
  ];
  for (const [first, order, second] of cases) {
    const expected = order === ">" ? 1 : 0;
    assert.equal(Math.sign(compareDesktopVersions(first, second)), expected, `${first} ${second}`);
    // The sum avoids `-expected`: for equal versions that is -0, which the strict `equal` tells
    // from 0.
    assert.equal(Math.sign(compareDesktopVersions(second, first)) + expected, 0);
  }
});
