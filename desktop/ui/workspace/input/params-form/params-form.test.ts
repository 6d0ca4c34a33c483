/*
 * Drives the parameter form in a real browser page and checks what keys, clicks, the wheel and
 * late files make of its values and focus. One page is opened for all tests and loaded anew before
 * each, so that no values are carried over, though settings of the browser itself would be. The
 * tests act through presses, clicks and scripts, and read the outcome from `order` on the page,
 * which holds the form's values, a `change` function and the uploads under way. The page may draw
 * after a step has returned, so waits such as `becomes` and `focusIsOn` stand between steps that
 * build on each other.
 */
import assert from "node:assert/strict";
import { after, before, beforeEach, test } from "node:test";
import { inBrowser } from "@orvanta/testing/browser";
import { openKitPage, type KitPage } from "@orvanta/testing/kit";
import { controlOf, type TestPage } from "@orvanta/testing/page";

/**
 * Stays undefined where browser tests are skipped; the hooks then do nothing, and `page` is never
 * set.
 */
let kit: KitPage | undefined;
let page: TestPage;

before(async () => {
  if (!inBrowser.skip) kit = await openKitPage();
});
after(() => kit?.[Symbol.asyncDispose]());

beforeEach(async () => {
  if (!kit) return;
  page = kit.page;
  // A test that shrinks the window leaves it so, and loading the page again wouldn't undo that.
  await page.resize(1440, 900);
  await page.reload();
  await page.shows("Fields of settings");
});

/** A control of the first of the two forms. Both have the same parameters, with labels like their names. */
const control = (name: string) => controlOf(name[0]!.toUpperCase() + name.slice(1));
/**
 * Reads at once, without waiting. It suits values that must have stayed as they were; for one that
 * is about to change, `becomes` waits.
 */
const readValue = (name: string) => page.evaluate(`order.values.${name}`);
const becomes = (name: string, value: string) =>
  page.until(`order.values.${name} === ${JSON.stringify(value)}`);
const focus = (name: string) => page.evaluate(`${control(name)}.focus()`);
/**
 * Part of the label is enough, so "Day：" fits whatever day follows it. A focused element without a
 * label counts as not there yet.
 */
const focusIsOn = (label: string) =>
  page.until(`document.activeElement.ariaLabel?.includes(${JSON.stringify(label)})`);

/**
 * Each key waits for the one before, since it goes to wherever that one has moved the focus.
 */
async function press(...keys: string[]): Promise<void> {
  for (const key of keys) await page.press(key);
}

test(
  "a day is picked with the keyboard, and the month turned to with the wheel",
  inBrowser,
  async () => {
    await focus("day");
    await press("Enter");
    await focusIsOn("May 2nd, 2026");
    // One row down is one week: May 2nd becomes May 9th.
    await press("ArrowDown", "Enter");
    await becomes("day", "2026-05-09");
    await focusIsOn("Day：2026-05-09");

    await press("Enter");
    await focusIsOn("May 9th, 2026");
    await press("Shift+Tab", "Shift+Tab", "Enter");
    await focusIsOn("Year");
    // PageUp and ArrowDown together take the year from 2026 to 2022, and Home takes the month from
    // May to January. The way back with Shift+Tab ends at the button that opened the wheels.
    await press("PageUp", "ArrowDown", "Tab", "Home", "Shift+Tab", "Shift+Tab", "Enter");
    await focusIsOn("currently 1/2022");
    // Turning to another month picks no day.
    assert.equal(await readValue("day"), "2026-05-09");
    // One Escape closes one of them.
    await press("Enter");
    await focusIsOn("Year");
    await press("Escape");
    await focusIsOn("currently 1/2022");
    await press("Escape");
    await focusIsOn("Day：");
  },
);

test(
  "the wheel leads to the month that was chosen, also east of Greenwich",
  inBrowser,
  async (t) => {
    const setTimeZone = (timezoneId: string) =>
      page.window.command("Emulation.setTimezoneOverride", { timezoneId });
    // Registered before the zone is changed, so that it runs even if a later step throws. The
    // tests that follow share this page.
    t.after(() => setTimeZone(""));
    await setTimeZone("Asia/Shanghai");
    // Shanghai is eight hours ahead of UTC: when December 1st begins there, it is still November
    // 30th in UTC. A month read in UTC would be one too early.
    await page.evaluate(`order.change("day", "2026-12-31")`);
    await page.click("Day：2026-12-31");
    await page.click("Select month and year, currently 12/2026");
    await focusIsOn("Year");
    await press("ArrowDown");
    // However quick they come, each press turns to the year that it hits.
    await page.doubleClick(
      "2028",
      `document.activeElement.ariaActiveDescendantElement.innerText === "2028"`,
    );
    await page.click("Done");
    // The first click turns from 2027 to 2028, which brings 2029 under the pointer for the second.
    await focusIsOn("currently 12/2029");
  },
);

