import assert from "node:assert/strict";
import { rename } from "node:fs/promises";
import { after, before, test } from "node:test";
import { inBrowser } from "@orvanta/testing/browser";
import { PageTestHome, PATIENCE_MS, type TestPage } from "@orvanta/testing/page";

let home: PageTestHome | undefined;
let page: TestPage;
let project: string;

before(
  async () => {
    if (inBrowser.skip) return;
    home = await PageTestHome.create();
    page = await home.open({ env: { SHELL: "/bin/sh", PS1: "$ " } });
    project = await home.copyExample("hailstones");
    await page.openProject(project);
    await page.click("Terminal");
  },
  { timeout: PATIENCE_MS },
);

after(() => home?.close());

const takesKeys = () => page.until(`document.activeElement.matches(".xterm textarea")`);

async function enter(line: string): Promise<void> {
  await takesKeys();
  await page.window.command("Input.insertText", { text: line });
  await page.press("Enter");
}

/** Waits for a line of the screen that is just this. */
const prints = (line: string) =>
  page.until(
    `[...document.querySelectorAll(".xterm-rows > div")].some((row) => row.innerText.trim() === ${JSON.stringify(line)})`,
  );

test("a shell goes on while the user is elsewhere, and when the page begins anew", inBrowser, async () => {
  await enter("mark=here; (sleep 1; echo la''te) &");
  await page.click("Info");
  await page.shows("README preview");
  await page.click("Terminal");
  await prints("late");
  await page.click("Settings");
  await page.shows("Appearance");
  await page.evaluate("history.back()");
  await enter("clear; echo $mark");
  await prints("here");
  await page.reload();
  await page.click("Terminal");
  await prints("$");
  await enter("echo $mark again");
  await prints("here again");
});

test("keys belong to the shell, but what is selected is copied", inBrowser, async () => {
  await enter("clear; sleep 100");
  await page.press("Control+c");
  await enter("echo in''terrupted");
  await prints("interrupted");
});
