import assert from "node:assert/strict";
import { after, before, test } from "node:test";
import { inBrowser } from "@orvanta/testing/browser";
import { PageTestHome, type TestPage } from "@orvanta/testing/page";

const MODIFIER_CONTROL = 2;

let home: PageTestHome | undefined;
let page: TestPage;

before(async () => {
  if (inBrowser.skip) return;
  home = await PageTestHome.create();
  page = await home.open();
});

after(() => home?.close());

const CANVAS = "*:has(> [aria-label='Diagram view controls'])";
const select = (node: string) => page.use("button[data-kind]", node, "element.click()");
const readView = () =>
  page.evaluate(`document.querySelector("${CANVAS}").firstElementChild.style.transform`);

async function turnWheel(modifiers = 0): Promise<void> {
  const [x, y] = (await page.evaluate(
    `(({ x, y }) => [x + 50, y + 50])(document.querySelector("${CANVAS}").getBoundingClientRect())`,
  )) as [number, number];
  const wheel = { type: "mouseWheel", x, y, deltaX: 0, deltaY: -100, modifiers };
  await page.window.command("Input.dispatchMouseEvent", wheel);
}

test("what the user looks at stays while the run goes on", inBrowser, async () => {
  await page.openProject("treasure");
  await page.use("form button:enabled", "Run", "element.click()");
  await page.shows("Continue run");
  await page.click("More actions for");
  await page.use("[role=menuitem]", "Diagram", "element.click()");
  await select("crossroads");
  await page.shows("Waiting for user input: Where do you go?");

  const fitted = await readView();
  // No node lies under the title.
  await page.drag(`${CANVAS} > p`, [30, 40]);
  const moved = await readView();
  assert.notEqual(moved, fitted);
  await turnWheel();
  assert.equal(await readView(), moved);
  await turnWheel(MODIFIER_CONTROL);
  await page.until(`document.querySelector("${CANVAS} output").innerText !== "100%"`);
  assert.equal(await page.evaluate("visualViewport.scale * devicePixelRatio"), 1);
  const zoomed = await readView();

  await page.click("cave");
  await page.click("Continue run");
  await page.click("open");
  await page.shows("Waiting for user input: Where do you go?");
  await page.click("Continue run");
  await page.shows("The end.");
  await page.until(`!document.body.innerText.includes("Waiting for user input")`);
  await page.shows("Runtime trace");
  assert.equal(await readView(), zoomed);
});
