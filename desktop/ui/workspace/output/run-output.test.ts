/*
 * Drives the run output in a real browser page, from starting a run to answering, copying and
 * declining. One page is opened beforehand and shared by the tests, so their order matters: the
 * copying test reads the run that the first one left on the page. The later tests write a small
 * program of their own and open it as a new project.
 */
import assert from "node:assert/strict";
import { appendFile, cp, writeFile } from "node:fs/promises";
import path from "node:path";
import { after, before, test } from "node:test";
import { setTimeout as pause } from "node:timers/promises";
import { inBrowser } from "@orvanta/testing/browser";
import { PageTestHome, type TestPage } from "@orvanta/testing/page";

const PROGRAM = path.join(import.meta.dirname, "fixtures/bakery");

let home: PageTestHome | undefined;
let page: TestPage;
let folder: string;

before(async () => {
  // Without a browser nothing is set up; home stays undefined, which the closing step allows for.
  if (inBrowser.skip) return;
  home = await PageTestHome.create();
  folder = await home.copyExample("hailstones");
  // Files of the fixture replace those of the example that have the same names.
  await cp(PROGRAM, folder, { recursive: true });
  // Plain text is enough here, as the test looks for the count and the file's name.
  await writeFile(path.join(home.folder, "shelf.png"), "no real picture");
  page = await home.open();
  await page.openProject(folder);
});

after(() => home?.close());

/**
 * An expression for the page, not an element. The title goes between double quotes unescaped, so
 * it can't hold any itself.
 */
const findRow = (title: string) =>
  `[...document.querySelectorAll("[role=log] summary")].find((row) => row.innerText === "${title}")`;
/**
 * The parent of a summary is its details element. A missing row gives undefined, which fails the
 * strict comparison with true.
 */
const isOpen = (title: string) => `${findRow(title)}?.parentElement.open`;

test(
  "what the user has opened and written stays while a run goes on and is read again",
  inBrowser,
  async () => {
    await page.use("form button:enabled", "Run", "element.click()");
    await page.until(findRow("Baking"));
    await page.evaluate(`${findRow("Baking")}.click()`);
    await writeFile(path.join(folder, "opened"), "");
    await page.write("A word to the miller", "At the back door");
    assert.equal(await page.evaluate(isOpen("Baking")), true);

    // Where the text is longer than the window, the run can still be cancelled at its end.
    await page.resize(1000, 400);
    // True once the log's top lies above the button's top and the point 9 pixels inside the
    // button's corner hits a button, so one that is covered or out of the window doesn't count.
    const isCancelInSight = `(({ x, y }) => {
      const isPassed = document.querySelector("[role=log]").getBoundingClientRect().y < y;
      return isPassed && document.elementFromPoint(x + 9, y + 9)?.closest("button") !== null;
    })([...document.querySelectorAll("button")]
      .find(({ innerText }) => innerText === "Cancel").getBoundingClientRect())`;
    await page.until(isCancelInSight);
    // Nor does the text move when the keyboard comes there.
    const readPlace = () =>
      page.evaluate(`document.querySelector("[role=log]").getBoundingClientRect().y`);
    const place = await readPlace();
    await page.use("button", "Cancel", "element.focus({ focusVisible: true })");
    assert.equal(await readPlace(), place);
    // The page is shared, so the window gets its room back for what follows.
    await page.resize(1440, 900);

    // A changed program has other parameter lists, which say the same.
    await appendFile(path.join(folder, "index.ts"), "\n// Saved again.\n");
    // The path has to be queued before the press that asks for a file.
    page.shell.picks.push([path.join(home!.folder, "shelf.png")]);
    await page.click("Upload");
    await page.shows("1 images");
    await page.click("Continue run");
    await page.shows("The mill is closed.");
    await page.shows(String.raw`{ "oven": "\"**hot**\"" }`);
    // Keeps the copied text in the page, where the assertion can read it without access to the
    // real clipboard.
    await page.evaluate(
      "navigator.clipboard.writeText = async (text) => void (window.copied = text)",
    );
    await page.click("Copy run output");
    assert.match((await page.evaluate("copied")) as string, /^Baking\n\nrye[^]+mill is closed\./);
    // The answered question's row joins its answers with this dot: the text written before the run
    // was read again, then the file.
    await page.shows("At the back door · shelf.png");
    assert.equal(await page.evaluate(isOpen("Baking")), true);
  },
);

