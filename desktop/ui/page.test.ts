/*
 * Drives the desktop page through whole user stories: opening an example project, filling its
 * form, running it, and finding the record again after a reload or restart. The tests share one
 * home and one page, which are made before the first test and are left out when the browser tests
 * are skipped. Conditions are sent to the page as source text and waited for, so the tests don't
 * depend on how fast a run is. What was shown is read once the run has settled, and must come back
 * word for word from the record.
 */
import assert from "node:assert/strict";
import { after, before, test } from "node:test";
import { inBrowser } from "@orvanta/testing/browser";
import { PageTestHome, type TestPage } from "@orvanta/testing/page";

/**
 * Stays undefined when the browser tests are skipped, which is why closing it is optional.
 */
let home: PageTestHome | undefined;
/**
 * Shared by the tests in this module. The first one replaces it after its restart, and the later
 * ones go on with the new page.
 */
let page: TestPage;

before(async () => {
  if (inBrowser.skip) return;
  home = await PageTestHome.create();
  page = await home.open();
});

after(() => home?.close());

const OUTPUT = `document.querySelector("[role=log]")?.innerText`;

/** What the run or the conversation has shown. */
const readOutput = async () => String(await page.evaluate(OUTPUT));
/**
 * JSON.stringify turns the text into a quoted literal, so line breaks and quotes in it don't break
 * the expression that the page evaluates.
 */
const showsOutput = (output: string) => page.until(`${OUTPUT} === ${JSON.stringify(output)}`);

/**
 * The overlay has to be gone as well: the view may already be in the document underneath it.
 * OVERLAY is declared further down, which works because it is read when this is called, after the
 * module has loaded.
 */
const isWorkspaceOpen = (view: string) =>
  page.until(`document.querySelector("#workspace-view-${view}") && !${OVERLAY}`);

const OVERLAY = `document.querySelector("[data-slot=project-opening-overlay]")`;

/** The rail has a button of the same name, and so have the runs of the history. */
const startRun = () => page.use("form button:enabled", "Run", "element.click()");

/** Takes one of the examples onto the home page and opens it there. */
async function openProject(folder: string): Promise<void> {
  // An earlier test leaves the page inside its project, so the way to the next one starts from
  // home.
  await page.evaluate(`location.hash = "#/home"`);
  await page.openProject(folder);
  await isWorkspaceOpen("run");
}

/** Waits until the newest project's newest run has ended for the host, too, and the page knows it. */
async function keepsRun(status: string): Promise<void> {
  await page.until(
    `orvantaDesktop.listLocalProjects()
      .then(([{ id }]) => orvantaDesktop.listLocalRunRecords(id))
      .then(([run]) => run?.status === ${JSON.stringify(status)})`,
  );
  await page.until("orvantaDesktop.getDesktopVersion()");
}

test(
  "a user opens a folder, runs its workflow, answers, and finds the run again after a restart",
  inBrowser,
  async () => {
    await openProject("treasure");
    await startRun();
    await page.shows("You wake up on a beach.");
    // Nothing has been chosen yet, so the question must stay and complain. The same button works
    // once "cave" is chosen.
    await page.click("Continue run");
    await page.shows("This field is required");
    await page.click("cave");
    await page.click("Continue run");
    await page.click("open");
    await page.click("Continue run");
    await page.shows("The end.");
    await keepsRun("success");
    // Read after the host has the record as a success, so this is the finished text that the
    // reopened page is compared with.
    const story = await readOutput();
    await page.quit();

    // The same home with a new page: what is shown now can't come from the memory of the old one.
    page = await home!.open();
    await page.click("Run record · Look for the treasure");
    await showsOutput(story);

    await page.click("More actions for Run record");
    await page.click("Delete history");
    await page.click("Delete");
    await page.shows("run records will be saved here");
  },
);

test(
  "the project's own code fills the form; a long run shows its output, also when it is stopped",
  inBrowser,
  async () => {
    await openProject("tea-timer");
    // The form depends on the tea: it starts at 4 with no word of milk, and black tea makes it 6
    // and brings up the milk field.
    await page.until(`document.querySelector("[role=spinbutton]").value === "4"`);
    await page.until(`!document.body.innerText.includes("milk")`);
    await page.choose("Which tea?", "black");
    await page.until(`document.querySelector("[role=spinbutton]").value === "6"`);
    await page.shows("milk");

    await page.click("Raw");
    // Long enough that the run is still going when Cancel is pressed.
    await page.write("Run arguments", "--tea green --seconds 600");
    await startRun();
    await page.shows("green tea at 75 °C ~");
    await page.click("Cancel");
    await page.shows("Run cancelled.");
    // Its process is still ending; then the host's record takes the place of the page's.
    await keepsRun("aborted");
    const shown = await readOutput();
    // How many "~" there are depends on the moment of the cancel, so one or more are accepted, but
    // the cancel message has to come last.
    assert.match(shown, /green tea at 75 °C ~+\s+Run cancelled\.$/);
    await page.reload();
    await page.click("Run record · Make a cup of tea");
    await showsOutput(shown);
  },
);

test("what a run shows is formatted, and can do nothing in the page", inBrowser, async () => {
  await openProject("postcard");
  const friend = [
    "**Ada** <img src=x onerror='document.title = 1'>",
    "[good](https://example.com/?a=1&amp;b=2) [bad](javascript:document.title=2)",
    "![seen](https://example.com/run.png)",
  ];
  await page.write("Who is it for?", friend.join(" "));
  await startRun();
  await page.until(`document.querySelector("[role=log] strong")?.innerText === "Ada"`);
  // An image or script has no href and would add an undefined to this list. One address in the
  // result therefore means one link and neither of the others. The javascript link is missing from
  // it too, and "&amp;" has become "&".
  const elements = await page.evaluate(
    `[...document.querySelectorAll("[role=log] :is(a, img, script)")].map(({ href }) => href)`,
  );
  // The image is asked for when the user wants to see it.
  assert.deepEqual(elements, ["https://example.com/?a=1&b=2"]);
});

test(
  "a conversation answers each message in turn and is still there when the page is loaded again",
  inBrowser,
  async () => {
    await openProject("rubber-duck");
    await page.write("Message", "My loop never ends.");
    await page.click("Send");
    // Sent without waiting for the first reply, so the order checked below shows that the messages
    // are taken in turn.
    await page.write("Message", "It should stop at ten.");
    await page.click("Send");
    await page.shows("Quack. What did you expect to happen?");
    await page.shows("Quack. And what happens instead?");
    await page.until(`!document.body.innerText.includes("Running")`);
    const messages = await readOutput();
    // Message, reply, message, reply. The dot stays within a line, while [^]* may cross line
    // breaks.
    assert.match(messages, /^My loop.*\s+Quack. What[^]*It should.*\s+Quack. And/);
    await page.reload();
    await showsOutput(messages);
    // And it can go on.
    await page.write("Message", "Now I see it.");
  },
);