test("a day and time stay once the user goes on, and are gone at Escape", inBrowser, async () => {
  const time = `document.querySelector("[data-slot=rwi-date-popover] [type=time]")`;
  const open = async () => {
    await focus("pickup");
    await press("Enter");
    await focusIsOn("May 2nd, 2026");
    await press("ArrowRight", "Enter");
  };
  await page.evaluate(`order.change("pickup", "2026-05-02T08:15:00")`);
  await open();
  await press("Escape");
  // The picked May 3rd was only a draft: Escape brings back the day and the time from before.
  await focusIsOn("Pickup：2026-05-02 08:15:00");
  await open();
  // Pressing another control, unlike Escape, keeps the draft. The day moves on to May 3rd, and the
  // time stays 08:15.
  await page.drag("[role=spinbutton]");
  await becomes("pickup", "2026-05-03T08:15:00");
  await page.click("Pickup：");
  await page.until(time);
  await page.evaluate(`${time}.focus()`);
  await press("ArrowUp", "Enter");
  await becomes("pickup", "2026-05-03T09:15:00");
});

test("a day and time can be confirmed on a small screen", inBrowser, async () => {
  await page.resize(1093, 560);
  await page.evaluate(`${control("pickup")}.scrollIntoView({ block: "center" })`);
  await page.click("Pickup：");
  await focusIsOn("Today");
  // Asks what lies on top at a point within the button. Outside the window there is nothing, and
  // under another element it would be that one, so this holds only if the user can reach
  // "Confirm".
  await page.until(
    `(({ x, y }) => document.elementFromPoint(x + 5, y + 20)?.innerText === "Confirm")(
      [...document.querySelectorAll("button")].find(({ innerText }) => innerText === "Confirm").getBoundingClientRect())`,
  );
});

test("a time that is typed into an empty field becomes that time", inBrowser, async () => {
  await page.evaluate(`order.change("opens", "")`);
  await focus("opens");
  // With the half of the day there is a time from the first digit of the minutes on.
  await press("Tab", "Tab", "Tab", "p", "Shift+Tab", "Shift+Tab", "Shift+Tab");
  // A string spreads into single keys. 07:45 in the second half of the day is 19:45.
  await press(..."0745");
  await becomes("opens", "19:45:00");
});

test(
  "the first click in a range begins a new one, the second completes it",
  inBrowser,
  async () => {
    const grid = `document.querySelector("[data-slot=rwi-date-popover] table")`;
    const click = async (day: string) => {
      const button = `${grid}?.querySelector("[aria-label*='${day}']")`;
      await page.until(button);
      await page.evaluate(`${button}.click()`);
    };
    await page.click("Holidays");
    await click("December 28th");
    // Waits until the first click is drawn, which shuts off days that can't complete the range.
    await page.until(`${grid}.querySelector("button:disabled")`);
    await click("December 27th");
    // Neither the begun range nor the click on a day before its start has touched the value. Only
    // a completed range is written, and the same day twice makes a range of one day.
    assert.equal(await readValue("holidays"), "2026-12-24/2027-01-06");
    await click("December 28th");
    await becomes("holidays", "2026-12-28/2026-12-28");
  },
);

test("a calendar leads to every day that can be written, and no further", inBrowser, async () => {
  // A calendar that was opened before the new value is drawn closes with the old one.
  await page.evaluate(`order.change("day", "9999-12-31")`);
  await page.click("Day：9999-12-31");
  await focusIsOn("December 31st, 9999");
  // The first two keys would go past the last day, so they must leave the focus where it is.
  // ArrowLeft then leads to the 30th.
  await press("ArrowRight", "PageDown", "ArrowLeft", "Enter");
  await becomes("day", "9999-12-30");
  // JavaScript's `Date` constructor takes a year from 0 to 99 for one of the 1900s, so year 50
  // could turn into 1950. The value also has to keep its four digits, as in "0049".
  await page.evaluate(`order.change("day", "0050-01-01")`);
  await page.click("Day：0050-01-01");
  await focusIsOn("January 1st, 50");
  await press("ArrowLeft", "Enter");
  await becomes("day", "0049-12-31");
});

test("files that arrive late join those that came meanwhile", inBrowser, async () => {
  await page.click("Upload image");
  await page.click("Add clipboard image");
  // Both sources must be at work before either is answered. The upload is number 0, the clipboard
  // number 1.
  await page.until("order.uploads.length === 2");
  // Both before the form is drawn again.
  await page.evaluate(`(order.uploads[1](["clip"]), order.uploads[0](["one", "two"]))`);
  await page.until(`order.values.image?.includes("two")`);
  const files = JSON.parse(String(await readValue("image"))) as { id: string }[];
  // The order is that of arrival, not of the clicks. Each arrival has to add to the value as it
  // stands by then; one that started from the value at its click would drop "clip".
  assert.deepEqual(
    files.map(({ id }) => id),
    ["clip", "one", "two"],
  );
  await page.click("Remove one.png");
  await page.shows("2 images");
});

