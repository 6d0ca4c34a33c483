/*
 * Drives the input tab in a real page, against a project whose source is written here. Its runs
 * print their input as JSON, so a test can compare what was entered with what arrived. The tests
 * share one page and one folder and build on each other in order: entered values, uploaded files
 * and the marker files of the resolver are left for the next test. The marker files are the means
 * of control: they show that the resolver was asked, hold back its answer, or make it fail.
 */
import assert from "node:assert/strict";
import { existsSync, rmSync, writeFileSync } from "node:fs";
import path from "node:path";
import { after, before, test } from "node:test";
import { setTimeout as pause } from "node:timers/promises";
import { inBrowser } from "@orvanta/testing/browser";
import { controlOf, PageTestHome, type TestPage } from "@orvanta/testing/page";

/** Its runs say what they were given. Its resolver leaves a file behind, and waits for another. */
const JOURNEYS = `
import { existsSync, writeFileSync } from "node:fs";
const teller = workflow.createOutputNode({ name: "says", format: (input) => JSON.stringify(input) });
const travel = workflow.defineWorkflow({
  name: "journey",
  async run(input, context) {
    await workflow.runNode(teller, input, context);
    return { errCode: 0, errMessage: "" };
  },
});
export const executor = workflow.defineExecutor({
  projectType: "workflow",
  defaultEntrypoint: "train",
  entrypoints: [
    workflow.defineEntrypoint({
      id: "train", title: "Take the train", workflow: travel, createInput: ({ paramValues }) => paramValues,
      tools: [{ name: "timetable" }, { name: "tickets", enabled: false }],
      params: [
        { name: "from", flag: "--from", type: "positional", label: "From" },
        { name: "to", flag: "--to", type: "positional", label: "To" },
        { name: "seats", flag: "--seats", label: "Seats", panel: "quick", control: "checkboxes",
          options: [{ value: "window", label: "Window" }, { value: "aisle" }, { value: "quiet", label: "Quiet" }] },
        { name: "fare", flag: "--fare", panel: "quick", defaultValue: "full" },
      ],
    }),
    workflow.defineEntrypoint({
      id: "ferry", title: "Take the ferry", workflow: travel, createInput: ({ paramValues }) => paramValues,
      params: [
        { name: "to", flag: "--to", label: "Harbour", defaultValue: "Kiel", resolveOnInput: true },
        { name: "cabin", flag: "--cabin", label: "Cabin" },
        { name: "ticket", flag: "--ticket", type: "file", label: "Ticket" },
      ],
      resolveParams: async ({ trigger, inputMode, draftText }) => {
        writeFileSync("asked.txt", "");
        if (existsSync("storm.json")) throw new Error("No ferry today.");
        while (!existsSync("answer.txt")) await new Promise((resolve) => setTimeout(resolve, 20));
        if (inputMode === "raw") return { params: { cabin: { value: "c" + draftText.length } } };
        const first = { cabin: { value: "inside" }, to: { value: existsSync("winter.txt") ? "Bergen" : "Oslo" } };
        return { params: trigger.kind === "init" ? first : {} };
      },
    }),
  ],
});`;

/**
 * Stays undefined where the browser tests are skipped, which is why the cleanup asks for it first.
 */
let home: PageTestHome | undefined;
let page: TestPage;
let folder: string;

// This hook is not covered by the skip option of the tests, so it has to check for itself.
before(async () => {
  if (inBrowser.skip) return;
  home = await PageTestHome.create();
  folder = await home.copyExample("tea-timer", { "index.ts": JOURNEYS });
  page = await home.open();
  await page.openProject(folder);
  await page.shows("Take the train");
});

after(() => home?.close());

/**
 * Gives the text of an expression, not an element. It is evaluated in the page, and callers append
 * to it, as in ".click()".
 */
const inEntrypoint = (title: string, selector: string) =>
  `document.querySelector('section[aria-label="${title}"] form ${selector}')`;

/** The project's own code has looked at the form. */
const isResolved = () => page.until(`!${inEntrypoint("Take the ferry", "footer [role=status]")}`);