test("a long text is copied as it was written", inBrowser, async () => {
  await page.evaluate(`${findRow("Ledger")}.click()`);
  // The text is drawn in blocks, and the selection below reaches from the first to the fifth, so
  // all five have to be there.
  await page.until(`document.querySelectorAll("[role=log] [style*=line-count]").length === 5`);
  const copied = await page.evaluate(`(() => {
    const blocks = document.querySelectorAll("[role=log] [style*=line-count]");
    getSelection().setBaseAndExtent(blocks[0].firstChild, 5, blocks[4].firstChild, 8);
    const clipboardData = new DataTransfer();
    const copy = new ClipboardEvent("copy", { clipboardData, bubbles: true, cancelable: true });
    blocks[0].dispatchEvent(copy);
    return copy.defaultPrevented && clipboardData.getData("text/plain");
  })()`);
  // "Loaf 0" to "Loaf 800", the last of which is 8 characters long, like the offset where the
  // selection ends.
  const lines = Array.from({ length: 801 }, (_, line) => `Loaf ${line}`);
  // The selection starts 5 characters in, behind "Loaf ", so the copy begins with "0".
  assert.equal(copied, lines.join("\n").slice(5));
});

/** Opens a project whose one workflow does this. */
async function openProgram(example: string, lines: string): Promise<void> {
  // The given lines become the body of run, where they can use context, approvals and tools. The
  // tools are declared further down, which works because run is called only after the module has
  // loaded.
  const source = `
    const approvals = workflow.createToolApprovalGate();
    const tidyUp = workflow.defineWorkflow({
      name: "tidy-up",
      async run(input, context) {
        ${lines}
        return { errCode: 0, errMessage: "" };
      },
    });
    const tools = [{ name: "read the disk" }, { name: "erase the disk" }];
    export const executor = workflow.defineExecutor({
      projectType: "workflow",
      defaultEntrypoint: "tidy",
      entrypoints: [
        workflow.defineEntrypoint({
          id: "tidy",
          title: "Tidy",
          workflow: tidyUp,
          tools,
          createInput: () => ({}),
        }),
      ],
    });`;
  await page.evaluate(`location.hash = "#/home"`);
  await page.openProject(await home!.copyExample(example, { "index.ts": source }));
}

test("no tool is approved by a press that was meant for something else", inBrowser, async () => {
  const button = `document.querySelector("[role=log] form [type=submit]")`;
  // The button has to exist and be enabled: a missing one gives undefined, not false.
  const asksFor = (tool: string) =>
    `${button}?.disabled === false && document.body.innerText.includes("${tool}")`;
  // Each call waits for its approval, so the two questions come one after the other.
  await openProgram(
    "postcard",
    "for (const { name } of tools) await approvals.wrap(name, () => {})(context);",
  );
  // Set up before the run starts, so that the press comes as soon as the button is in the page. A
  // detail of 1 marks it as a pointer's press; with 0 it would pass for the keyboard's, which the
  // panel lets through at once.
  await page.evaluate(`new MutationObserver((_, observer) => {
    if (!${button}) return;
    observer.disconnect();
    ${button}.dispatchEvent(new MouseEvent("click", { detail: 1, bubbles: true, cancelable: true }));
  }).observe(document.body, { childList: true, subtree: true })`);
  await page.use("form button:enabled", "Run", "element.click()");
  await page.until(asksFor("read the disk"));
  // Longer than the panel's 500 ms: an approval let through would have had time to show, and the
  // next press is late enough to count.
  await pause(600);
  assert.equal(await page.evaluate(asksFor("read the disk")), true);
  // The first press approves reading; the second must not approve erasing, whose question has only
  // just come.
  await page.doubleClick("Approve and continue", asksFor("erase the disk"));
  assert.equal(await page.evaluate(asksFor("erase the disk")), true);
});

test(
  "a question that can't be drawn takes its own place alone, and can be declined",
  inBrowser,
  async () => {
    // The option is an object of single letters instead of a usual option, which makes the form
    // fail while it is drawn.
    await openProgram(
      "turnstile",
      `await context.userInput.requestInput({
      requestId: "old",
      nodeName: "old",
      title: "Tea or coffee?",
      params: [{ name: "drink", options: [{ 0: "t", 1: "e", 2: "a" }] }],
      metadata: {},
      createdAt: new Date(),
    });`,
    );
    await page.use("form button:enabled", "Run", "element.click()");
    await page.shows("User input could not be shown");
    await page.hears("option", "Run record");
    // The way to end the run has to remain although the form is gone.
    await page.click("End run");
    await page.shows("Run cancelled");
  },
);
