/*
 * Drives a real page to check that a search in a very long log scrolls its active match into view.
 * The setup opens a project whose program prints 4000 long lines, runs it and shows its logs. The
 * test then waits for the output and searches twice, each time measuring where the highlighted
 * text lies.
 */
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
 * Stays undefined when the browser tests are skipped, so the closing hook has to allow for that.
 */
let home: PageTestHome | undefined;
let page: TestPage;

before(async () => {
  if (inBrowser.skip) return;
  home = await PageTestHome.create();
  page = await home.open();
  await page.openProject(await home.copyExample("hailstones", { "index.ts": PROGRAM }));
  await page.use("form button:enabled", "Run", "element.click()");
  await page.click("Show Logs");
});

after(() => home?.close());

// The lines come to roughly 640,000 characters, so passing 600,000 means that most have arrived.
test("the match that the search has come to is in sight, also far down", inBrowser, async () => {
  await page.until(
    `document.querySelector("pre[aria-label=stdout]")?.textContent.length > 600_000`,
  );
  // The first search goes near the end, the second has to come back up. Checking the text at the
  // highlight keeps the previous match from counting.
  for (const line of ["line 3990 ", "line 2100 "]) {
    await page.write("Search diagnostics", line);
    await page.until(`(() => {
      const [{ startContainer, startOffset }] = CSS.highlights.get("diagnostic-active-match");
      const letter = new Range();
      letter.setStart(startContainer, startOffset);
      letter.setEnd(startContainer, startOffset + 1);
      const { top, bottom } = document.querySelector("pre[aria-label=stdout]").getBoundingClientRect();
      const match = letter.getBoundingClientRect();
      return startContainer.data.startsWith(${JSON.stringify(line)}, startOffset) &&
        match.top > top && match.bottom < bottom;
    })()`);
  }
});
