/*
 * Tries the run history in a browser page: by keyboard, with its menu at the window's edge, and
 * through the picker of a narrow window. The tests share one page and depend on their order. Three
 * runs are made first, the first test deletes two of them, and the last one counts on the single
 * run that remains.
 */
import { after, before, test } from "node:test";
import { inBrowser } from "@orvanta/testing/browser";
import { PageTestHome, type TestPage } from "@orvanta/testing/page";

/**
 * Stays undefined where the browser tests are skipped, hence the optional call at the end. `page`
 * is used only in tests that are skipped along with it.
 */
let home: PageTestHome | undefined;
let page: TestPage;

before(async () => {
  if (inBrowser.skip) return;
  home = await PageTestHome.create();
  page = await home.open();
  await page.resize(1200, 800);
  await page.openProject("hailstones");
  for (const count of [1, 2, 3]) {
    await page.click("New workflow");
    // The third argument is 5002 characters long, far beyond the 300 that `shortenFacts` leaves of
    // a fact. Its ending `,2` can therefore be found only by a search in the uncut text.
    if (count === 3) await page.write("How high", `1${",".repeat(5000)}2`);
    await page.use("form button:enabled", "Run", "element.click()");
    // Each run must be listed and no longer busy before the next one starts.
    await page.until(`${ROWS}.length === ${count} && !${ROWS}.some((row) => row.ariaBusy)`);
  }
});

after(() => home?.close());

const ROWS = `[...document.querySelectorAll("aside [role=option]")]`;
const isFocused = (place: number) => page.until(`document.activeElement === ${ROWS}[${place}]`);

test("the keyboard walks the runs, and deletes one after the other", inBrowser, async () => {
  await page.evaluate(`${ROWS}[0].focus()`);
  for (const [key, place] of [
    ["ArrowUp", 0],
    ["ArrowDown", 1],
    ["End", 2],
    ["ArrowDown", 2],
  ] as const) {
    await page.press(key);
    await isFocused(place);
  }
  // Both ways to open the menu are tried, each from the last row. With three rows and the focus on
  // 2, deleting leaves two rows and the focus on 1; deleting that one leaves one row and the focus
  // on 0. Since the newest run comes first, the one that remains is the third, with the long
  // argument.
  for (const [menuKey, rows, place] of [
    ["Shift+F10", 2, 1],
    ["ArrowRight", 1, 0],
  ] as const) {
    await page.press(menuKey);
    // The item that removes the entry is the last in the menu.
    await page.press("End");
    await page.press("Enter");
    await page.shows("Delete the local run history");
    await page.click("Delete");
    await page.until(`${ROWS}.length === ${rows}`);
    await isFocused(place);
  }
});

test("a menu at the window's edge is shifted into it", inBrowser, async () => {
  await page.evaluate(`${ROWS}[0].dispatchEvent(new PointerEvent("contextmenu", {
    bubbles: true, cancelable: true, pointerType: "mouse", clientX: 1190, clientY: 790 }))`);
  const corner = `(({ x, y }) => x + " " + y)(document.querySelector("[role=menu]").getBoundingClientRect())`;
  // The pointer is at 1190, 790 in a window of 1200 by 800, so a menu of 232 by 196 pixels has to
  // move to 968, 604 to fit. A change to the menu's size changes these numbers.
  await page.until(`${corner} === "${1200 - 232} ${800 - 196}"`);
  await page.press("Escape");
  await isFocused(0);
});

test(
  "where there is no room for the list, runs are searched behind the title",
  inBrowser,
  async () => {
    await page.resize(700, 800);
    await page.until(`!document.querySelector("aside").checkVisibility()`);
    await page.click("Select workflow");
    const options = `document.querySelectorAll("[popover] [role=option]").length`;
    // The state as it is told, and as it is stored; and what is too long to be drawn whole.
    for (const found of ["Done", " SUCCESS ", ",2"]) {
      // A search without matches comes first each time; otherwise the two options could still be
      // those of the search before. The two are the remaining run and the entry that begins a new
      // one.
      await page.write("Search run records", "failed");
      await page.shows("No matching run records");
      await page.write("Search run records", found);
      await page.until(`${options} === 2`);
    }
    const drawn = `[...document.querySelectorAll("[role=option]")].map((row) => row.textContent + row.ariaLabel)`;
    await page.until(`${drawn}.every((text) => text.length < 1000)`);
    await page.write("Search run records", "failed");
    await page.shows("No matching run records");
    // This one chooses among the words that an input method offers.
    await page.evaluate(`document.activeElement.dispatchEvent(
      new KeyboardEvent("keydown", { key: "ArrowDown", keyCode: 229, bubbles: true }))`);
    await page.until(`document.activeElement.matches("input")`);
    // From the search field the arrow leads to the entry that begins a new run, and choosing it
    // brings up the form.
    await page.press("ArrowDown");
    await page.press("Enter");
    await page.until(`document.querySelector("form")`);
  },
);
