/*
 * Walks through the AI settings in a browser against a test server: signing in, saving a new
 * order, failing to save another, and refreshing once the server is gone. The steps build on each
 * other, so their order matters.
 */
import assert from "node:assert/strict";
import { test } from "node:test";
import { inBrowser } from "@orvanta/testing/browser";
import { PageTestHome, type TestPage } from "@orvanta/testing/page";
import { startServer } from "@orvanta/testing/server";

const readOrder = (page: TestPage) =>
  page.evaluate(
    `[...document.querySelectorAll("[role=listitem] strong")].map((name) => name.innerText).join()`,
  );

test("a user orders the configurations that pay for their runs", inBrowser, async (t) => {
  await using server = await startServer();
  const home = await PageTestHome.create();
  t.after(() => home.close());
  const page = await home.open({ env: { ORVANTA_DESKTOP_DEFAULT_SERVER_URL: server.url } });
  await page.click("Settings");
  await page.click("System AI configuration");
  await page.shows("Sign in to view the system AI configuration");
  await page.click("Sign in");
  await page.write("Email", "ada@example.com");
  await page.write("Password", "stand-in");
  await page.press("Enter");

  await page.shows("$3.40 / $12.00");
  await page.shows("Remaining $0.00"); // More was used than the week allows.
  await page.shows("No usage limit set");
  await page.click("Move down Studio plan");
  await page.click("Save preference");
  await page.shows("Usage preference saved.");
  await page.click("Refresh");
  // A successful load clears the message, so its absence shows that the refreshed catalog has
  // arrived. Read earlier, the order could still be the one the save returned.
  await page.until(`!document.body.innerText.includes("Usage preference saved.")`);
  assert.equal(await readOrder(page), "By use,Studio plan,Resting plan,Confusing");

  // The answer to this order is no catalog.
  for (let place = 3; place > 0; place -= 1) await page.click("Move up Confusing");
  await page.click("Save preference");
  await page.shows("Failed to save AI usage preferences.");
  // A failed save keeps the order as the user arranged it, so it can be tried again.
  assert.equal(await readOrder(page), "Confusing,By use,Studio plan,Resting plan");

  await server.close();
  await page.click("Refresh");
  await page.shows("Failed to load the system AI configuration");
  // The catalog loaded earlier stays on view beneath the error.
  await page.shows("$3.40 / $12.00");
});
