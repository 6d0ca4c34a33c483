/*
 * Runs a program that prints 4000 long lines in a project of its own, and tries the text viewer on
 * what came out. The set-up is done once, and both tests use its page one after the other. Strings
 * given to `evaluate` and `until` run in the page, so that values of the test reach them only as
 * text within the template.
 */
import assert from "node:assert/strict";
import { after, before, test } from "node:test";
import { inBrowser } from "@orvanta/testing/browser";
import { PageTestHome, type TestPage } from "@orvanta/testing/page";

/** Its lines are broken in the drawer, which nobody knows of those that were never seen. */
const PROGRAM = `const main = workflow.defineWorkflow({
  name: "main",
  run: async () => {
    for (let line = 1; line <= 4000; line += 1) console.log("line " + line + " " + "-".repeat(150));
    return { errCode: 0, errMessage: "" };
  },
});
export const executor = workflow.defineExecutor({
  projectType: "workflow",
  defaultEntrypoint: "main",
  entrypoints: [workflow.defineEntrypoint({ id: "main", title: "Main", workflow: main, createInput: () => ({}) })],
});`;

/**
 * Source text, not an element: it is looked up anew wherever it is put in.
 */
const OUTPUT = `document.querySelector("pre[aria-label=stdout]")`;

let home: PageTestHome | undefined;
let page: TestPage;

before(async () => {
  if (inBrowser.skip) return;
  home = await PageTestHome.create();
  page = await home.open();
  await page.openProject(await home.copyExample("hailstones", { "index.ts": PROGRAM }));
  await page.use("form button:enabled", "Run", "element.click()");
  await page.click("Show Logs");
  // All lines come to about 640,000 characters, so that most are there when this ends; `find`
  // waits for its own.
  await page.until(`${OUTPUT}?.textContent.length > 600_000`);
});

after(() => home?.close());

test("Ctrl+A selects one text alone, and it is copied as it was written", inBrowser, async () => {
  await page.evaluate(`${OUTPUT}.focus()`);
  await page.press("Control+a");
  // The listener must be there before the copy is made. A copy event starts without data, so that
  // a handler in the page must have put in the whole text by then.
  const isCopied = await page.evaluate(`new Promise((resolve) => {
    document.addEventListener("copy", ({ clipboardData }) =>
      resolve(clipboardData.getData("text/plain") === ${OUTPUT}.textContent));
    document.execCommand("copy");
  })`);
  assert.equal(isCopied, true);
});

/** Searches in the first text that can be searched, until its match is marked before the user's eyes. */
async function find(query: string): Promise<void> {
  await page.write("Search diagnostics", query);
  // A `StaticRange` has no box to measure, hence the live range around the first letter.
  await page.until(`(() => {
    const [{ startContainer, startOffset }] = CSS.highlights.get("diagnostic-active-match");
    const letter = new Range();
    letter.setStart(startContainer, startOffset);
    letter.setEnd(startContainer, startOffset + 1);
    const { top, bottom } = letter.getBoundingClientRect();
    const { parentElement } = startContainer;
    const pane = parentElement.closest("pre").getBoundingClientRect();
    const mark = getComputedStyle(parentElement, "::highlight(diagnostic-active-match)");
    return startContainer.data.startsWith(${JSON.stringify(query)}, startOffset) &&
      top > pane.top && bottom < pane.bottom && mark.backgroundColor !== "rgba(0, 0, 0, 0)";
  })()`);
}

test(
  "what is searched is marked and in sight, in short texts and far down in long ones",
  inBrowser,
  async () => {
    await find("line 3990 ");
    await find("line 2100 ");
    await page.click("stdout");
    // The program prints no such word: this match must stand in another text.
    await find("startedAt");
  },
);
