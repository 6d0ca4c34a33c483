/*
 * Drives the real page in a browser against a local test server, through one `page` that the tests
 * share. They build on each other and depend on their order: the first ones count the two examples
 * that `before` opens, a later one signs in, the next needs that account, and then the server is
 * closed for good. A test therefore has to leave the page, the list and the scope as the following
 * ones expect them. Most waiting is done by polling for a text or a condition.
 */
import assert from "node:assert/strict";
import { access } from "node:fs/promises";
import path from "node:path";
import { after, before, test } from "node:test";
import { inBrowser } from "@orvanta/testing/browser";
import { PageTestHome, type TestPage } from "@orvanta/testing/page";
import { startServer, type StandInServer } from "@orvanta/testing/server";
import { createApiClient } from "../server/index.ts";

/**
 * Stays undefined where the browser tests are skipped, so `after` asks before it closes anything.
 */
let home: PageTestHome | undefined;
let server: StandInServer;
let page: TestPage;

before(async () => {
  // The hooks don't get `inBrowser` as the tests do, so they have to look at `skip` themselves.
  if (inBrowser.skip) return;
  // Has to come first: the page is opened with the address of this server in its environment.
  server = await startServer();
  home = await PageTestHome.create();
  page = await home.open({ env: { ORVANTA_DESKTOP_DEFAULT_SERVER_URL: server.url } });
  await page.shows("No local workspaces");
  // One after the other, because both go through the same page. They are the "2 workspaces" that
  // the tests below count.
  for (const example of ["treasure", "rubber-duck"]) await openCopy(example);
});

after(async () => {
  await home?.close();
  await server?.close();
});

/** Brings a copy of an example onto the page, whose files may change. */
async function openCopy(example: string): Promise<void> {
  // The answer to the folder dialog is laid out before the click that asks for it.
  page.pickExample(await home!.copyExample(example));
  await page.click("Open folder");
  await page.until(`document.querySelector("[aria-label='Open project ${example}']")`);
  // It becomes the open project, which takes a moment.
  await page.until(`!document.querySelector("main header button:disabled")`);
}

/** Picks a picture that is no square, and waits until it can be cropped. */
async function chooseImage(): Promise<void> {
  // The picture is 300 by 100, with only its left half painted. A file input takes no plain array,
  // hence the `DataTransfer`; and setting `files` fires no event, so a bubbling "change" is sent
  // for React to hear.
  await page.evaluate(`(async () => {
    const canvas = new OffscreenCanvas(300, 100);
    canvas.getContext("2d").fillRect(0, 0, 150, 100);
    const files = new DataTransfer();
    files.items.add(new File([await canvas.convertToBlob()], "duck.png", { type: "image/png" }));
    const chooser = document.querySelector("input[type=file]");
    chooser.files = files.files;
    chooser.dispatchEvent(new Event("change", { bubbles: true }));
  })()`);
  await page.shows("Cropping duck.png");
  // The title can be there before the crop area is, and only the latter shows that the picture has
  // been loaded.
  await page.until(`document.querySelector(".reactEasyCrop_CropArea")`);
}

/**
 * Closes nothing itself: it waits until no dialog is left, so the step before must have led to
 * that.
 */
const closeDialog = () => page.until(`!document.querySelector("dialog")`);
const readFocus = () => page.evaluate("document.activeElement.ariaLabel");

test("a few letters find a project, and are still there after a restart", inBrowser, async () => {
  // The blank and the capitals are on purpose: they must not keep "rubber-duck" from being found,
  // yet the field has to show them unchanged after the reload.
  await page.write("Search workspaces", " DUCK");
  await page.shows("1 / 2 workspaces");
  await page.choose("Workspace sort order", "recent");
  await page.reload();
  await page.shows("1 / 2 workspaces");
  assert.equal(await page.evaluate(`document.querySelector("[role=search] input").value`), " DUCK");
  // Neither example is of this type, so the list is empty until the reset clears both type and
  // search.
  await page.choose("Filter by workspace type", "kanban");
  await page.shows("No matching workspaces");
  await page.click("Reset filter");
  await page.shows("2 workspaces");
});