/**
 * Waits for an enabled button, since a click on a disabled one would be lost without an error.
 */
async function start(title: string): Promise<void> {
  const button = inEntrypoint(title, "footer > button:enabled");
  await page.until(button);
  await page.evaluate(`${button}.click()`);
}

test(
  "quick choices by keyboard, and a run that gets each value in its place",
  inBrowser,
  async () => {
    await page.click("Seats");
    // End and Enter choose "quiet", the last option, then Home and Enter choose "window", the
    // first. The run below gets them in this order, not in that of the options.
    for (const key of ["End", "Enter", "Home", "Enter", "Escape"]) await page.press(key);
    await page.shows("2 selected");
    // Escape has closed the choices, and the focus must be back on their control.
    assert.equal(await page.evaluate("document.activeElement.ariaLabel"), "Seats");
    // The run would take the destination for the fare.
    await page.write("From", "--fare");
    await page.write("To", "Oslo");
    await page.press("Enter");
    await page.shows("--fare is an option of the run and can't be a value here");
    // An empty first positional must still hold its place. Otherwise "Oslo" would move up from
    // "to" to "from".
    await page.write("From", "");
    await page.press("Enter");
    await page.shows(
      JSON.stringify({ from: "", to: "Oslo", seats: ["quiet", "window"], fare: "full" }),
    );
    await page.click("New workflow");
    await page.until(`${controlOf("To")}?.value === "Oslo"`);
  },
);

test("a form stays where a parameter that was filled in is renamed", inBrowser, async () => {
  const source = path.join(folder, "index.ts");
  // With a text as its pattern, replace changes only the first match. So the train's parameter is
  // renamed, and the "to" of the ferry stays.
  writeFileSync(source, JOURNEYS.replace(`label: "To"`, `label: "Goal"`).replace(`"to"`, `"goal"`));
  await page.until(`${controlOf("Goal")}?.value === ""`);
  await page.click("Raw");
  // The pattern covers the whole text, so "Oslo" must have gone with its old parameter and not be
  // left over as a loose argument.
  await page.until(`/^--seats \\S+ --fare full$/.test(document.querySelector("textarea")?.value)`);
  await page.click("Form");
  // Brings the old name back, which the next test expects in the input of its run.
  writeFileSync(source, JOURNEYS);
  await page.until(controlOf("To"));
});

test(
  "arguments that the form has no field for come back as they were typed",
  inBrowser,
  async () => {
    await page.click("Raw");
    // Both positionals are filled, but "--odd" belongs to no parameter, so a form could not give
    // this text back.
    await page.write("Run arguments", "Bonn Oslo --odd");
    await start("Take the train");
    await page.shows('"to":"Oslo"');
    await page.click("New workflow");
    await page.until(`${inEntrypoint("Take the train", "textarea")}?.value === "Bonn Oslo --odd"`);
  },
);

test(
  "a resolver is asked when its entrypoint is opened, and leaves alone what was entered",
  inBrowser,
  async () => {
    const isAsked = () => existsSync(path.join(folder, "asked.txt"));
    // Only the train has been open so far, and the resolver belongs to the ferry.
    assert.equal(isAsked(), false);
    await page.click("Take the ferry");
    const cabin = controlOf("Cabin");
    // With it the text of the form holds the default harbour, too, which nobody has entered.
    await page.write("Cabin", "outside");
    writeFileSync(path.join(folder, "answer.txt"), "");
    // What it has filled in itself, it may change for the next run.
    for (const to of ["Oslo", "Bergen"]) {
      await page.until(`${controlOf("Harbour")}?.value === "${to}"`);
      assert.equal(isAsked(), true);
      await start("Take the ferry");
      await page.shows(JSON.stringify({ to, cabin: "outside", ticket: "" }));
      // Has to be there before the form opens again, because the resolver looks for it when it
      // answers. In the second round it changes nothing.
      writeFileSync(path.join(folder, "winter.txt"), "");
      await page.click("New workflow");
    }
    await page.until(inEntrypoint("Take the ferry", "footer > button:enabled"));
    assert.equal(await page.evaluate(`${cabin}.value`), "outside");
  },
);