test(
  "a picture opens in its preview, and a file that can't be opened says why",
  inBrowser,
  async () => {
    const file = { id: "a", name: "rye.txt", size: 1536, storage: "local" };
    const picture = { ...file, id: "b", name: "loaf.png", mimeType: "image/png" };
    for (const [name, value] of Object.entries({ recipe: file, image: picture })) {
      // The value is itself JSON text of a list. The outer `stringify` turns that text into a
      // literal for the script.
      await page.evaluate(`order.change("${name}", ${JSON.stringify(JSON.stringify([value]))})`);
    }
    await page.click("rye.txt");
    await page.shows("The file is gone.");
    await page.drag("[aria-label='Preview loaf.png']");
    // The width is 0 until the picture has been loaded, so an open but empty preview doesn't pass.
    await page.until(`document.querySelector("dialog[open] img")?.naturalWidth`);
    await press("Escape");
    await focusIsOn("Preview loaf.png");
  },
);

test("a long text that a field comes with is shown whole", inBrowser, async () => {
  const isWhole = `(({ scrollWidth, clientWidth }) => scrollWidth === clientWidth)(${control("address")})`;
  assert.equal(await page.evaluate(isWhole), true);
});

test("the wheel scrolls the form and leaves its numbers alone", inBrowser, async () => {
  const loaves = control("loaves");
  await page.resize(1440, 500);
  await page.evaluate(`(${loaves}.scrollIntoView({ block: "center" }), ${loaves}.select())`);
  const readPlace = () =>
    page.evaluate(`(({ x, y }) => ({ x: x + 10, y: y + 10 }))(${loaves}.getBoundingClientRect())`);
  const place = (await readPlace()) as { x: number; y: number };
  const wheel = { type: "mouseWheel", ...place, deltaX: 0, deltaY: 40 };
  await page.window.command("Input.dispatchMouseEvent", wheel);
  // `place` lies 10 pixels inside the field, so this asks for a shift of more than 30: a top at
  // 200 gives a `place.y` of 210 and has to fall below 170.
  await page.until(`${loaves}.getBoundingClientRect().top < ${place.y - 40}`);
  assert.equal(await readValue("loaves"), "2.5");
});

test("Enter sends from a line of text, and from nothing else", inBrowser, async () => {
  const cases = { customer: "Enter", loaves: "Enter", note: "Control+Enter" };
  for (const [name, keys] of Object.entries(cases)) {
    await page.evaluate("window.submitted = false");
    await focus(name);
    await press(keys);
    await page.until("submitted");
  }
  await page.evaluate("window.submitted = false");
  for (const name of ["note", "opens", "sliced", "bread", "extras"]) {
    await focus(name);
    await press("Enter");
  }
  await focus("customer");
  await press("Control+Enter", "Shift+Enter");
  assert.equal(await page.evaluate("submitted"), false);
  // The one line break comes from the plain Enter. Control+Enter, which sent the form before, must
  // not have left another.
  assert.equal(await readValue("note"), "\n");
});

test("each try leads to the first thing that is missing", inBrowser, async () => {
  const isAt = (name: string) => page.until(`document.activeElement === ${control(name)}`);
  await page.click("Order");
  await isAt("customer");
  await press("M", "i", "a");
  await page.click("Order");
  // It stands among the advanced options, which open for it.
  await isAt("oven");
  await press(" ", "Escape");
  await becomes("oven", "rye");
  await page.click("Order");
  await page.until(`!document.querySelector("[popover]:popover-open")`);
});

test(
  "what the browser can't read is told, and an emptied number comes back as its default",
  inBrowser,
  async () => {
    // "1-2" is no number, and Delete leaves a time with one part empty. The browser reports an
    // empty value for both, so the value alone wouldn't tell them from a field left blank.
    const cases = { loaves: ["1", "-", "2"], opens: ["Delete"] };
    for (const [name, keys] of Object.entries(cases)) {
      await page.reload();
      await page.write("Customer", "Mia");
      await page.evaluate(`order.change("oven", "rye")`);
      await page.click("Order");
      // The form can be sent first, so that the later refusal comes from the unreadable field and
      // nothing else.
      await page.until("canSend");
      await page.evaluate(`(${control(name)}.focus(), ${control(name)}.select())`);
      await press(...keys);
      await page.click("Order");
      await page.until("!canSend");
      await page.until(`${control(name)}.ariaInvalid === "true"`);
    }
    await page.evaluate(`(${control("loaves")}.focus(), ${control("loaves")}.select())`);
    await press("Delete");
    assert.equal(await page.evaluate(`${control("loaves")}.value`), "");
    await press("Tab");
    await page.until(`${control("loaves")}.value === "2.5"`);
  },
);

