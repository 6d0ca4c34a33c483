/*
 * Feeds the reader of the stored home view with missing, broken and partly usable texts, and
 * checks that it still returns a complete state.
 */
import assert from "node:assert/strict";
import { test } from "node:test";
import { readHomeProjectsViewState } from "./view-state.ts";

const defaults = { scope: "local", search: "", kind: "all", sort: "name", scrollTop: 0 };

test("what can't be used of the stored view takes its default, each field on its own", () => {
  // Only what differs from the defaults is listed: -5 is not above 0 and falls back, as does
  // "Cloud" for its capital letter, while blanks in the search are kept.
  const cases: [stored: string | null, expected: object][] = [
    [null, {}],
    ["{", {}],
    ["null", {}],
    ["[1]", {}],
    [
      '{"scope":"cloud","search":"  a ","kind":"kanban","sort":"recent","scrollTop":-5}',
      { scope: "cloud", search: "  a ", kind: "kanban", sort: "recent" },
    ],
    [
      '{"scope":"Cloud","kind":"folder","sort":"Recent","scrollTop":7}',
      { kind: "folder", scrollTop: 7 },
    ],
    ['{"search":7,"kind":"file","scrollTop":"7"}', {}],
  ];
  for (const [stored, expected] of cases) {
    // Replaced before each read, since the reader fetches the text when called.
    Object.assign(globalThis, { localStorage: { getItem: () => stored } });
    assert.deepEqual(readHomeProjectsViewState(), { ...defaults, ...expected }, String(stored));
  }
});
