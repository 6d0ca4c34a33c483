/*
 * Drives the page in a browser through reloads and closed windows, and checks what is still there
 * afterwards. Each test makes its own home, registers its closing at once, and opens a project
 * copied from an example. The first test swaps in a workflow that waits for files, so that the
 * test itself decides when the run may go on. A closed window is replaced by clicking the tray
 * icon, after which page.window stands for the new one and has to be loaded before it is used.
 */
import assert from "node:assert/strict";
import { writeFile } from "node:fs/promises";
import path from "node:path";
import { test } from "node:test";
import { inBrowser } from "@orvanta/testing/browser";
import { PageTestHome } from "@orvanta/testing/page";

/** Says three words, each when there is a file of its name, and asks before the last. */
const SOURCE = `
const { existsSync } = process.getBuiltinModule("fs");
const words = ["one", "two", "three"].map((name) => workflow.createOutputNode({ name }));
const ask = workflow.createUserInputNode({
  name: "question",
  title: "Go on?",
  params: [{ name: "how", flag: "--how", required: true }],
});
const talk = workflow.defineWorkflow({
  name: "talk",
  async run(message: string, context) {
    for (const [place, file] of ["one", "two", "three"].entries()) {
      while (!existsSync(file)) await new Promise((resolve) => setTimeout(resolve, 10));
      if (place === 2) await workflow.runNode(ask, {}, context);
      await workflow.runNode(words[place], "Word " + (place + 1), context);
    }
    return { errCode: 0, errMessage: "" };
  },
});
export const executor = workflow.defineExecutor({
  projectType: "conversation",
  conversation: { defaultInput: { enabled: true } },
  workflow: talk,
  params: [{ name: "message", flag: "--message", required: true, defaultValue: "" }],
  createInput: ({ paramValues }) => paramValues.message,
});
`;

test(
  "an answer goes on while its page is loaded again and its window is closed",
  inBrowser,
  async (t) => {
    const home = await PageTestHome.create();
    t.after(() => home.close());
    const folder = await home.copyExample("rubber-duck", { "index.ts": SOURCE });
    // The workflow looks for the bare file name every 10 ms, so an empty file in the project's
    // folder is enough to let one more word through.
    const allow = (word: string) => writeFile(path.join(folder, word), "");

    const page = await home.open();
    await page.openProject(folder);
    await page.write("Message", "Hello");
    await page.press("Enter");
    await allow("one");
    await page.shows("Word 1");
    // This is typed while the run still works and is never sent. It has to come back as a draft
    // after the reload, and must not turn up in the log at the end.
    await page.write("Message", "And you?");
    await page.reload();
    await page.shows("Word 1");
    await page.shows("Running");
    await page.until(
      `document.querySelector("#conversation-default-message").value === "And you?"`,
    );
    // Only now may the second word come, so it has to reach a page that was loaded after the run
    // began.
    await allow("two");
    await page.shows("Word 2");

    const { window } = page;
    await window.close();
    // The run goes on with its window closed: the third file lets it reach the question, which it
    // asks before the last word.
    await allow("three");
    page.shell.tray!.onClick();
    // The old window was kept in a variable because page.window now has to be another one.
    assert.notEqual(page.window, window);
    await page.window.loaded;
    // The question's only parameter is required, so it is filled in before the run can continue.
    await page.write("how", "Gladly");
    await page.click("Continue running");
    await page.shows("Word 3");
    // The log is read only when the run has ended, otherwise a late line could be missed.
    await page.until(`!document.body.innerText.includes("Running")`);
    const shown = await page.evaluate(`document.querySelector("[role=log]").innerText`);
    // The pattern picks out every occurrence, so a word that was shown twice, or a run told as
    // interrupted or cancelled, would make the list differ.
    assert.deepEqual(String(shown).match(/Hello|Word \d|interrupted|cancelled/g), [
      "Hello",
      "Word 1",
      "Word 2",
      "Word 3",
    ]);
  },
);

test(
  "the next window shows the conversation that was in front when the last one was closed",
  inBrowser,
  async (t) => {
    const home = await PageTestHome.create();
    t.after(() => home.close());
    const page = await home.open();
    await page.openProject(await home.copyExample("rubber-duck"));
    for (const message of ["Tea", "Milk"]) {
      await page.click("New conversation");
      await page.write("Message", message);
      await page.press("Enter");
      // Waiting for the reply makes sure that the first conversation has been answered before the
      // next one is begun.
      await page.shows("What did you expect");
    }
    await page.click("Back to previous page");
    await page.click("Open recent task Tea");
    // The log has to begin with the message, which tells the two conversations apart, and no
    // dialog may be left open over it.
    const shows = (message: string) =>
      page.until(
        `document.querySelector("[role=log]").innerText.startsWith("${message}") && !document.querySelector("dialog")`,
      );
    await shows("Tea");
    // The window was led to Tea and then moved on to Milk, so the next window must follow the last
    // choice and not the earlier one.
    await page.click("Milk");
    await shows("Milk");
    await page.window.close();
    page.shell.tray!.onClick();
    await page.window.loaded;
    await shows("Milk");
  },
);

test(
  "the next window shows the run that the last one came for, unless the user has left it",
  inBrowser,
  async (t) => {
    const home = await PageTestHome.create();
    t.after(() => home.close());
    const page = await home.open();
    await page.openProject(await home.copyExample("hailstones"));
    await page.use("form button:enabled", "Run", "element.click()");
    await page.shows("Done");
    await page.click("Back to previous page");
    await page.click("Open recent task hailstones");
    await page.shows("Done");
    // The run was opened from the list of recent tasks, and a reload has to bring it back.
    await page.reload();
    await page.shows("Done");
    // Here the user leaves the run for an empty form. After the next reload the form must stand
    // there with its 27, not the finished run.
    await page.click("New workflow");
    await page.write("How high", "27");
    await page.reload();
    // The form may not be drawn yet right after a reload, so the query allows for a missing field
    // and is repeated until it holds.
    await page.until(`document.querySelector("form input")?.value === "27"`);
  },
);
