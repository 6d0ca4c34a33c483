/*
 * Drives the diagram in a browser page: it runs example workflows, turns the wheel, drags, presses
 * keys and rewrites sources, then waits for what the page shows. One home and one page serve the
 * tests, which build on each other in the order written: the open project, the chosen step and its
 * details pass from one test to the next. Some tests therefore can't run alone or change places.
 * The selectors and expressions are strings that are evaluated inside the page, not in Node.
 */
import assert from "node:assert/strict";
import { writeFile } from "node:fs/promises";
import path from "node:path";
import { after, before, test } from "node:test";
import { inBrowser } from "@orvanta/testing/browser";
import { PageTestHome, type TestPage } from "@orvanta/testing/page";

const MODIFIER_CONTROL = 2;

let home: PageTestHome | undefined;
let page: TestPage;

// Where the tests are skipped, no home is made. That is why `home` may be undefined and the hook
// that closes it asks first.
before(async () => {
  if (inBrowser.skip) return;
  home = await PageTestHome.create();
  page = await home.open();
});

after(() => home?.close());

/**
 * Found through the controls that are its direct children, as CSS module class names can't be
 * relied on here. The single quotes matter: the selector is put into page scripts between double
 * quotes.
 */
const CANVAS = "*:has(> [aria-label='Diagram view controls'])";
const select = (node: string) => page.use("button[data-kind]", node, "element.click()");
/**
 * The whole transform as one string, so that two views compare equal only if both their position
 * and their scale do.
 */
const VIEW = `document.querySelector("${CANVAS}").firstElementChild.style.transform`;
const SCALE = `document.querySelector("${CANVAS} output").innerText`;
const readView = () => page.evaluate(VIEW);

/**
 * Turns the wheel 50 pixels right of and below the top left corner of the canvas. The place is
 * read anew for each turn, because the canvas moves and shrinks with what stands around it. The
 * event goes in as browser input and not as a scripted event, so the browser's own reaction, such
 * as zooming the page, would happen too.
 */
async function turnWheel(deltaY: number, modifiers = 0): Promise<void> {
  const [x, y] = (await page.evaluate(
    `(({ x, y }) => [x + 50, y + 50])(document.querySelector("${CANVAS}").getBoundingClientRect())`,
  )) as [number, number];
  const wheel = { type: "mouseWheel", x, y, deltaX: 0, deltaY, modifiers };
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
  // From here on the view is the user's own and no longer the fitted one. Only then can the end of
  // the test show that progress in the run doesn't fit it again.
  const moved = await readView();
  assert.notEqual(moved, fitted);
  const scale = await page.evaluate(SCALE);
  // A plain turn moves the view and leaves the scale. The wait comes first, as the scale would
  // trivially be the same before the turn has taken effect.
  await turnWheel(100);
  await page.until(`${VIEW} !== ${JSON.stringify(moved)}`);
  assert.equal(await page.evaluate(SCALE), scale);
  await turnWheel(-100, MODIFIER_CONTROL);
  await page.until(`${SCALE} !== ${JSON.stringify(scale)}`);
  // Control with the wheel is also the browser's own zoom. The product stays 1 only if the canvas
  // has kept the event from the page.
  assert.equal(await page.evaluate("visualViewport.scale * devicePixelRatio"), 1);
  const zoomed = await readView();

  await page.click("cave");
  await page.click("Continue run");
  await page.click("open");
  await page.shows("Waiting for user input: Where do you go?");
  await page.click("Continue run");
  await page.shows("The end.");
  // The run has to have reached the graph before the views are compared, or the last update could
  // still move the view unnoticed.
  await page.until(`!document.body.innerText.includes("Waiting for user input")`);
  await page.shows("Runtime trace");
  assert.equal(await readView(), zoomed);
});

// Works on the details that the test before has left open. The heights follow from each other:
// Home goes to 180, one ArrowUp adds 16 and gives 196, and a drag by 60 pixels upwards gives 256.
test("the details of a step grow by keys and by hand", inBrowser, async () => {
  const details = "section[aria-label='Diagram node details']";
  const handle = `${details} > [role=separator]`;
  // Waits instead of comparing at once, since the new height only shows after the next rendering.
  const hasHeight = (height: number) =>
    page.until(`document.querySelector("${details}").offsetHeight === ${height}`);
  await page.evaluate(`document.querySelector("${handle}").focus()`);
  await page.press("Home");
  await hasHeight(180);
  await page.press("ArrowUp");
  await hasHeight(196);
  await page.drag(handle, [0, -60]);
  await hasHeight(256);
});

test("a zoom on the way of a drag stays", inBrowser, async () => {
  const scale = await page.evaluate(SCALE);
  // Zooms once in the midst of the drag: the first move with the main button down takes the
  // listener away and sends a wheel event with Control. It listens in the capture phase, so it
  // comes before the handlers further down, and `removeEventListener` needs the same `true` to
  // find it.
  await page.evaluate(`addEventListener("pointermove", function zoom({ buttons }) {
    if (buttons !== 1) return;
    removeEventListener("pointermove", zoom, true);
    const wheel = new WheelEvent("wheel", { ctrlKey: true, deltaY: 100 });
    document.querySelector("${CANVAS}").dispatchEvent(wheel);
  }, true)`);
  // Several points, so that moves still follow after the zoom. A drag that went on from the view
  // it began with would put the old scale back.
  await page.drag(`${CANVAS} > p`, [10, 10], [30, 40], [50, 60]);
  assert.notEqual(await page.evaluate(SCALE), scale);
});

