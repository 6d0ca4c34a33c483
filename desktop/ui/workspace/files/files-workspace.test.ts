/*
 * Drives the files view in a real browser page, from the tree to the editor and the environment
 * dialog, and compares what the page shows with what is on disk. One page and one copied project
 * serve all tests, which therefore depend on their order: each starts with the files, the open
 * view and the edits that the earlier ones left. The helpers open a file, type and save, and each
 * waits for the page to follow before the test goes on. Writing to the folder directly plays the
 * part of another program.
 */
import assert from "node:assert/strict";
import { mkdir, readFile, writeFile } from "node:fs/promises";
import path from "node:path";
import { after, before, test } from "node:test";
import { setTimeout as pause } from "node:timers/promises";
import { inBrowser } from "@orvanta/testing/browser";
import { PageTestHome, type TestPage } from "@orvanta/testing/page";

const EDITOR = `document.querySelector(".monaco-editor [role=textbox]")`;

let home: PageTestHome | undefined;
let page: TestPage;
let folder: string;

before(async () => {
  // Without a browser the tests are skipped, so nothing is set up and home stays undefined for the
  // closing step.
  if (inBrowser.skip) return;
  home = await PageTestHome.create();
  folder = await home.copyExample("tea-timer", {
    "mixed.txt": "one\r\ntwo\nthree\n",
    "photo.png": Buffer.from([137, 80, 0, 71]),
    "brew.sh": "brew() {\n    echo ready\n}",
  });
  page = await home.open();
  await page.openProject(folder);
  await page.until(`document.querySelector("[role=tabpanel]")`);
});

after(() => home?.close());

/**
 * The slash before the name keeps a file whose name merely ends the same from counting. The
 * comparison is with a URI, so a name with special characters has to be given percent-encoded.
 */
const isOpen = (name: string) =>
  `document.querySelector(".monaco-editor")?.dataset.uri.endsWith(${JSON.stringify(`/${name}`)})`;

async function openFile(name: string): Promise<void> {
  await page.click(name);
  await page.until(isOpen(name));
  // The expression sets the focus and then checks it, so each new evaluation tries again if
  // something took the focus away.
  await page.until(`(${EDITOR}.focus(), document.activeElement === ${EDITOR})`);
}

async function type(text: string): Promise<void> {
  for (const character of text) await page.press(character);
}

const read = (name: string) => readFile(path.join(folder, name), "utf8");
/**
 * Gives the element or null, which is why some checks below compare it with null.
 */
const isUnsaved = `document.querySelector("[aria-label=Unsaved]")`;

async function save(): Promise<void> {
  await page.press("Control+s");
  // Waiting for the mark to go keeps a following read of the file from running ahead of the save.
  await page.until(`!${isUnsaved}`);
}

test("the editor is loaded only when there is a file to show", inBrowser, async () => {
  // The browser keeps a list of the resources it has loaded, so this has to be asked before any
  // test opens the files view.
  const isLoaded = `performance.getEntriesByType("resource").some(({ name }) => /monaco.*js$/.test(name))`;
  assert.equal(await page.evaluate(isLoaded), false);
  await page.click("Files");
  await page.until(isLoaded);
});

test("what is typed is completed, checked, and saved with Ctrl+S", inBrowser, async () => {
  // Capitals must not matter: the file opened next is "index.ts".
  await page.write("Search workspace files", "INDEX");
  await page.shows("1/7");
  await openFile("index.ts");
  await page.press("Control+End");
  await type("workflow.getRuntimeLo");
  // Without a highlighted suggestion, Enter would break the line instead of completing the name to
  // getRuntimeLocale.
  await page.until(`document.querySelector(".suggest-widget.visible .focused")`);
  await page.press("Enter");
  await type("();");
  await page.press("Enter");
  // It comes from another file.
  await type("RECIPES.nothing;");
  await page.until(`document.querySelector(".monaco-editor .squiggly-error")`);
  await page.until(isUnsaved);
  await save();
  assert.match(await read("index.ts"), /^workflow\.getRuntimeLocale\(\);\nRECIPES\.nothing;$/m);
  await page.click("Clear file search");
  // Typing goes to whatever has the focus, so this also checks that clearing the search leaves the
  // focus in its field.
  await type("teas");
  await page.shows("1/7");
  await page.click("Clear file search");
  await page.until(`(${EDITOR}.focus(), document.activeElement === ${EDITOR})`);

  // The cursor still stands behind "RECIPES.nothing;". Home takes it to RECIPES, whose definition
  // F12 has to find in the other file.
  await page.press("Home");
  await page.press("F12");
  await page.until(isOpen("teas.ts"));
  await page.until(`document.querySelector(".active-line-number").innerText === "7"`);
});

