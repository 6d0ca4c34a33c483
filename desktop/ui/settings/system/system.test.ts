/*
 * Plays the system settings through in a browser, with a scripted facility standing where the
 * updater would be. The test thereby decides when a check is answered, how far a download has come
 * and how an installation fails. The steps of the first test depend on their order: notes seen
 * once, another channel, a download, a refused switch and a failed installation. The second test
 * only turns on the start with the system.
 */
import assert from "node:assert/strict";
import { test } from "node:test";
import { inBrowser } from "@orvanta/testing/browser";
import { PageTestHome } from "@orvanta/testing/page";
import { ScriptedUpdateFacility } from "../../../host/updates/scripted-facility.testing.ts";

test("a user sees what is new, and follows another channel", inBrowser, async (t) => {
  const home = await PageTestHome.create();
  t.after(() => home.close());
  const facility = new ScriptedUpdateFacility();
  const page = await home.open({
    updates: {
      isPackaged: true,
      platform: "win32",
      feedHost: "feed.example",
      releaseNotes: { en: `## Added\n\nBoards of **your own**${"\n\nMore".repeat(50)}` },
      // The page gets the very object the test holds, so the answers, progress and failure given
      // below reach it.
      createFacility: () => facility,
      // Requests for notes fail, which leaves the notes given here and those in a facility answer
      // as the only ones.
      send: () => Promise.reject(new Error("No notes.")),
    },
  });
  await page.shows("Boards of your own");
  // Registered before the reload, so it runs in the new document ahead of the page's own scripts.
  // On each animation frame it records whether a dialog lacked its text or still showed raw
  // asterisks. While there is no dialog, the fallback text counts as complete.
  await page.window.command("Page.addScriptToEvaluateOnNewDocument", {
    source: `(function look() {
      const notes = document.querySelector("dialog");
      const text = notes?.textContent ?? "Boards of your own";
      window.hasShownLess ||= !text.includes("Boards of your own") || text.includes("**");
      requestAnimationFrame(look);
    })()`,
  });
  await page.reload();
  await page.shows("Boards of your own");
  assert.equal(await page.evaluate("hasShownLess"), false, "they come together with their text");
  // Notes that are longer than the window are read to their end without a pointer.
  await page.press("Shift+Tab");
  await page.press("End");
  await page.until(`document.querySelector("dialog [data-scroller]").scrollTop > 0`);
  await page.click("Got it");
  // This answer carries no notes and requesting them fails, so the panel has to say that the feed
  // provided none.
  facility.answer({ version: "9.0.0" });
  await page.reload();
  await page.click("Desktop v");
  await page.shows("Update feed did not provide release notes");
  // The page was reloaded after "Got it", so the absent dialog shows that the seen version
  // outlived the document.
  assert.equal(await page.evaluate(`document.querySelector("dialog")`), null, "told only once");
  await page.click("View release notes");
  await page.shows("Full release notes for the installed version.");
  await page.click("Close");

  await page.click("Alpha");
  await page.shows("Alpha updates and Server");
  // On a busy machine it is the start's own look that comes first.
  await page.until(`document.body.innerText.match(/checking the alpha channel/i)`);
  facility.answer({ version: "9.1.0-alpha.1", notes: "Faster" });
  await page.click("Download update");
  // At 1024 bytes to the KB, 1536 and 3072 become 1.5 KB and 3.0 KB, and 49.5 percent is rounded
  // to 50.
  facility.progress({ percent: 49.5, transferred: 1536, total: 3072, bytesPerSecond: 1 });
  await page.shows("1.5 KB / 3.0 KB");
  await page.shows("Downloading 50%");
  facility.answer();
  await page.shows("Downloaded, waiting to install");
  // The control can be used again after the download, but the waiting update still counts as
  // active and the switch is refused.
  await page.click("Stable");
  await page.shows("Cannot switch the Desktop release channel while an update is active");
  // The selector keeps to the button in the panel, as the dialog it opens has one with the same
  // words.
  await page.use("section button", "Restart and install", "element.click()");
  await page.shows("Current version 0.1.4 -> 9.1.0-alpha.1");
  await page.click("Restart and install");
  // The page is expected to show a message of its own for this failure, not the error's text.
  facility.fail(new Error("The signature is wrong."));
  await page.shows("The system rejected the update signature.");
});

test("a user lets the application start with the system", inBrowser, async (t) => {
  const home = await PageTestHome.create();
  t.after(() => home.close());
  // Opened without update options, so the update section explains that updates need a packaged
  // application.
  const page = await home.open();
  await page.click("Desktop v");
  await page.click("Start Orvanta in the background after sign-in");
  await page.shows("Background startup is enabled");
  await page.shows("Automatic updates are enabled only in packaged");
});
