/*
 * Drives the window through a real browser page and checks what a user would meet: focus, spoken
 * messages, unsaved work, addresses and recovery. The tests share one home, one page and one
 * copied project and run in order, so later ones start from what earlier ones left behind. An id
 * written to the package stays in the address, for example, and after the restart the labels are
 * Chinese. Strings given to `evaluate` and `until` run inside the page, where they keep notes on
 * `window`.
 */
import assert from "node:assert/strict";
import { readFile, writeFile } from "node:fs/promises";
import path from "node:path";
import { after, before, test } from "node:test";
import { inBrowser } from "@orvanta/testing/browser";
import { PageTestHome, type TestPage } from "@orvanta/testing/page";

/**
 * Stays undefined where the browser tests are skipped, which is why the closing hook asks with
 * `?.`.
 */
let home: PageTestHome | undefined;
let page: TestPage;
/** A copy of an example, whose files are changed. */
let project: string;

before(async () => {
  // The hook itself isn't told to skip, so without this it would open a page that no test uses.
  if (inBrowser.skip) return;
  home = await PageTestHome.create();
  page = await home.open();
  project = await home.copyExample("treasure");
  await page.openProject(project);
  await showsView("run");
});

after(() => home?.close());

const readAddress = async () => String(await page.evaluate("location.hash"));

/** Waits for the one view in sight, with nothing above it. */
const showsView = (view: string) =>
  page.until(
    `document.querySelector("[role=tabpanel]")?.id === "workspace-view-${view}" && !document.querySelector("dialog")`,
  );

test("the keyboard walks the rail, and each view is there at once", inBrowser, async () => {
  const focusedTab = () =>
    page.evaluate("document.activeElement.id.replace('workspace-activity-', '')");
  assert.equal(await focusedTab(), "run", "an opening ends in the rail");
  // Entries run in the order written, and an object's keys are unique, so the second ArrowDown
  // carries a space that `trim` removes. It starts at the last tab, terminal, and must wrap to
  // run; ArrowUp then wraps back.
  const steps = {
    ArrowDown: "schedules",
    End: "terminal",
    "ArrowDown ": "run",
    ArrowUp: "terminal",
    Home: "run",
  };
  for (const [key, view] of Object.entries(steps)) {
    await page.press(key.trim());
    await showsView(view);
    await page.until(`document.activeElement.id === "workspace-activity-${view}"`);
  }
  // Both presses are sent without waiting for a view between them: run leads past schedules to
  // info, so the second must count from where the first one got.
  await Promise.all([page.press("ArrowDown"), page.press("ArrowDown")]);
  await showsView("info");
});

test("what becomes of a run is told in its view, and everywhere else", inBrowser, async () => {
  await page.click("Run");
  await page.use("form button:enabled", "Run", "element.click()");
  await page.shows("Where do you go?");
  /** Only a region that was there before its text is read out. */
  const tells = (text: string) =>
    page.until(`regions.some((region) => region.isConnected && region.textContent === "${text}")`);
  // `void` keeps the elements from being the result, which would have to leave the page. Call this
  // before the action whose message is expected, because `tells` looks at the noted regions alone.
  const noteRegions = (within = "body") =>
    page.evaluate(
      `void (window.regions = [...document.querySelectorAll("${within} [role=status]")])`,
    );
  // `then` belongs to the same expression as the click, so the user can already be on another view
  // when the run goes on; `0` does nothing.
  const answer = async (way: string, then: string) => {
    await page.click(way);
    await page.use("form button:enabled", "Continue run", `element.click(), ${then}`);
  };
  await noteRegions();
  await answer("cave", `document.querySelector("#workspace-activity-files").click()`);
  await tells("Run of treasure: Waiting for input");
  // The arrows lead past a question, once it has been seen, and don't answer it.
  await page.press("Home");
  await page.shows("It is dark.");
  // A timeout set inside a frame callback lets the page draw the question first, so that it counts
  // as seen before the arrow is pressed.
  await page.evaluate("new Promise((seen) => requestAnimationFrame(() => setTimeout(seen)))");
  await page.press("ArrowDown");
  await showsView("schedules");
  // A press leads into it.
  await page.click("Run");
  await page.until(`document.activeElement.type === "radio"`);
  await noteRegions();
  await answer("open", "0");
  await tells("Done");

  // The page behind a dialog is silent.
  await page.click("New workflow");
  await page.use("form button:enabled", "Run", "element.click()");
  await page.shows("Where do you go?");
  await page.click("Environment");
  await page.shows("Custom variables");
  await noteRegions("dialog");
  // Clicked by script, since the button lies on the page behind the open dialog.
  await page.evaluate(`[...document.querySelectorAll("button")]
    .find(({ innerText }) => innerText.trim() === "End run").click()`);
  await tells("Run of treasure: Aborted");
  await page.press("Escape");
});