test(
  "a form heals when a file of its project was the reason, and keeps what was typed",
  inBrowser,
  async () => {
    const storm = path.join(folder, "storm.json");
    writeFileSync(storm, "");
    await page.write("Cabin", "below");
    await page.shows("No ferry today.");
    // Nothing is typed or clicked after this, so the form has to recover by itself.
    rmSync(storm);
    await page.until(`!document.body.innerText.includes("No ferry today.")`);
    await isResolved();
    assert.equal(await page.evaluate(`${controlOf("Cabin")}.value`), "below");
  },
);

test(
  "a run that is wanted early starts once the project's code has looked at the form, unless that changes",
  inBrowser,
  async () => {
    const answer = path.join(folder, "answer.txt");
    const button = inEntrypoint("Take the ferry", "footer > button");
    await isResolved();
    // Holds back the next answer, so that Enter meets a form that is still being looked at.
    rmSync(answer);
    await page.write("Cabin", "on dec");
    await page.press("Enter");
    await page.until(`${button}.ariaBusy`);
    // One more letter takes back the wish to run, and the button stops being busy. The second
    // Enter asks again, now for "on deck".
    await page.press("k");
    await page.until(`!${button}.ariaBusy`);
    await page.press("Enter");
    writeFileSync(answer, "");
    await page.shows(JSON.stringify({ to: "Bergen", cabin: "on deck", ticket: "" }));
    assert.match(String(await page.evaluate("document.activeElement.innerText")), /^Run record/);
    await page.click("New workflow");
  },
);

test(
  "a file that comes late joins what has been entered since, and an input method keeps its Enter",
  inBrowser,
  async () => {
    // Resolved by hand below, so the file arrives only after the form was left, opened again and
    // typed into.
    const picked = Promise.withResolvers<string[]>();
    page.shell.pickFiles = () => picked.promise;
    await page.click("Upload");
    await page.click("Files");
    await page.click("Run");
    await page.write("Cabin", "by the ");
    picked.resolve([path.join(folder, "package.json")]);
    await page.shows("package.json");
    // The same way out and back, now with the file in place: neither the file nor the text may get
    // lost.
    await page.click("Files");
    await page.click("Run");
    const cabin = controlOf("Cabin");
    await page.until(`${cabin}?.value === "by the "`);
    await page.shows("package.json");

    // Only with an enabled button does the check mean something, since Enter could then start a
    // run.
    const start = inEntrypoint("Take the ferry", "footer > button:enabled");
    await page.until(start);
    // Key code 229 marks a key that an input method is handling. dispatchEvent gives false once a
    // handler has prevented the default, so true means that the form let the key pass.
    const isLeftAlone = await page.evaluate(
      `${cabin}.dispatchEvent(new KeyboardEvent("keydown", { key: "Enter", keyCode: 229, bubbles: true, cancelable: true }))`,
    );
    assert.equal(isLeftAlone, true);
  },
);

test("a run waits for the file that is on its way into its form", inBrowser, async () => {
  const button = inEntrypoint("Take the ferry", "footer > button");
  // The pick settles only after the button is busy, so the run is always wanted before its file is
  // there. An error thrown by the pick rejects the promise, like a picker that fails.
  const startWithFile = async (pick: () => string[]) => {
    const hasStarted = Promise.withResolvers<void>();
    page.shell.pickFiles = () => hasStarted.promise.then(pick);
    await isResolved();
    await page.click("Upload");
    await start("Take the ferry");
    await page.until(`${button}.ariaBusy`);
    hasStarted.resolve();
  };
  await startWithFile(() => {
    throw new Error("The disk is gone.");
  });
  await page.shows("The disk is gone.");
  // The button is still there and no longer busy: the failed file has ended the wait without
  // starting a run.
  await page.until(`${button} && !${button}.ariaBusy`);
  await startWithFile(() => [path.join(folder, "index.ts")]);
  await page.until(`/"ticket":.*index.ts/.test(document.body.innerText)`);
  await page.click("New workflow");
});