test("the sidebar can be taken at the whole length of its edge", inBrowser, async () => {
  // Asks which element lies at three heights of the handle: one pixel inside either end, and the
  // middle. For an edge from 0 to 900 these are 1, 450 and 899. Anything that covers the handle
  // there makes it fail.
  const isReached = `((handle) => {
    const { x, top, bottom, width } = handle.getBoundingClientRect();
    return [top + 1, (top + bottom) / 2, bottom - 1].every(
      (y) => document.elementFromPoint(x + width / 2, y) === handle);
  })(document.querySelector("[role=separator]"))`;
  assert.equal(await page.evaluate(isReached), true);
});

test("the switch to the cloud stays under the pointer", inBrowser, async () => {
  // Heading and count stand in the same header and change their length with the search and the
  // scope; the switch must not move with them.
  const readPlace = () =>
    page.evaluate(`(({ x, y }) => [x, y])(document.querySelector("header [role=tablist]")
      .getBoundingClientRect())`);
  const place = await readPlace();
  await page.write("Search workspaces", "duck");
  await page.shows("1 / 2 workspaces");
  assert.deepEqual(await readPlace(), place);
  await page.click("Reset");
  await page.click("Cloud");
  await page.shows("Cloud projects");
  assert.deepEqual(await readPlace(), place);
  await page.click("Local");
  await page.shows("2 workspaces");
});

test(
  "a project is cloned and taken off the list, its folder stays, and the focus returns",
  inBrowser,
  async () => {
    const menu = "Open project actions menu for treasure";
    await page.click(menu);
    await page.click("Clone project");
    await page.write("Project name", "atoll");
    // Queued before "Choose path" is clicked, as that click takes it.
    page.shell.picks.push([home!.folder]);
    await page.click("Choose path");
    await page.shows(home!.folder);
    // The menu entry and the button in the dialog have the same text, so the selector narrows it
    // down to the dialog.
    await page.use("dialog button:enabled", "Clone project", "element.click()");
    // The clone is opened at once, which is why the test has to go back home afterwards.
    await page.until(
      `document.querySelector("#workspace-view-run") && !document.querySelector("dialog")`,
    );
    await page.evaluate(`location.hash = "#/home"`);
    await page.click("Open project actions menu for atoll");
    await page.click("Delete project");
    await page.click("Remove from list");
    await closeDialog();
    await page.shows("2 workspaces");
    // `access` rejects if the file is gone, so this line is the check that the folder has
    // survived.
    await access(path.join(home!.folder, "atoll", "package.json"));

    // Second round, cancelled this time: the focus has to return to the button that opened the
    // menu.
    await page.click(menu);
    await page.click("Delete project");
    await page.press("Escape");
    await closeDialog();
    assert.equal(await readFocus(), menu);
  },
);

test("the sidebar goes and comes without taking the keyboard's place", inBrowser, async () => {
  await page.evaluate(`document.querySelector("[aria-label='Hide home sidebar']").focus()`);
  // The focused button vanishes when it is pressed, and its counterpart has to take the focus. The
  // second Enter works only if the first handover did.
  for (const next of ["Show home sidebar", "Hide home sidebar"]) {
    await page.press("Enter");
    await page.until(`document.activeElement.ariaLabel === "${next}"`);
  }
});

test("whoever comes back from a project goes on at its card", inBrowser, async () => {
  const card = "Open project treasure";
  await page.evaluate(`document.querySelector("[aria-label='${card}']").focus()`);
  await page.press("Enter");
  await page.until(`document.activeElement.id === "workspace-activity-run"`);
  await page.click("Back");
  await page.until(`document.activeElement.ariaLabel === "${card}"`);
});

test("a run that waits for the user is found among the recent tasks", inBrowser, async () => {
  await page.click("Open project treasure");
  await page.use("form button:enabled", "Run", "element.click()");
  await page.shows("Continue run");
  await page.evaluate(`location.hash = "#/home"`);
  await page.click("Open recent task treasure Awaiting user approval");
  // The run stops twice for a choice: first "cave", then "open", each sent off with "Continue
  // run".
  for (const way of ["cave", "open"]) {
    await page.click(way);
    await page.click("Continue run");
  }
  await page.shows("The end.");
  // The same task is now listed by its new status, and opening it shows the finished run.
  await page.evaluate(`location.hash = "#/home"`);
  await page.click("Open recent task treasure Succeeded");
  await page.shows("The end.");
});

