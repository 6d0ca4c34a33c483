/*
 * Drives a real page through talks with the developer assistant, and checks what it reaches, where
 * its panel shows and to whom a conversation belongs. One home and one page serve all the tests,
 * which build on each other in order: the link made in the first is still spoken of in the second,
 * and the last finds that same conversation again among the recent tasks. Questions go in through
 * `ask`, which waits for the answer to show up in the panel.
 */
import assert from "node:assert/strict";
import { mkdir, readFile, writeFile } from "node:fs/promises";
import path from "node:path";
import { after, before, describe, test } from "node:test";
import { inBrowser } from "@orvanta/testing/browser";
import { BUILTIN_SOURCES } from "@orvanta/testing/builtin-projects";
import { PageTestHome, type TestPage } from "@orvanta/testing/page";

describe("the developer assistant", inBrowser, () => {
  let home: PageTestHome;
  let page: TestPage;
  before(async () => {
    home = await PageTestHome.create();
    page = await home.open({ env: { WORKFLOW_BUILTIN_PROJECTS_SOURCE_ROOT: BUILTIN_SOURCES } });
  });
  after(() => home.close());

  // Source text and not an element: it is put into expressions that the page evaluates, so each of
  // them looks the panel up anew, even after it was closed and opened.
  const panel = `document.querySelector("#workspace-developer-assistant-panel")`;

  // Looks through the whole panel, where earlier answers still stand, so the awaited text must be
  // one that was not there before. `JSON.stringify` turns it into a literal, which lets answers
  // with quotes such as `"createdConfigurationId"` through.
  async function ask(message: string, answer: string): Promise<void> {
    await page.write("Message", message);
    await page.press("Enter");
    await page.until(`${panel}.innerText.includes(${JSON.stringify(answer)})`);
  }

  test("it changes a board before the user's eyes, and reaches what is linked alone", async () => {
    // This project is opened first so that it is known and can be linked later. That the first
    // answer leaves it out is then due to the missing link.
    await page.openProject(await home.copyExample("workflow-hello"));
    await page.click("Back");
    await page.openProject(await home.copyExample("styled-board"));
    await page.click("Developer assistant: open");
    await page.until(
      `document.activeElement?.matches("#workspace-developer-assistant-panel textarea")`,
    );
    await ask("What can you see?", "styled-board (primary, 0)");
    assert.equal(await page.evaluate(`${panel}.innerText.includes("workflow-hello")`), false);

    await ask('kanban.configuration.create {"name": "Night"}', '"createdConfigurationId"');
    // Only a visible element without children whose whole text is "Night" counts. A message that
    // merely contains the name does not match.
    await page.until(`[...document.querySelectorAll("[role=tabpanel] *")].some((element) =>
    element.childElementCount === 0 && element.checkVisibility() && element.textContent === "Night")`);

    // With the tool switched off, the request that worked a moment ago must be turned down.
    await page.click("Tool permissions");
    await page.use("input, [role=switch]", "Enable Board configurations", "element.click()");
    await page.press("Escape");
    await ask('kanban.configuration.create {"name": "Day"}', "Here I have no configurations");

    await page.click("Info:");
    await page.click("Manage links");
    await page.click("workflow-hello");
    await page.click("Save");
    // The question waits until the dialog is gone, and with it the link is saved.
    await page.until(`!document.querySelector("dialog[open]")`);
    await ask("What can you see now?", "workflow-hello (linked, 1)");
  });

  test("what is said about a project stays in sight when that gets another id", async () => {
    const file = path.join(home.folder, "styled-board", "package.json");
    const id = "3f1c2f0e-6a54-4d0b-9f53-0c8f3f6b7d21";
    // `id` comes last, so it replaces the one in the file while all other fields stay.
    await writeFile(file, JSON.stringify({ ...JSON.parse(await readFile(file, "utf8")), id }));
    await page.until(`location.hash.includes("${id}")`);
    // The answer from the test before must still be there. If the panel were gone, `String` would
    // make "undefined" of it, and the match would fail with that text.
    assert.match(
      String(await page.evaluate(`${panel}?.innerText`)),
      /workflow-hello \(linked, 1\)/,
    );
  });

  test("at 400 %, its buttons are in reach", async () => {
    // A window 1280 pixels wide has 1280 / 4 = 320 CSS pixels left at 400 %.
    await page.resize(320, 640);
    await page.until(`[...${panel}.querySelectorAll("button")].every((button) =>
      button.getBoundingClientRect().right <= innerWidth)`);
    // The tests after this one use the same page and need its usual width.
    await page.resize(1440, 900);
  });

  test("Ctrl+F searches the open file, but beside the assistant's words those", async () => {
    await page.click("Files");
    await page.click("package.json");
    await page.until(`document.querySelector(".monaco-editor")`);
    // The same keys are pressed twice and only the focus differs: in the message box it has to
    // stay within the panel, from the file tree it has to end in the editor's find widget.
    await page.use("textarea", "Message", "element.focus()");
    await page.press("Control+f");
    assert.equal(await page.evaluate(`${panel}.contains(document.activeElement)`), true);
    await page.use("[role=treeitem]", "package.json", "element.focus()");
    await page.press("Control+f");
    await page.until(`document.activeElement.closest(".find-widget.visible")`);
  });

  test("each project and folder has conversations of its own with it", async () => {
    const notes = path.join(home.folder, "notes");
    await mkdir(notes);
    await writeFile(path.join(notes, "plan.md"), "");
    await page.click("Back");
    // The answer to the folder chooser has to be waiting before the click that asks for it.
    page.shell.picks.push([notes]);
    await page.click("Open folder");
    await page.click("Open folder notes");
    await page.shows("plan.md");
    // The panel was open beside the project, but that does not carry over to the folder.
    assert.equal(await page.evaluate(panel), null);
    await page.click("Developer assistant: open");
    await page.shows("What would you like to do with Developer assistant?");
    await ask("And here?", "notes (primary, 0)");
    await ask('kanban.configuration.create {"name": "Night"}', "Here I have no configurations");

    // The run is the assistant's, and stands for what it worked on.
    await page.click("Back");
    await page.shows("Assistant · notes");
    await page.click("Open recent task What can you see now?");
    await page.until(`${panel}?.innerText.includes("workflow-hello (linked, 1)")`);
    assert.match(String(await page.evaluate("location.hash")), /^#\/workspace\/local\//);
    await page.click("Developer assistant: hide");
    // Hiding the panel removes the focused element, so the focus has to go to the button in the
    // activity bar instead of getting lost.
    await page.until(
      `!${panel} && document.activeElement?.id === "workspace-activity-developer-assistant"`,
    );
  });
});