test(
  "files that a run has had give way to the next ones, unless one was removed",
  inBrowser,
  async () => {
    const upload = async (...names: string[]) => {
      page.shell.pickFiles = () => Promise.resolve(names.map((name) => path.join(folder, name)));
      await page.click("Upload");
    };
    // Compares names in order. The field holds its files as JSON, and both sides are joined with
    // commas.
    const holds = (...names: string[]) =>
      page.until(
        `JSON.parse(${controlOf("Ticket")}?.value ?? "[]").map(({ name }) => name).join() === "${names}"`,
      );
    // The first file came with the late upload, the second with the last run, which was given
    // both. So the next upload replaces them.
    await holds("package.json", "index.ts");
    await upload("asked.txt", "answer.txt");
    await holds("asked.txt", "answer.txt");
    // No run has had the two new files yet, so this one is added to them.
    await upload("index.ts");
    await holds("asked.txt", "answer.txt", "index.ts");
    await isResolved();
    await start("Take the ferry");
    await page.until(`/"ticket":.*index.ts/.test(document.body.innerText)`);
    await page.click("New workflow");
    // Removing one shows that the others are wanted still. The next upload therefore joins the
    // remaining two.
    await page.click("Remove asked.txt");
    await upload("package.json");
    await holds("answer.txt", "index.ts", "package.json");
    await isResolved();
    await start("Take the ferry");
    await page.until(`/"ticket":.*package.json/.test(document.body.innerText)`);
    // So it is in the next window.
    await page.reload();
    await page.click("New workflow");
    await page.click("Take the ferry");
    await holds("answer.txt", "index.ts", "package.json");
    // The last run has had all three files, and the page must still know that after the reload. So
    // one new file replaces them all.
    await upload("asked.txt");
    await holds("asked.txt");
  },
);

test(
  "typed arguments that the resolver adds to are typed on where they were",
  inBrowser,
  async () => {
    const text = inEntrypoint("Take the ferry", "textarea");
    await isResolved();
    await page.evaluate(`${inEntrypoint("Take the ferry", "[aria-pressed=false]")}.click()`);
    await page.until(text);
    // With everything selected, the first key replaces the whole text.
    await page.evaluate(`(${text}.focus(), ${text}.select())`);
    for (const key of "--to B") await page.press(key);
    await page.until(`${text}.value.startsWith("--to B --cabin")`);
    // The resolver has added "--cabin" behind the caret. The letters must still land after "B" and
    // not at the end of the text.
    for (const key of "onn") await page.press(key);
    assert.match(String(await page.evaluate(`${text}.value`)), /^--to Bonn --cabin/);
  },
);

test("a word that an input method is writing stays whole", inBrowser, async () => {
  const text = inEntrypoint("Take the ferry", "textarea");
  await isResolved();
  await page.evaluate(`(${text}.focus(), ${text}.select())`);
  // An unfinished word of two letters. If the resolver were asked about it now, its answer would
  // change the text under the input method.
  const word = { text: "ni", selectionStart: 2, selectionEnd: 2 };
  await page.window.command("Input.imeSetComposition", word);
  // Longer than the pause after which the resolver is asked, and than its answer takes.
  await pause(1500);
  await page.window.command("Input.insertText", { text: "你" });
  // The resolver answers with "c" and the length of the text. One character gives "c1", while the
  // unfinished "ni" would have given "c2".
  await page.until(`${text}.value === "你 --cabin c1"`);
});

test("each tool is switched by itself", inBrowser, async () => {
  await page.click("Tool permissions");
  await page.click("Enable tickets");
  await page.click("Auto approve tickets");
  await page.click("Enable tickets");
  const counts = `[...document.querySelectorAll('[aria-label="Tool permissions"] [aria-hidden]')].map((stat) => stat.innerText).join("")`;
  // Two tools, one enabled, none approved automatically: tickets was approved and then switched
  // off. Switched on again it gives "221", so its approval was kept meanwhile.
  assert.equal(await page.evaluate(counts), "210");
  await page.click("Enable tickets");
  await page.until(`${counts} === "221"`);
});
