/*
 * Plays one profile edit through in a browser against a started server: signing in, wrong and
 * right input, a new picture, saving, and a reload. The steps build on each other, as the picture
 * is stored before the form is saved and the reload shows what the server kept.
 */
import assert from "node:assert/strict";
import { test } from "node:test";
import { inBrowser } from "@orvanta/testing/browser";
import { PageTestHome } from "@orvanta/testing/page";
import { startServer } from "@orvanta/testing/server";

/** Chooses a file that holds a drawing, or one that is none. */
const chooseAvatar = (type: string) => `(async () => {
  const content = await new Promise((resolve) => new OffscreenCanvas(4, 4).getContext("2d") &&
    Object.assign(document.createElement("canvas"), { width: 4, height: 4 }).toBlob(resolve));
  const files = new DataTransfer();
  files.items.add(new File([content], "me", { type: "${type}" }));
  const input = document.querySelector("dialog input[type=file]");
  input.files = files.files;
  input.dispatchEvent(new Event("change", { bubbles: true }));
})()`;

test("a user changes what they are called and their picture", inBrowser, async (t) => {
  // The server is disposed of when the test function ends, even by a failure. The page home is
  // closed afterwards, by the hook that runs once the function is done.
  await using server = await startServer();
  const home = await PageTestHome.create();
  t.after(() => home.close());
  const page = await home.open({ env: { ORVANTA_DESKTOP_DEFAULT_SERVER_URL: server.url } });
  await page.click("Settings");
  await page.shows("Sign in to view cloud projects");
  await page.click("Sign in");
  await page.write("Email", "ada@example.com");
  await page.write("Password", "stand-in");
  await page.press("Enter");

  // Both fields are made wrong before either message is awaited. A single space counts as no name
  // at all.
  await page.click("Edit profile");
  await page.write("Email", "ada@example");
  await page.write("Display name", " ");
  await page.shows("Enter a valid email address.");
  await page.write("Email", "ada@example.com");
  await page.shows("Enter a display name.");
  await page.write("Display name", " Ada L. ");

  // The content is the same PNG both times and only the declared type differs, so the refusal
  // rests on that type.
  await page.evaluate(chooseAvatar("text/plain"));
  await page.shows("An avatar must be an image.");
  await page.evaluate(chooseAvatar("image/png"));
  // It counts at once, also outside of the dialog, and leaves alone what was written.
  await page.until(`document.querySelectorAll("img[alt='Ada avatar']").length === 3`);

  // Keeps the body of a PATCH request in the page and hands each call on to the former fetch. It
  // has to be in place before the save, and goes away with the reload.
  await page.evaluate(`((send) => (window.fetch = (url, options) => {
    if (options.method === "PATCH") window.sent = options.body;
    return send(url, options);
  }))(window.fetch)`);
  await page.click("Save changes");
  await page.until(`!document.querySelector("dialog")`);
  // Only what changed is sent, and trimmed: " Ada L. " becomes "Ada L.". The email is back at the
  // address used for signing in, so it is left out.
  assert.equal(await page.evaluate("window.sent"), `{"displayName":"Ada L."}`);
  await page.reload();
  await page.until(`document.querySelectorAll("img[alt='Ada L. avatar']").length > 0`);
});
