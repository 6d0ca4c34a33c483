/*
 * Drives the real window in a browser against a test server, in one long run whose steps build on
 * each other. It first signs in with a bad address, a wrong password and the right one, then takes
 * the server away and brings it back.
 */
import assert from "node:assert/strict";
import { test } from "node:test";
import { inBrowser } from "@orvanta/testing/browser";
import { PageTestHome } from "@orvanta/testing/page";
import { startServer } from "@orvanta/testing/server";

test("a user signs in from the window, and the server may come and go", inBrowser, async (t) => {
  // Reassigned further down. The clean-up reads the variable only when the test ends, and so
  // closes the server that runs by then.
  let server = await startServer();
  const { url, apiKey } = server;
  const home = await PageTestHome.create();
  t.after(() => Promise.all([home.close(), server.close()]));
  const env = { ORVANTA_DESKTOP_DEFAULT_SERVER_URL: url };
  const page = await home.open({ env });
  await page.shows("Server connected");

  await page.click("Sign in");
  await page.write("Email", "a");
  // Types on from the "a" above, one letter every 100 ms, up to "ada@example". That is no valid
  // address yet, but nobody may be told so while still typing.
  const errorsWhileTyping = await page.evaluate(`(async () => {
    for (const letter of "da@example") {
      document.execCommand("insertText", false, letter);
      await new Promise((resolve) => setTimeout(resolve, 100));
    }
    return document.querySelectorAll("dialog [role=alert]").length;
  })()`);
  assert.equal(errorsWhileTyping, 0);
  await page.shows("Please enter a valid email address.");
  await page.write("Email", "ada@example.com");
  await page.write("Password", "wrong");
  await page.press("Enter");
  await page.shows("Wrong email or password.");
  await page.press("Escape");
  await page.until(`!document.querySelector("dialog")`);
  await page.click("Sign in");
  // Joins the values of both fields with a comma, which shows in one comparison that closing has
  // kept them.
  const remembered = `[...document.querySelectorAll("dialog input")].map(({ value }) => value).join()`;
  assert.equal(await page.evaluate(remembered), "ada@example.com,wrong");
  // The typed text is kept, but the message about the wrong password must be gone.
  assert.equal(await page.evaluate(`document.querySelector("dialog [role=alert]")`), null);
  await page.write("Password", "stand-in");
  await page.press("Enter");
  await page.shows("Ada");

  await server.close();
  await page.reload();
  await page.shows("Server not connected");
  // The same port and key, so that the address and the sign-in that the page holds fit the new
  // server too.
  server = await startServer({ apiKey, port: Number(new URL(url).port) });
  await page.click("Recheck connection");
  await page.shows("Server connected");
  const tooltip = `document.querySelector("[data-slot=desktop-statusbar] [title]").title`;
  await page.until(`${tooltip} === "Ada · ada@example.com · ${url}"`);
});
