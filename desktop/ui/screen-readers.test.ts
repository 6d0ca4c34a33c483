/*
 * Walks through the page by role and accessible name, as a screen reader would, and checks titles,
 * names and descriptions on the way from the start page to a waiting run and back. The steps build
 * on each other: the later ones need the run that is started in the middle.
 */
import assert from "node:assert/strict";
import { test } from "node:test";
import { inBrowser } from "@orvanta/testing/browser";
import { PageTestHome } from "@orvanta/testing/page";

test("what stands in the page is told to those who can't see it", inBrowser, async (t) => {
  const home = await PageTestHome.create();
  t.after(() => home.close());
  const page = await home.open();
  const describes = async (name: string, description: RegExp) =>
    assert.match((await page.hears("button", name)).description, description);
  // The title follows the view with some delay, so it is waited for. JSON.stringify turns it into
  // a quoted literal for the script.
  const isTitled = (title: string) => page.until(`document.title === ${JSON.stringify(title)}`);

  await isTitled("Local workspaces – Orvanta");
  await page.openProject("treasure");
  await isTitled("treasure – Run – Orvanta");
  await page.hears("main", "");
  await page.use("form button:enabled", "Run", "element.click()");
  await page.shows("Continue run");
  // The run has stopped at a question, and its entry must say so in its name, not by a coloured
  // mark alone.
  assert.match((await page.hears("option", "Run record")).name, / Waiting for input · /);

  await page.click("More actions");
  await page.click("Diagram");
  // Until it is drawn, a step is called by its tooltip, "what-happens - output …".
  const step = await page.hears("button", "what-happens output");
  // The name also has to tell which loop the step belongs to, which a sighted user sees from its
  // place in the diagram.
  assert.match(step.name, /Within Run while: Until the story ends$/);

  // Going home by the address leaves the run waiting, so the recent task can be described as such.
  await page.evaluate(`location.hash = "#/home"`);
  await describes("Open project treasure", /^Edited .+ Workflow .+treasure$/);
  await describes("Open recent task treasure", /^Awaiting user approval · /);
});
