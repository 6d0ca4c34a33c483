/*
 * Drives the schedule page of local example projects in a real browser, from creating a schedule
 * to its history and deletion. One page is shared, and the tests depend on their order: the first
 * three follow the schedule "Opening" through its life, and the last two each open another
 * project. Waiting is done by looking for text or for a state of the document.
 */
import assert from "node:assert/strict";
import path from "node:path";
import { after, before, describe, test } from "node:test";
import { inBrowser } from "@orvanta/testing/browser";
import { PageTestHome, type TestPage } from "@orvanta/testing/page";

describe("the schedules of a project", inBrowser, () => {
  let home: PageTestHome;
  let page: TestPage;
  before(async () => {
    home = await PageTestHome.create();
    page = await home.open();
    await page.openProject("turnstile");
    await page.click("Schedules");
  });
  after(() => home.close());

  // Reads the submit button's state inside the page, where the expression is evaluated.
  const cannotSave = () => page.evaluate(`document.querySelector("dialog [type=submit]").disabled`);

  test("one is made by cron, with its next runs in sight, and run at once", async () => {
    await page.click("New schedule");
    await page.write("Schedule name", "Opening");
    await page.write("IANA timezone", "Mars/Olympus");
    await page.shows('Schedule timezone "Mars/Olympus" is invalid.');
    // The message must also be the field's accessible description, not merely stand somewhere on
    // the page.
    assert.match((await page.hears("textbox", "IANA timezone")).description, /is invalid\.$/);
    assert.equal(await cannotSave(), true);
    await page.write("IANA timezone", "Asia/Tokyo");
    await page.click("Cron");
    // Half past seven on the first of January: each next run ends in "-01-01 07:30:00" in the
    // schedule's own zone, so the check holds in whatever year it runs.
    await page.write("Five-field Cron", "30 7 1 1 *");
    await page.shows("-01-01 07:30:00");
    await page.click("Save schedule");
    await page.shows("Cron 30 7 1 1 * · Asia/Tokyo");
    await page.click("Run Opening now");
    await page.shows("Succeeded");
  });

  test("its history leads to each run, as long as that is kept", async () => {
    const openRun = async () => {
      await page.click("View trigger history for Opening");
      await page.use("dialog li button", "", "element.click()");
    };
    // The first visit proves that the entry opens the run. The run is then deleted from its own
    // page, and the same entry must still be there and say that the run is gone.
    await openRun();
    await page.shows("Welcome, visitor 3!");
    await page.click("More actions for");
    await page.use("[role=menuitem]", "Delete", "element.click()");
    await page.use("dialog button", "Delete", "element.click()");
    await page.click("Schedules");
    await openRun();
    await page.shows("This run is no longer kept.");
  });

  test("it is switched off, keeps its history, and goes when the user says so", async () => {
    await page.hears("button", "Disable Opening");
    await page.click("Disable");
    await page.shows("Not scheduled");
    await page.click("View trigger history for Opening");
    // The single run of the first test is still listed, although its run was deleted and the
    // schedule is now off.
    await page.until(`document.querySelectorAll("dialog li").length === 1`);
    await page.press("Escape");
    await page.click("Delete Opening");
    await page.click("Delete schedule");
    await page.shows("No schedules yet");
  });

  test("one whose run waits for an answer leads there, also when others were skipped since", async () => {
    // Goes home first, since projects are opened from there.
    await page.evaluate(`location.hash = "#/home"`);
    await page.openProject("treasure");
    await page.click("Schedules");
    await page.click("New schedule");
    await page.write("Schedule name", "Hunt");
    await page.click("Save schedule");
    await page.click("Run Hunt now");
    await page.shows("Waiting for input");
    // The first run is still waiting for its answer, so this second one adds a newer entry to the
    // history. "Answer" must nevertheless lead to the question of the first.
    await page.click("Run Hunt now");
    await page.click("View trigger history for Hunt");
    await page.until(`document.querySelectorAll("dialog li").length === 2`);
    await page.press("Escape");
    await page.click("Answer");
    await page.shows("Where do you go?");
  });

  test("one is saved with the file that is on its way, and the next one takes its place", async () => {
    await page.evaluate(`location.hash = "#/home"`);
    await page.openProject("invitation");
    await page.click("Schedules");
    await page.click("New schedule");
    const invitation = path.resolve(import.meta.dirname, "../../../../examples/invitation");
    const saveWithFile = async (pick: () => string[]) => {
      // Holds the picked file back until the save has begun. Without this the upload could be over
      // before the save is clicked, and the case would not be tested.
      const isWanted = Promise.withResolvers<void>();
      page.shell.pickFiles = () => isWanted.promise.then(pick);
      await page.click("Upload");
      await page.click("Save schedule");
      // The busy submit button proves that the save is waiting for the file, and only then is the
      // file let through.
      await page.until(`document.querySelector("dialog [type=submit]").ariaBusy`);
      isWanted.resolve();
    };
    // A failed pick must end the save with its message and leave the dialog open, because the loop
    // below goes on in that same dialog.
    await saveWithFile(() => {
      throw new Error("The disk is gone.");
    });
    await page.until(
      `document.querySelector("dialog [role=alert]")?.innerText === "The disk is gone."`,
    );
    // The first round creates the schedule with party.ts, and the second saves package.json from
    // the edit dialog that the first round left open.
    for (const name of ["party.ts", "package.json"]) {
      await saveWithFile(() => [path.join(invitation, name)]);
      // Until the list has been read again, it has the schedule as it was.
      await page.until(`!document.querySelector("dialog, [aria-label=Refreshing]")`);
      await page.click("Edit New schedule");
      // Joining all the remove labels makes the check exact: a former file left beside the new one
      // would give a longer text and never match.
      await page.until(
        `[...document.querySelectorAll("dialog [aria-label^=Remove]")].map(({ ariaLabel }) => ariaLabel).join() === "Remove ${name}"`,
      );
    }
  });
});