test(
  "leaving unsaved files is asked about, and the address tells where the user is",
  inBrowser,
  async () => {
    const workspace = await readAddress();
    await page.click("Files");
    await page.click("index.ts");
    await page.until(`document.querySelector(".monaco-editor .view-line")`);
    await page.evaluate(
      `document.querySelector(".monaco-editor").querySelector("textarea, .native-edit-context").focus()`,
    );
    await page.window.command("Input.insertText", { text: "//unsaved " });
    await page.shows("1 unsaved");

    // Another program has changed the file, too: one no is enough, however often a save was asked for.
    const file = path.join(project, "index.ts");
    // The file on disk now differs from the one the editor began with, so saving has to ask about
    // overwriting.
    await writeFile(file, `${await readFile(file, "utf8")}// theirs`);
    await page.press("Control+s");
    await page.press("Control+s");
    await page.click("Keep editing");

    const quit = page.shell.tray!.menu.at(-1)!;
    const leaveWindow = [
      () => page.evaluate("void location.reload()"),
      () => quit !== "separator" && quit.onClick(),
    ];
    for (const leave of leaveWindow) {
      await leave();
      await page.shows("Save unsaved changes?");
      await page.click("Cancel");
      await page.until(`!document.querySelector("dialog")`);
    }

    await page.evaluate("history.back()");
    await page.click("Keep editing");
    await showsView("files");
    assert.equal(await readAddress(), workspace);

    await page.click("Back to previous page");
    await page.click("Confirm leave");
    await page.shows("Local workspaces");
    assert.equal(await readAddress(), "#/home");
    // Going back from home reopens the project, whose edit was kept though not saved. This time
    // the overwrite is confirmed, which ends the conflict with the disk.
    await page.evaluate("history.back()");
    await showsView("files");
    await page.shows("//unsaved");
    await page.press("Control+s");
    await page.click("Confirm overwrite");
    await page.shows("Changes saved");
  },
);

/** Presses a button of the mouse at the upper left, with or without a key. */
async function pressMouse(button: string, modifiers = 0): Promise<void> {
  const press = { x: 5, y: 5, button, modifiers, clickCount: 1 };
  await page.window.command("Input.dispatchMouseEvent", { type: "mousePressed", ...press });
  await page.window.command("Input.dispatchMouseEvent", { type: "mouseReleased", ...press });
}

test("a link that leads out opens with every press that opens links", inBrowser, async () => {
  // `window.open` is replaced by a counter, so nothing really opens, and the link fills the window
  // so that a press at any point hits it.
  await page.evaluate(`{
    window.opened = 0;
    window.open = () => void (opened += 1);
    const link = '<a id="out" href="https://example.com" target="_blank" style="position: fixed; inset: 0">Out</a>';
    document.body.insertAdjacentHTML("beforeend", link);
  }`);
  await pressMouse("right");
  const [CONTROL, SHIFT] = [2, 8];
  await pressMouse("left");
  await pressMouse("middle");
  await pressMouse("left", CONTROL);
  await pressMouse("left", SHIFT);
  // Left, middle, left with Control and left with Shift make four; the right button adds nothing.
  await page.until("opened === 4");
  await page.evaluate("out.remove()");
});

test("the mouse's back button leaves an open dialog alone", inBrowser, async () => {
  await page.evaluate(`location.hash = "#/settings"`);
  await page.shows("Appearance");
  await page.click("Back to previous page");
  await showsView("files");
  await page.click("Environment");
  await page.shows("Custom variables");
  // The timeout reads `defaultPrevented` after the other listeners of the event have run,
  // whichever was added first.
  await page.evaluate(`navigation.addEventListener("navigate", (event) =>
    setTimeout(() => (window.isKept = event.defaultPrevented)), { once: true })`);
  await pressMouse("back");
  await page.until("window.isKept === true");
  await page.press("Escape");
  await showsView("files");
});

