/*
 * Tests the built-in projects in a browser, first against a feed whose speed and versions the test
 * controls, then without a feed. The first test is one long story in which each stage relies on
 * what the one before has installed or said.
 */
import assert from "node:assert/strict";
import { test } from "node:test";
import { inBrowser } from "@orvanta/testing/browser";
import { startBuiltinFeed } from "@orvanta/testing/builtin-projects";
import { PageTestHome, type TestPage } from "@orvanta/testing/page";
import { buildTool } from "../../../../scripts/build-tool.ts";

test(
  "a built-in project is installed, talked to, updated without forgetting, and removed",
  inBrowser,
  async (t) => {
    // It would take minutes, so there is time to pause it.
    await using feed = await startBuiltinFeed({ extraBytes: 2_000_000, bytesPerSecond: 10_000 });
    await buildTool();
    const home = await PageTestHome.create();
    t.after(() => home.close());
    // Without the mode that takes projects from their sources.
    const page = await home.open({ env: { ...feed.env, WORKFLOW_LOCAL_SOURCE_MODE: "" } });

    await openSettings(page);
    // The others may be offered before it.
    await page.use("[role=listitem]:first-child button:enabled", "Install", "element.click()");
    await page.click("Pause");
    await page.shows("Download paused at");
    // Lifted before resuming, or the rest would come at 10,000 bytes a second, at which 2,000,000
    // bytes take 200 seconds.
    feed.bytesPerSecond = Infinity;
    await page.click("Resume");
    await page.shows("Installed 1.0.0");

    await say(page, "My cat is called Ada.");
    await page.shows("I will remember it.");

    await feed.publish("conversation");
    await openSettings(page);
    await page.shows("Installed 1.0.0 · update 1.1.0 available");
    await page.click("Update");
    await page.shows("Installed 1.1.0");
    await say(page, "Who is my cat?");
    // The answer quotes a message sent under 1.0.0, which shows that the update to 1.1.0 kept the
    // conversation.
    await page.shows("Before that: My cat is called Ada.");

    await openSettings(page);
    await page.click("Remove");
    await page.shows("Not installed 1.1.0");
    await page.click("Back"); // Not to the conversation, which is gone.
    await page.shows("No local workspaces");
    // The talk with it is still listed, under its name.
    await page.until(
      `document.querySelector("aside li, section li")?.innerText.includes("Conversation")`,
    );
    await page.click("Open recent task");
    await page.shows("“Conversation” is not installed. Install it again in the settings");
    // Compared as a whole and in order: one archive for the installation, then one for the update,
    // and no further entry.
    assert.deepEqual(
      feed.requests.filter((path) => path.endsWith(".tgz")),
      ["/conversation/1.0.0/all-all.tgz", "/conversation/1.1.0/all-all.tgz"],
    );
  },
);

test("a build without a feed says so once, and offers nothing", inBrowser, async (t) => {
  const home = await PageTestHome.create();
  t.after(() => home.close());
  const page = await home.open({ env: { WORKFLOW_LOCAL_SOURCE_MODE: "" } });
  await openSettings(page);
  await page.shows("WORKFLOW_BUILTIN_PROJECTS_URL");
  // The projects come to it one after another.
  await page.until(`document.body.innerText.split("Not installed").length === 5`);
  // Five pieces from the split above mean four rows reading "Not installed". Taken sooner, the
  // text could miss rows that were still to come.
  const text = String(await page.evaluate("document.querySelector('main').innerText"));
  // Two pieces mean that the name occurs once, so the rows don't repeat the message.
  assert.equal(text.split("WORKFLOW_BUILTIN_PROJECTS_URL").length, 2);
  // With the m flag the anchors match at line ends, so a button's label on its own line is caught
  // while the same word within a sentence is not.
  assert.doesNotMatch(text, /^(Install|Retry)$/m);
});

async function openSettings(page: TestPage): Promise<void> {
  await page.click("Settings");
  await page.click("Built-in projects");
}

async function say(page: TestPage, message: string): Promise<void> {
  // Goes home by the address, so it works from the settings, where both callers have just been.
  await page.evaluate(`location.hash = "#/home"`);
  await page.click("Open project Conversation");
  await page.write("Message", message);
  await page.click("Send");
}
