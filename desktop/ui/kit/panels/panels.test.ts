/*
 * Checks the rounding and limits of widths, then takes sidebar layouts through a write and a read
 * against a Map in place of localStorage. The steps of the second test build on each other, as
 * they share one stored entry.
 */
import assert from "node:assert/strict";
import { test } from "node:test";
import { clampWidth } from "./clamp-width.ts";
import {
  persistPersistentSidebarLayout,
  readPersistentSidebarLayout,
} from "./persistent-sidebar-layout.ts";

test("widths are whole pixels within their limits", () => {
  // The half rounds up, and 248 lies within 176 to 420.
  assert.equal(clampWidth(247.5, 176, 420), 248);
  assert.equal(clampWidth(100, 176, 420), 176);
  // Raising to the minimum leaves 300, then the maximum, applied last, cuts it to 150.
  assert.equal(clampWidth(300, 176, 150), 150, "the maximum wins");
});

test("a sidebar is found again as it was left, and any other one stays", (t) => {
  const key = "orvanta.desktop.sidebar-layouts:v1";
  // Text that can't be parsed must read as no layout, so the first read gets the default of 288.
  const entries = new Map<string, string>([[key, "no JSON"]]);
  const localStorage = {
    getItem: (name: string) => entries.get(name) ?? null,
    setItem: (name: string, text: string) => void entries.set(name, text),
  };
  const own = Object.getOwnPropertyDescriptor(globalThis, "localStorage");
  Object.defineProperty(globalThis, "localStorage", { value: localStorage, configurable: true });
  // Puts back the global's own descriptor, or removes the stub where there was none, even when an
  // assertion fails.
  t.after(() => {
    if (own) Object.defineProperty(globalThis, "localStorage", own);
    else Reflect.deleteProperty(globalThis, "localStorage");
  });

  const home = { defaultWidth: 288, minWidth: 252, maxWidth: 360 };
  const settings = { defaultWidth: 240, minWidth: 224, maxWidth: 300 };
  assert.deepEqual(readPersistentSidebarLayout("nav", home), { width: 288, hidden: false });
  persistPersistentSidebarLayout("history", { width: 200.4, hidden: true }, home);
  persistPersistentSidebarLayout("nav", { width: 340, hidden: false }, home);
  // Reading clamps 340 to the 300 of these bounds, but the entry keeps 340, as the next assertion
  // shows.
  assert.deepEqual(readPersistentSidebarLayout("nav", settings), { width: 300, hidden: false });
  assert.deepEqual(JSON.parse(entries.get(key)!), {
    version: 1,
    history: { width: 252, hidden: true },
    nav: { width: 340, hidden: false },
  });

  // Strings are not converted: "300" gives way to the default of 240, and "true" does not count as
  // hidden.
  entries.set(key, JSON.stringify({ nav: { width: "300", hidden: "true" } }));
  assert.deepEqual(readPersistentSidebarLayout("nav", settings), { width: 240, hidden: false });
});