test("names of files and in programs may be of any language", inBrowser, async () => {
  await writeFile(path.join(folder, "größe (1).ts"), "export const días = 1;\n");
  const program = `import { días } from "./größe (1).ts";\ndías.nothing;\n`;
  await writeFile(path.join(folder, "main.ts"), program);
  await openFile("main.ts");
  await page.until(`document.querySelector(".monaco-editor .squiggly-error")`);
  // The name has to be a piece of its own in the line, not split at its accented letter.
  await page.until(
    `[...document.querySelectorAll(".view-line span")].some(({ innerText }) => innerText === "días")`,
  );
  // The file ends with a line break, so the cursor lands on an empty line, and one line up is the
  // start of "días.nothing".
  await page.press("Control+End");
  await page.press("ArrowUp");
  await page.press("F12");
  await page.until(isOpen("gr%C3%B6%C3%9Fe%20%281%29.ts"));
});

test("a line is indented as the others are, and ends as it was typed", inBrowser, async () => {
  await openFile("brew.sh");
  await page.press("Control+End");
  await page.press("Enter");
  await page.press("Tab");
  await type("read");
  // A suggestion is highlighted here too, yet Enter has to break the line: what is expected on
  // disk is "read" and a line feed, behind the four blanks that the file itself uses.
  await page.until(`document.querySelector(".suggest-widget.visible .focused")`);
  await page.press("Enter");
  await page.until(isUnsaved);
  await save();
  assert.match(await read("brew.sh"), /}\n {4}read\n/);

  // Now the file is indented with tabs, and the Tab key has to follow the new content although the
  // file stayed open.
  await writeFile(path.join(folder, "brew.sh"), "brew() {\n\techo formatted\n}\n");
  await page.shows("formatted");
  await page.press("Control+End");
  await page.press("Tab");
  await page.until(isUnsaved);
  await save();
  assert.match(await read("brew.sh"), /}\n\t$/);
});

test("Ctrl+A selects the whole file, however late the browser tells of it", inBrowser, async () => {
  await openFile("index.ts");
  await page.press("Control+a");
  // The component takes what comes soon after its own doing for its own, on a busy machine for longer.
  for (let count = 0; count < 10; count++) {
    // For about a second the event comes again and again. If one of them undid the selection,
    // Backspace would leave text behind and the file would not be empty.
    await pause(100);
    await page.evaluate(`void document.dispatchEvent(new Event("selectionchange"))`);
  }
  await page.press("Backspace");
  await page.until(isUnsaved);
  await save();
  assert.equal(await read("index.ts"), "");
  // Brings the text back and saves it, because the next test needs a third line in this file.
  await page.press("Control+z");
  await page.until(isUnsaved);
  await save();
});

test(
  "whoever comes back from another view stands where they left the file",
  inBrowser,
  async () => {
    await openFile("index.ts");
    await page.press("Control+g");
    await type("3");
    await page.press("Enter");
    const isAtLine = `document.querySelector(".active-line-number")?.innerText === "3"`;
    await page.until(isAtLine);
    await page.click("Run");
    // Waits until the old editor is gone, so that the last check can't be met by it before the
    // view has changed.
    await page.until(`!${EDITOR}`);
    await page.click("Files");
    await page.until(isAtLine);
  },
);

test("a screen reader reads the file, and the keyboard leads out of it", inBrowser, async () => {
  await openFile("teas.ts");
  await page.press("Control+Home");
  // Asks the browser for the tree that assistive technology gets, not for the DOM.
  const tree = await page.window.command("Accessibility.getFullAXTree", {});
  const { nodes } = tree as {
    nodes: Record<"name" | "value" | "description", { value: string }>[];
  };
  // Nodes may lack a name, whatever the type above says.
  const box = nodes.find(({ name }) => name?.value === "Editor content")!;
  const text = await read("teas.ts");
  assert.equal(box.value.value.slice(0, 200), text.slice(0, 200));
  assert.equal(box.description.value, "To leave, press Ctrl+M, then Tab.");
  await page.shows(box.description.value);
  await page.press("Control+m");
  await page.press("Shift+Tab");
  await page.until(`document.activeElement.matches("[role=separator]")`);
  // Neither Tab nor the shortcut may have written anything into the file.
  assert.equal(await page.evaluate(`${isUnsaved} === null`), true);
});

