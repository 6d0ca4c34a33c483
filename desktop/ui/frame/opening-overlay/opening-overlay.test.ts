import assert from "node:assert/strict";
import { test } from "node:test";
import { inBrowser } from "@orvanta/testing/browser";
import { openKitPage } from "@orvanta/testing/kit";

test(
  "while a project is opened it can be given up, and nothing else be done, also in a later dialog",
  inBrowser,
  async () => {
    await using kit = await openKitPage();
    const { page } = kit;
    const show = (title?: string) =>
      page.evaluate(`void showOpening(${title && JSON.stringify({ key: "", title, detail: "" })})`);
    const isFocused = () =>
      page.until(`document.activeElement.dataset.slot === "project-opening-status"`);
    await page.evaluate(`document.querySelector("button:enabled").focus()`);
    const before = await page.evaluate("document.activeElement.outerHTML");

    await show("Opening project");
    await isFocused();
    await show();
    await page.until(`document.activeElement.outerHTML === ${JSON.stringify(before)}`);

    await show("Opening project");
    await isFocused();
    await page.evaluate(
      `void requestDesktopConfirm({ title: "Later" }).then((answer) => (window.answer = answer))`,
    );
    await page.until(`document.body.innerText.includes("Later")`);
    const top = `document.elementFromPoint(innerWidth / 2, innerHeight / 2).closest("dialog")`;
    assert.equal(await page.evaluate(`${top}.dataset.slot`), "project-opening-overlay");
    // React tries each new dialog of this page out by opening it again, and the overlay lies above it anew.
    do for (const key of ["Tab", "Tab", "Shift+Tab"]) await page.press(key);
    while ((await page.evaluate(`${top}.querySelector(":focus").innerText`)) !== "Cancel");

    await page.press("Escape");
    await page.until(`${top}?.innerText.includes("Later")`);
    assert.equal(await page.evaluate("window.answer"), undefined, "the question is still open");
    await page.press("Escape");
    await page.until("window.answer === false");
  },
);