test("the address follows an open project to the id that its package gets", inBrowser, async () => {
  const file = path.join(project, "package.json");
  const id = crypto.randomUUID();
  const description = JSON.parse(await readFile(file, "utf8")) as object;
  await writeFile(file, JSON.stringify({ ...description, id }));
  await page.until(`location.hash === "#/workspace/local/${id}"`);
});

test("a view that can't be loaded leaves the rest of the window as it is", inBrowser, async () => {
  await page.window.command("Network.enable");
  // The pattern blocks just the scripts whose names begin with `files-`. The reload is needed
  // because a module that was loaded once stays in the page.
  await page.window.command("Network.setBlockedURLs", { urls: ["*/assets/files-*.js"] });
  await page.reload();
  await showsView("run");
  await page.click("Files");
  await page.shows("Files could not be shown");
  await page.click("Run");
  await page.shows("Look for the treasure");
  await page.window.command("Network.setBlockedURLs", { urls: [] });
  await page.click("Files");
  await page.click("Reload window");
  await showsView("run");
});

test(
  "a restart finds the place, the panels, the theme and the language again",
  inBrowser,
  async () => {
    const workspace = await readAddress();
    await page.click("Files");
    await page.until(`document.querySelector("[role=separator]")`);
    await page.evaluate(`document.querySelector("[role=separator]").focus()`);
    // Moves the panel off its earlier width, so that finding the same number after the restart
    // shows it was stored and isn't a default.
    await page.press("Shift+ArrowRight");
    const width = await page.evaluate(READ_WIDTH);
    await page.click("Settings");
    await page.click("Appearance");
    await page.click("Dark");
    await page.click("Simplified Chinese");
    await page.click("返回上一页");
    await showsView("files");
    assert.equal(await readAddress(), workspace);
    await page.quit();

    // The shared variable moves to the new page, since the later tests use it, too.
    page = await home!.open();
    await showsView("run");
    assert.equal(await readAddress(), workspace);
    await page.click("文件");
    await page.until(`document.querySelector("[role=separator]")`);
    assert.deepEqual(
      await page.evaluate(`[${READ_WIDTH}, document.documentElement.dataset.theme]`),
      [width, "dark"],
    );
  },
);

const READ_WIDTH = `document.querySelector("[role=separator]").ariaValueNow`;

test("what is copied in the dark brings no dark ground into a letter", inBrowser, async () => {
  // Nothing is copied unless the user has just done something.
  await page.press("Home");
  // Where the copy is refused, this resolves to undefined, so the comparison fails instead of the
  // test waiting for an event that never comes.
  const ground = await page.evaluate(`new Promise((resolve) => {
    document.documentElement.dataset.theme = "dark";
    // The browser copies the list along.
    const list = document.body.appendChild(document.createElement("ul"));
    list.innerHTML = "<li>Dear Ann</li>";
    getSelection().selectAllChildren(list.firstChild);
    document.addEventListener("copy", () => resolve(getComputedStyle(list).backgroundColor));
    if (!document.execCommand("copy")) resolve();
  })`);
  assert.equal(ground, "rgb(255, 255, 255)");
  await page.until(`!document.querySelector("[data-copied]")`);

  await page.click("文件");
  await page.click("package.json");
  const editor = `document.querySelector(".monaco-editor [role=textbox]")`;
  // Focuses again with each try until the editor has the focus: the comma expression yields only
  // the comparison.
  await page.until(`${editor} && (${editor}.focus(), document.activeElement === ${editor})`);
  await page.press("Control+a");
  const colours = await page.evaluate(`new Promise((resolve) => {
    document.addEventListener("copy", (event) => resolve(event.clipboardData.getData("text/html")));
    if (!document.execCommand("copy")) resolve();
  })`);
  // An empty text, not undefined: the copy took place and carried no HTML, hence no colours.
  assert.equal(colours, "");
});

test("a page whose process dies is loaded anew, unless it dies again", inBrowser, async () => {
  // The command may fail because the page dies before it can answer, so its rejection is
  // swallowed.
  const crash = () => page.window.command("Page.crash").catch(() => {});
  await crash();
  await showsView("run");
  await crash();
  await page.shows("The window has crashed twice");
  await page.reload();
  await showsView("run");
});