test(
  "a project goes on in its dialog under the id that the server gives it",
  inBrowser,
  async () => {
    // The test before ends inside a project.
    await page.evaluate(`location.hash = "#/home"`);
    await page.click("Cloud");
    await page.shows("Sign in to view cloud projects");
    await page.use("main button:enabled", "Sign in", "element.click()");
    await page.write("Email", "ada@harbour.example");
    await page.write("Password", "stand-in");
    await page.use("dialog button:enabled", "Sign in", "element.click()");
    await closeDialog();
    await page.shows("No cloud projects yet");
    await page.click("Local");

    await page.click("Open project actions menu for rubber-duck");
    await page.click("Edit project info");
    await page.click("Create cloud app");
    await page.shows("Cloud app created");
    await page.write("Default name", "rubber goose");
    await page.click("Edit icon");
    await chooseImage();
    await page.click("Done");
    // The crop dialog lies on top of the project's own. "Done" must close just the upper one, as
    // the next click needs the lower.
    await page.until(`document.querySelectorAll("dialog").length === 1`);
    await page.click("Save project info");
    await closeDialog();
    // By now the project has another id and another name, and still the focus finds its menu
    // button.
    assert.equal(await readFocus(), "Open project actions menu for rubber goose");
    // The stored icon is 512 wide, although the chosen picture was only 300 by 100.
    await page.until(`document.querySelector("article img")?.naturalWidth === 512`);
    await page.click("Cloud");
    await page.click("Open project actions menu for rubber goose");
    await page.shows("Download to local");
    await page.press("Escape");
  },
);

test("what was made on another computer is there as soon as one looks", inBrowser, async () => {
  // The projects are fetched again on the switch to the cloud, so the page has to be elsewhere
  // first.
  await page.click("Local");
  const login = { email: "ada@harbour.example", password: "stand-in" };
  const { data } = await createApiClient(server.url).loginWithPassword(login);
  // A second client of the same account plays the other computer. The page hears nothing of the
  // new project until it asks.
  const elsewhere = createApiClient(server.url, data!.accessToken);
  await elsewhere.createWorkflowProject({ name: "Boat", projectType: "workflow" });
  await page.click("Cloud");
  await page.shows("Boat");
});

test("a list that could not be loaded is not taken for an empty one", inBrowser, async () => {
  // No test after this one can use the server; the last one gets by with local projects.
  await server.close();
  await page.reload();
  await page.shows("The list could not be loaded");
});

test(
  "at 400 %, the projects are in reach, and the settings fill the window",
  inBrowser,
  async () => {
    await page.evaluate(`location.hash = "#/home"`);
    await page.click("Local");
    // A window of 1440 by 900 at 400 % has a quarter of each side left: 360 by 225.
    await page.resize(360, 225);
    await page.until(`document.querySelector("[aria-label='Open project treasure']")`);
    // A page that is still being laid out doesn't hear the wheel.
    const isInReach = `(({ top, bottom }) => top >= 0 && bottom <= innerHeight)
      ([...document.querySelectorAll("article")].at(-1).getBoundingClientRect())`;
    // Turned over the middle of the width, 500 down at a time, until the last card lies fully
    // inside the window.
    const turn = { type: "mouseWheel", x: 180, y: 100, deltaX: 0, deltaY: 500 };
    while (!(await page.evaluate(isInReach))) {
      await page.window.command("Input.dispatchMouseEvent", turn);
    }

    await page.click("Settings");
    await page.shows("Personal info");
    const hasSidebar = `document.querySelector("aside") !== null`;
    assert.equal(await page.evaluate(hasSidebar), false);
    // With more room it is there again: nobody has hidden it.
    await page.resize(1440, 900);
    await page.until(hasSidebar);
  },
);