test(
  "changes from outside reach the editor and leave the cursor where it was",
  inBrowser,
  async () => {
    await openFile("teas.ts");
    await page.press("Control+Home");
    await page.press("End");
    // The new line begins with blanks.
    await page.press("Enter");
    await page.until(isUnsaved);
    await save();
    const text = await read("teas.ts");
    // One line is added above the cursor and one below, so its blank line moves from the second
    // place to the third.
    await writeFile(
      path.join(folder, "teas.ts"),
      `// outside\n${text.replace("\n  \n", "\n  \n  // below\n")}`,
    );
    await page.shows("outside");
    await type("// two");
    await save();
    // "// two" has to land between the old first line and "// below", behind the two blanks that
    // were there.
    assert.match(await read("teas.ts"), /^\/\/ outside\n.*\n {2}\/\/ two\n {2}\/\/ below\n/);
  },
);

test(
  "whoever takes back all that they have typed stays with another program's text",
  inBrowser,
  async () => {
    await openFile("teas.ts");
    await page.press("Control+End");
    await type(" three");
    await save();
    // One character: several may be taken back in more than one step.
    await type(" ");
    await page.until(isUnsaved);
    const newest = `// newest\n${await read("teas.ts")}`;
    await writeFile(path.join(folder, "teas.ts"), newest);
    // The size is counted in bytes, and once it is shown, the page has noticed the other program's
    // text.
    await page.shows(` ${Buffer.byteLength(newest)} B`);
    // The first Ctrl+Z takes back the blank. The second must not go on to an older text: both
    // times the newest one stays and nothing is unsaved.
    for (let count = 1; count <= 2; count += 1) {
      await page.press("Control+z");
      await page.shows("newest");
      assert.equal(await page.evaluate(`${isUnsaved} === null`), true);
    }
  },
);

test("only what the user changes is unsaved; what can't be shown says why", inBrowser, async () => {
  await openFile("mixed.txt");
  await type("a");
  await page.until(isUnsaved);
  // Taking the letter back makes the file equal to the saved one again, and the mark has to go
  // without a save.
  await page.press("Backspace");
  await page.until(`!${isUnsaved}`);
  await page.click("Run");
  await page.click("Files");
  await page.until(EDITOR);
  // Opening a file with mixed line ends must not count as a change by itself.
  assert.equal(await page.evaluate(`${isUnsaved} === null`), true);
  await page.click("photo.png");
  await page.shows("This is a binary file");
});

test("in Chinese, Ctrl+Z and Ctrl+Backspace take away a word", inBrowser, async () => {
  await openFile("mixed.txt");
  await page.press("Control+End");
  // Each word arrives as from an input method: a letter is being composed, then the word replaces
  // it.
  for (const text of ["今天", "天气", "很好", "吗"]) {
    const letters = { text: "a", selectionStart: 1, selectionEnd: 1 };
    await page.window.command("Input.imeSetComposition", letters);
    await page.window.command("Input.insertText", { text });
  }
  await page.shows("今天天气很好吗");
  // Undo takes away "吗", the last word put in, and Ctrl+Backspace then takes "很好", which leaves
  // "今天天气".
  await page.press("Control+z");
  await page.press("Control+Backspace");
  await save();
  assert.match(await read("mixed.txt"), /^今天天气$/m);
});

test("of much data, a file is read when somebody opens it", inBrowser, async () => {
  await mkdir(path.join(folder, "data"));
  // Eight bytes 125,000 times make a million bytes per file, six million in all.
  for (let file = 0; file < 6; file += 1) {
    await writeFile(path.join(folder, "data", `${file}.txt`), "harbour\n".repeat(125_000));
  }
  await page.click("data");
  await openFile("5.txt");
});

test("the environment is edited as a whole", inBrowser, async () => {
  await writeFile(path.join(folder, ".env"), "OLD=1\n");
  await page.click("Environment");
  await page.until(`document.querySelector("dialog input:enabled")?.value === "OLD"`);
  await page.write("Variable name", "2NEW");
  // Quotes, a line break and a hash sign would each end or garble a plain value in such a file, so
  // they show whether it is quoted and read back correctly.
  await page.write("Variable value", 'a "b"\n#c');
  await page.click("Save environment variables");
  await page.shows('Invalid environment variable name "2NEW".');
  // The refused save left the dialog open with the value in it, so correcting the name is enough.
  await page.write("Variable name", "NEW");
  await page.click("Save environment variables");
  await page.until(`!document.querySelector("dialog[open]")`);
  await page.click("Environment");
  await page.until(`document.querySelector("dialog textarea")`);
  const shown = await page.evaluate(
    `[...document.querySelectorAll("dialog :is(input, textarea)")].map(({ value }) => value)`,
  );
  // OLD is gone because its row was renamed, and the value with a line break comes back whole in a
  // text area.
  assert.deepEqual(shown, ["NEW", 'a "b"\n#c']);
  await page.press("Escape");
});
