/*
 * Checks in a browser page who gets the focus when the element that has it is removed. The tests
 * share one page, so each puts in the elements it needs, focuses the innermost button, changes the
 * tree and reads the id of what has the focus then.
 */
import assert from "node:assert/strict";
import { after, before, test } from "node:test";
import { inBrowser } from "@orvanta/testing/browser";
import { openKitPage, type KitPage } from "@orvanta/testing/kit";

let kit: KitPage | undefined;

before(async () => {
  // Without a browser the page is never opened, and the tests that rely on it are skipped by the
  // same options.
  if (!inBrowser.skip) kit = await openKitPage();
});

after(() => kit?.[Symbol.asyncDispose]());

const PLACE = `
  <section id="page">
    <button id="before">Before</button>
    <ul id="list"><li id="row"><button id="lost">Lost</button></li></ul>
    <button id="after">After</button>
  </section>`;

/**
 * The focus is passed on two frames after a removal, so four leave it time to settle.
 */
const FRAMES = `for (let frame = 0; frame < 4; frame += 1) await new Promise(requestAnimationFrame);`;

/**
 * An empty text means the body, which has no id: nobody has the focus.
 */
const readFocus = () => kit!.page.evaluate("document.activeElement.id");

/** Draws the place anew, and changes its elements, each of which goes by its id, while one has the focus. */
const lose = (change: string) =>
  kit!.page.evaluate(`(async () => {
    document.body.innerHTML = ${JSON.stringify(PLACE)};
    lost.focus();
    ${change};
    ${FRAMES}
  })()`);

test("a place that goes while a dialog is open is gone on from, too", inBrowser, async () => {
  const { page } = kit!;
  await page.evaluate(`document.body.insertAdjacentHTML("beforeend", ${JSON.stringify(PLACE)})`);
  // `void` drops the promise, which would otherwise be waited for while the dialog is still open.
  await page.evaluate(`lost.focus(), void requestDesktopConfirm({ title: "Remove it?" })`);
  await page.shows("Remove it?");
  // The focus is in the dialog now, so nothing is passed on until Escape closes it; by then the
  // list is the nearest element left.
  await page.evaluate("row.remove()");
  await page.press("Escape");
  await page.until(`document.activeElement.id === "list"`);
});

test("the nearest that is left around a place takes its focus", inBrowser, async () => {
  // Each key is code for the page, each value the id expected to have the focus afterwards. Frames
  // between two steps let a first heir take over before it is removed as well.
  const changes = {
    "lost.remove()": "row",
    'list.replaceWith("Another view")': "page",
    [`lost.remove(); ${FRAMES} row.remove()`]: "list",
    [`lost.disabled = true; ${FRAMES} row.remove()`]: "list",
    // Somebody knows a better place.
    "row.remove(); requestAnimationFrame(() => before.focus())": "before",
    // The user had left it.
    [`lost.blur(); ${FRAMES} row.remove()`]: "",
  };
  for (const [change, heir] of Object.entries(changes)) {
    await lose(change);
    assert.equal(await readFocus(), heir, change);
  }
});

test("Tab goes on from the place, and leaves no trace there", inBrowser, async () => {
  for (const [key, neighbour] of [
    ["Tab", "after"],
    ["Shift+Tab", "before"],
  ] as const) {
    // The section takes over here, but Tab goes on from where the list stood, between the two
    // buttons.
    await lose("list.remove()");
    await kit!.page.press(key);
    assert.equal(await readFocus(), neighbour);
    // The section was lent a tabindex to hold the focus, and has to lose it once the focus moves
    // on.
    assert.equal(await kit!.page.evaluate(`document.querySelector("[tabindex]")`), null);
  }
});
