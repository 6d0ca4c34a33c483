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

/** Searches in the first text that can be searched, until its match is marked before the user's eyes. */
async function find(query: string): Promise<void> {
  await page.write("Search diagnostics", query);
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
    await page.until(
      `document.querySelector("pre[aria-label=stdout]")?.textContent.length > 600_000`,
    );
    await find("line 3990 ");
    await find("line 2100 ");
    await page.click("stdout");
    await find("startedAt");
  },
);