test("a number stays as it was written, in the marks of its reader", inBrowser, async (t) => {
  const setLocale = (locale?: string) =>
    page.window.command("Emulation.setLocaleOverride", { locale });
  t.after(() => setLocale());
  await setLocale("de");
  // The fields have to be drawn anew under the other locale.
  await page.reload();
  const shows = (text: string) => page.until(`${control("loaves")}?.value === "${text}"`);
  await shows("2,5");
  // In German the dot groups thousands and the comma begins the decimals. The value is kept with a
  // plain point and its last zero: "1234.50".
  await page.write("Loaves", "1.234,50 €");
  await becomes("loaves", "1234.50");
  await shows("1.234,50 €");
  await press("ArrowDown");
  await becomes("loaves", "1233.50");
  await shows("1233,50");
  await page.evaluate(`order.change("loaves", "7.5")`);
  await shows("7,5");
  // This could be 1500 with a grouping dot or 1.5 with a foreign point. The field keeps the text
  // and asks, and the value stays at 7.5.
  await page.write("Loaves", "1.500");
  await press("Tab");
  await page.shows("Write 1500 or 1,5");
  await shows("1.500");
  assert.equal(await readValue("loaves"), "7.5");
});

test("what is told of half a time moves no button that is being pressed", inBrowser, async () => {
  await focus("opens");
  await press("Delete");
  // Pressing the button takes the focus from the half-empty time. If its message appeared between
  // press and release, the button could move away and the click be lost.
  await page.drag("[aria-label='Upload image']");
  await page.until("order.uploads.length === 1");
  await page.until(`${control("opens")}.ariaInvalid === "true"`);
});

test(
  "a day that a press beside its calendar keeps moves nothing before that press ends",
  inBrowser,
  async () => {
    // Hides the outer `press` within this test, which is why keys go through `page.press` here.
    // Press and release are sent apart, at the corner of the window, to look at the form between
    // them.
    const press = (type: string) =>
      page.window.command("Input.dispatchMouseEvent", {
        type,
        x: 1,
        y: 1,
        button: "left",
        clickCount: 1,
      });
    await page.evaluate(`order.change("pickup", "soon")`);
    await page.shows("soon");
    // Issues are held back until the first try to send.
    assert.equal(await page.evaluate(`${control("pickup")}.ariaInvalid`), "false");
    await page.click("Order");
    await page.shows("Datetime format must be");
    await page.click("Pickup：soon");
    await focusIsOn("Today");
    await page.press("Enter");
    await press("mousePressed");
    await page.until(`order.values.pickup !== "soon"`);
    // The new value is there already, but the message keeps its room until the button is let go.
    await page.shows("Datetime format must be");
    await press("mouseReleased");
    await page.until(`!document.body.innerText.includes("Datetime format must be")`);
  },
);

test("what the browser can't read keeps the advanced options open", inBrowser, async () => {
  await page.write("Customer", "Mia");
  await page.evaluate(`order.change("oven", "rye")`);
  await page.click("Advanced options");
  await page.until(control("degrees"));
  await page.evaluate(`(${control("degrees")}.focus(), ${control("degrees")}.select())`);
  // Escape would close the options, but "1-2" exists only in the field and would be lost with it.
  // So they stay open, and the field is marked.
  await press("1", "-", "2", "Escape");
  await page.until(`${control("degrees")}?.ariaInvalid === "true"`);
  await page.click("Order");
  await page.until("canSend === false");
  await page.evaluate(`${control("degrees")}.select()`);
  await press("9", "Escape");
  await becomes("degrees", "9");
  await page.until(`!${control("degrees")}`);
});

test("two forms with the same parameters don't touch each other", inBrowser, async () => {
  const labels = (text: string) =>
    `[...document.querySelectorAll("label")].filter((label) => label.innerText.trim() === "${text}")`;
  await page.evaluate(`(${labels("Sliced")}[1].click(), ${labels("Wheat")}[1].click())`);
  const switches = `${labels("Sliced")}.map(({ control }) => control)`;
  await page.until(`${switches}.map(({ ariaChecked }) => ariaChecked).join() === "false,true"`);
  // Each form has to keep its own choice: "Wheat" in the second must not clear "Rye" in the first,
  // as radio buttons of one shared group would.
  const breads = `${labels("Rye")}.map((label) => label.control.checked).slice(0, 2).join()`;
  assert.equal(await page.evaluate(breads), "true,false");
});