/** The provider of the first step is named twice: by the step itself, and by the call that binds it. */
const TWO_MODELS = `
  const mill = { id: "mill", chat: async () => ({ text: "flour" }), async *stream() {} };
  const thinkNode = workflow.createLLMNode({ name: "think", provider: mill, prompt: "Grind." });
  const bind = (context) => workflow.getLLMProvider(context, "think", mill);
  const guessNode = workflow.createLLMNode({ name: "guess", provider: mill, prompt: "Sift." });
  const main = workflow.defineWorkflow({
    name: "main",
    async run(input, context) {
      await workflow.runNode(thinkNode, "", context);
      await workflow.runNode(guessNode, "", context);
      return { errCode: 0, errMessage: "" };
    },
  });
  export const executor = workflow.defineExecutor({
    projectType: "workflow",
    defaultEntrypoint: "main",
    entrypoints: [
      workflow.defineEntrypoint({ id: "main", title: "Main", workflow: main, createInput: () => "" }),
    ],
  });`;

// Both steps share the provider `mill`, but only "think" is also bound by `getLLMProvider`. So
// "think" has two provider sources and "guess" one; a third or second would have come from the
// other step.
test("a node tells its own configuration alone", inBrowser, async () => {
  await page.evaluate(`location.hash = "#/home"`);
  await page.openProject(await home!.copyExample("hailstones", { "index.ts": TWO_MODELS }));
  await page.use("form button:enabled", "Run", "element.click()");
  await page.click("Show Diagram");
  const showsSources = (count: number) =>
    page.until(
      `[...document.querySelectorAll("button[aria-expanded]")].filter(({ innerText }) => innerText.startsWith("Provider source")).length === ${count}`,
    );
  await select("think");
  await page.shows("1. think");
  await showsSources(2);
  await select("guess");
  await page.shows("Sift.");
  await showsSources(1);
});

test("the chosen step stays the same one after an edit, or is let go", inBrowser, async () => {
  const source = path.join(home!.folder, "hailstones", "index.ts");
  const thinking = `await workflow.runNode(thinkNode, "", context);`;
  const chosen = `document.querySelector("button[data-kind][aria-pressed=true]")?.innerText ?? ""`;
  const countNodes = `document.querySelectorAll("button[data-kind=llm-node]").length`;
  await writeFile(source, TWO_MODELS.replace(thinking, `${thinking}\n${thinking}`));
  await page.until(`${countNodes} === 3`);
  await page.until(`${chosen}.startsWith("guess")`);

  const nodes = `[...document.querySelectorAll("button[data-kind=llm-node]")]`;
  // Writes one call of `thinkNode` for each input, in the given order, in place of the single one.
  // The inputs are all that tells these calls apart.
  const writeSteps = (...inputs: string[]) => {
    const steps = inputs.map((input) => thinking.replace('""', `"${input}"`));
    return writeFile(source, TWO_MODELS.replace(thinking, steps.join("\n")));
  };
  await writeSteps("first", "second", "third");
  // Three calls of `thinkNode` and the one of `guessNode`. Waiting for them makes sure that the
  // click below meets the new diagram.
  await page.until(`${countNodes} === 4`);
  await page.evaluate(`${nodes}[0].click()`);
  // The count stays at four, so only the place of the pressed button can tell that the edit has
  // arrived: the call with "first" moves from index 0 to index 2, and the choice has to go with
  // it.
  await writeSteps("second", "third", "first");
  await page.until(`${nodes}[2].ariaPressed === "true"`);

  await writeFile(source, TWO_MODELS.replace(/await workflow.runNode\(guess.*/, ""));
  await page.until(`${countNodes} === 1`);
  await page.until(`${chosen} === ""`);
});

const LOOP_AFTER_QUESTION = `
  const askNode = workflow.createUserInputNode({ name: "ask", title: "Which mill?", params: [{ name: "mill" }] });
  const main = workflow.defineWorkflow({
    name: "main",
    async run(input, context) {
      await workflow.runNode(askNode, "", context);
      await workflow.runFor("", context, { items: () => [1, 2, 3], run: () => "flour" });
      return { errCode: 0, errMessage: "" };
    },
  });
  export const executor = workflow.defineExecutor({
    projectType: "workflow",
    defaultEntrypoint: "main",
    entrypoints: [
      workflow.defineEntrypoint({ id: "main", title: "Main", workflow: main, createInput: () => "" }),
    ],
  });`;

// The first run is left waiting at its question, so it never comes to the loop. The second is
// continued and goes three rounds. Choosing the second entry of the list, at index 1, goes back to
// the waiting run: the count has to vanish while the loop itself stays drawn.
test("the box of a loop forgets the run that was selected before", inBrowser, async () => {
  await page.evaluate(`location.hash = "#/home"`);
  const files = { "index.ts": LOOP_AFTER_QUESTION };
  await page.openProject(await home!.copyExample("workflow-hello", files));
  await page.use("form button:enabled", "Run", "element.click()");
  await page.shows("Continue run");
  await page.click("New workflow");
  await page.use("form button:enabled", "Run", "element.click()");
  await page.click("Continue run");
  await page.click("Show Diagram");
  await page.shows("3×");
  await page.evaluate(`document.querySelectorAll("aside [role=option]")[1].click()`);
  await page.until(`!document.body.innerText.includes("3×")`);
  await page.shows("Run for loop");
});

// Closing and showing the diagram again makes it fit itself anew at the smaller size. The view it
// comes with must already be the one that the button gives, so the button changes nothing.
test("in a narrow window, too, the diagram comes fitted to its place", inBrowser, async () => {
  await page.resize(900, 800);
  await page.click("Close Diagram");
  await page.click("Show Diagram");
  await page.until(`document.querySelector("${CANVAS}")`);
  const first = await readView();
  await page.click("Fit to best view");
  assert.equal(await readView(), first);
});
