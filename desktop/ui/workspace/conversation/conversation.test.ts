/*
 * Drives the desktop page in a browser with a small conversation project and checks what its user
 * would see. Each test opens a home of its own, copies an example whose index.ts is SOURCE or a
 * variant of it, acts by keys and clicks, and waits for text or focus. Steps within a test build
 * on each other: drafts, queue, mode and focus left by one are the start of the next, so their
 * order matters. Variants are made by replacing exact pieces of SOURCE, and a piece that no longer
 * matches is left as it was without an error.
 */
import assert from "node:assert/strict";
import { writeFile } from "node:fs/promises";
import path from "node:path";
import { test } from "node:test";
import { inBrowser } from "@orvanta/testing/browser";
import { PageTestHome } from "@orvanta/testing/page";

/**
 * Repeats each message; for one that ends in a question mark, it asks something itself. "count" makes it talkative,
 * and "wait" keeps it busy until it is cancelled.
 */
const SOURCE = `
const say = workflow.createOutputNode({ name: "echo" });
const count = workflow.createOutputNode({
  name: "count-to-400",
  async *stream() {
    for (let number = 1; number <= 400; number += 1) {
      yield number + "\\n\\n";
      await new Promise((resolve) => setTimeout(resolve, 4));
    }
  },
  format: ({ text }) => text,
});
const ask = workflow.createUserInputNode({
  name: "counter-question",
  title: "Why do you ask?",
  params: [{ name: "reason", flag: "--reason", required: true }],
});
const repeat = workflow.defineWorkflow({
  name: "repeat",
  async run({ message, mode }, context) {
    if (message === "count") await workflow.runStreamNode(count, {}, context);
    if (message === "wait") await new Promise((resolve) => setTimeout(resolve, 1e9));
    if (message.endsWith("?")) message += (await workflow.runNode(ask, {}, context)).values.reason;
    await workflow.runNode(say, mode + ": " + message, context);
    return { errCode: 0, errMessage: "" };
  },
});
export const executor = workflow.defineExecutor({
  projectType: "conversation",
  conversation: { defaultInput: { enabled: true }, inputQueue: { enabled: true } },
  workflow: repeat,
  params: [
    { name: "message", flag: "--message" },
    { name: "mode", flag: "--mode", panel: "quick", defaultValue: "low", options: [{ value: "low" }, { value: "high" }] },
  ],
  resolveParams: () => new Promise((resolve) => setTimeout(resolve, 500, { params: {} })),
  createInput: ({ paramValues }) => paramValues,
});
`;

/**
 * An expression for the page and not an element. It is looked up anew at each use, so it also
 * finds the box that is built after a visit to the files.
 */
const BOX = `document.querySelector("#conversation-default-message")`;

test(
  "messages are written, wait, go first and are answered, and none of it is lost",
  inBrowser,
  async (t) => {
    const home = await PageTestHome.create();
    t.after(() => home.close());
    const page = await home.open();
    const project = await home.copyExample("rubber-duck", { "index.ts": SOURCE });
    await page.openProject(project);
    await page.until(BOX);
    // Focuses the box first, then presses one key after the other. Spreading a string gives its
    // characters, so text and named keys such as "Backspace" can be mixed.
    const type = async (...keys: string[]) => {
      await page.evaluate(`${BOX}.focus()`);
      for (const key of keys) await page.press(key);
    };
    // The text is written into page code as a JSON string, which keeps a line break intact. While
    // the box is absent, the comparison is just false and the wait goes on.
    const hasWritten = (text: string) => page.until(`${BOX}?.value === ${JSON.stringify(text)}`);
    const hasFocus = () => page.until(`document.activeElement === ${BOX}`);

    // "fix it" loses its last two letters and gains "that", and Shift+Enter adds a line break
    // instead of sending.
    await type(..."fix it", "Backspace", "Backspace", ..."that", "Shift+Enter");
    await hasWritten("fix that\n");
    await page.click("Files");
    // The box has to be gone before going back, or the next check could read the old one and prove
    // nothing about the draft.
    await page.until(`!${BOX}`);
    await page.click("Run");
    await hasWritten("fix that\n");
    await type("Enter");
    await page.shows("low: fix that");

    await page.click("mode");
    await page.click("high");
    // The question stays open on purpose: its run keeps the project busy, so the next three
    // messages have to wait.
    await type(..."eh?", "Enter");
    await page.shows("Why do you ask?");
    // One that is corrected waits anew, and only as it is then.
    for (const text of ["thre", "one", "two"]) await type(...text, "Enter");
    // The first in the queue is "thre". Sent again as "three" it goes to the end, which leaves
    // "one", "two", "three".
    await page.click("Edit queued input");
    await hasWritten("thre");
    await type("End", "e", "Enter");
    // It doesn't take the place of what is being written.
    await type(..."four");
    await page.click("Edit queued input");
    // This gives up the edit and not the run, which is cancelled further down. The box then has to
    // show "four" again.
    await page.click("Cancel");
    await hasWritten("four");
    const waiting = `[...document.querySelectorAll("section[aria-label='Waiting input queue'] li")]`;
    // "three" goes in front of "two" and back, by keys.
    await page.evaluate(`${waiting}[2].querySelector("button").focus()`);
    await page.press("ArrowUp");
    await page.until(`${waiting}[1].innerText.startsWith("three")`);
    await page.press("ArrowDown");
    await page.until(`${waiting}[2].innerText.startsWith("three")`);
    // The second button of "two" puts it first and ends the run that still waits for an answer to
    // "eh?". So the log has "Run cancelled", then "two", and after it "one" and "three" in their
    // old order.
    await page.evaluate(`[...${waiting}[1].querySelectorAll("button")][1].click()`);
    await page.shows("high: three");
    await type("Enter");
    await page.shows("high: four");
    await hasFocus();
    // Read only after the last expected answer has shown, so the comparison below sees the whole
    // order.
    const said = await page.evaluate(`document.querySelector("[role=log]").innerText`);
    // With the g flag, match returns whole matches and not the groups. There is no line for "eh?",
    // since its run ended before it could repeat anything.
    assert.deepEqual(String(said).match(/(low|high): .*|Run cancelled/g), [
      "low: fix that",
      "Run cancelled",
      ...["high: two", "high: one", "high: three", "high: four"],
    ]);
    // The whole text is compared, so any further detail beside the message would fail here.
    const reason = await page.evaluate(
      `document.querySelector("[role=log] [data-tone=danger]").innerText`,
    );
    assert.equal(reason, "Run cancelled");

    // What can be done with an earlier answer shows when the keyboard comes there.
    const footer = `document.querySelector("article footer")`;
    const readOpacity = () => page.evaluate(`getComputedStyle(${footer}).opacity`);
    assert.equal(await readOpacity(), "0");
    await page.evaluate(`${footer}.querySelector("button").focus()`);
    assert.equal(await readOpacity(), "1");

    // The reason is typed but not sent before the look at the files. "why?so" can only come out if
    // the question and its half-given answer are both still there on return.
    await type(..."why?", "Enter");
    await page.write("reason", "so");
    await page.click("Files");
    await page.click("Run");
    await page.click("Continue running");
    await page.shows("high: why?so");

    // By keyboard alone, from the list.
    const chosen = `document.querySelector("[role=listbox] [aria-selected=true]")`;
    await page.evaluate(`${chosen}.focus()`);
    // Opens the menu of the row by keyboard. Enter then takes the entry that has the focus, which
    // has to be the one for renaming.
    await page.press("Shift+F10");
    await page.press("Enter");
    await page.write("Title", "Parrots");
    await page.press("Enter");
    // The focus has to return to the renamed row, so that somebody without a mouse can go on from
    // there.
    await page.until(`document.activeElement === ${chosen} && ${chosen}.innerText === "Parrots"`);

    // Enter counts while the project still prepares the fields. However fast an answer comes, its end stays in sight.
    await page.click("New conversation");
    // The answer is "low" although "high" was chosen before: that choice belongs to the other
    // conversation. Its 400 numbers, with a pause of 4 ms after each, stream for at least 1.6
    // seconds.
    await type(..."count", "Enter");
    await page.shows("low: count");
    const pane = `document.querySelector("[role=log]").parentElement`;
    // Scroll positions may be fractions while heights are rounded, hence the 2 pixels of
    // tolerance.
    const isAtEnd = `${pane}.scrollTop + ${pane}.clientHeight > ${pane}.scrollHeight - 2`;
    await page.until(isAtEnd);
    // At 400 %, too, there is room to read it.
    await page.resize(320, 256);
    await page.until(`${pane}.clientHeight > 100 && ${isAtEnd}`);
    // Only the pane may scroll. An offset forced on the element around it has to come back to 0.
    await page.evaluate(`${pane}.parentElement.scrollTop = 30`);
    await page.until(`${pane}.parentElement.scrollTop === 0`);
    await page.resize(1440, 900);
    // Whoever has gone back comes to the end with their next message.
    await page.evaluate(`(${pane}.scrollTop = 0, new Promise(requestAnimationFrame))`);
    await type(..."end", "Enter");
    await page.shows("low: end");
    // A double click cancels one answer, and not the next one as well.
    for (const text of ["wait", "then"]) await type(...text, "Enter");
    // "then" waits behind "wait" and starts once that is cancelled. Had the second click reached
    // it, its answer would never show.
    await page.doubleClick("Cancel", `document.body.innerText.includes("Run cancelled")`);
    await page.shows("low: then");

    // Choices stay with their conversation, also a new one, and when the window goes at once.
    const pace = `{ name: "pace", flag: "--pace", panel: "quick", options: [{ value: "slow" }, { value: "fast" }] }`;
    // "$&" puts the matched text back before the new parameter. Only the executor's list has a
    // line break right after the bracket, so the question's own params stay untouched.
    await writeFile(path.join(project, "index.ts"), SOURCE.replace("params: [\n", `$&${pace},`));
    await page.click("pace");
    await page.click("fast");
    await page.click("mode");
    await page.click("high");
    // Comes right after the choice, without waiting for the 400 ms after which useRememberedValues
    // would save by its timer.
    await page.reload();
    await page.until(BOX);
    await type(..."on", "Enter");
    await page.shows("high: on");
    await page.until(`document.querySelector("[aria-label^=pace]").innerText === "fast"`);
  },
);

test("a message takes files, no folders, and of copied cells the text", inBrowser, async (t) => {
  const home = await PageTestHome.create();
  t.after(() => home.close());
  const page = await home.open();
  const source = SOURCE.replace("defaultInput: {", "defaultInput: { attachments: { files: true },");
  await page.openProject(await home.copyExample("rubber-duck", { "index.ts": source }));
  await page.until(BOX);

  const files = [path.join(home.folder, "rubber-duck"), path.join(home.folder, "bread.txt")];
  await writeFile(files[1]!, "Rye");
  // A point 9 pixels inside the box, so that the drop lands on it.
  const [x, y] = (await page.evaluate(
    `(({ x, y }) => [x + 9, y + 9])(${BOX}.getBoundingClientRect())`,
  )) as [number, number];
  // The browser gets a whole drag, with the folder and the file in one drop. One is refused by
  // name and the other must still be attached.
  for (const type of ["dragEnter", "dragOver", "drop"]) {
    const data = { items: [], files, dragOperationsMask: 1 };
    await page.window.command("Input.dispatchDragEvent", { type, x, y, data });
  }
  await page.shows("A folder can't be attached: rubber-duck.");
  await page.shows("bread.txt");

  // Cells copied from a table can come as text, HTML and a file at once. dispatchEvent returns
  // false if a handler prevents the default, so true means that the page left the paste to the
  // browser. The event must be cancelable for that to show.
  const isLeftToBrowser = await page.evaluate(`(() => {
    const clipboardData = new DataTransfer();
    clipboardData.setData("text/plain", "Rye\\t2");
    clipboardData.setData("text/html", "<table><tr><td>Rye<td>2</table>");
    clipboardData.items.add(new File(["Rye 2"], "cells.txt", { type: "text/plain" }));
    const paste = new ClipboardEvent("paste", { clipboardData, bubbles: true, cancelable: true });
    return ${BOX}.dispatchEvent(paste);
  })()`);
  assert.equal(isLeftToBrowser, true);

  // Whoever chooses one goes on with what they have written, also after a look elsewhere.
  await page.write("Message", "Ry");
  await page.click("Files");
  await page.until(`!${BOX}`);
  await page.click("Run");
  await page.click("Add attachment");
  await page.click("Upload file");
  // The keys below go wherever the focus is. "Ry" becomes "Rye" only if the caret, too, is at the
  // end of the text.
  await page.until(`document.activeElement === ${BOX}`);
  for (const key of ["e", "Enter"]) await page.press(key);
  await page.shows("low: Rye");
});

test(
  "what a project asks beside the message stays, and a file goes with one alone",
  inBrowser,
  async (t) => {
    const home = await PageTestHome.create();
    t.after(() => home.close());
    const page = await home.open();
    // The message is now called "question", and a required city and an optional file stand beside
    // it. The answer names the city and tells whether a file came along.
    const source = SOURCE.replace(
      `"message", flag: "--message" }`,
      `"question", flag: "--message", type: "positional" },
    { name: "city", flag: "city", type: "positional", required: true }, { name: "plan", flag: "--plan", type: "file" }`,
    )
      .replace("{ message, mode }", "{ question: message, mode, city, plan }")
      .replace(`mode + ": "`, `city + (plan && " by plan") + ": "`);
    const folder = await home.copyExample("rubber-duck", { "index.ts": source });
    await page.openProject(folder);
    await page.until(BOX);
    await page.evaluate(`${BOX}.focus()`);
    for (const key of ["a", "Enter"]) await page.press(key);
    // "a" can't be sent without a city, so Enter leads to the field that is missing.
    await page.until(`document.activeElement.labels?.[0]?.innerText.startsWith("city")`);
    // The pick has to be ready before the click that asks for a file.
    page.shell.picks.push([path.join(folder, "index.ts")]);
    await page.click("Upload");
    await page.shows("index.ts");
    await page.write("city", "Rome");
    await page.press("Enter");
    await page.shows("Rome by plan: a");
    await page.until(`document.activeElement === ${BOX}`);
    for (const key of ["b", "Enter"]) await page.press(key);
    // The city is kept and the file is not. Without one, plan has to be an empty string: undefined
    // would be added to the answer as a word.
    await page.shows("Rome: b");
    // So it does with a waiting message that is edited.
    for (const key of [..."wait", "Enter", "d", "Enter"]) await page.press(key);
    await page.click("Edit queued input");
    await page.until(`${BOX}.value === "d"`);
    await page.press("Enter");
    await page.click("Cancel");
    await page.shows("Rome: d");
  },
);

test("a project hears the message while it is written", inBrowser, async (t) => {
  const home = await PageTestHome.create();
  t.after(() => home.close());
  const page = await home.open();
  // The mode is hidden exactly while the draft reads "hi". Nothing is sent in this test, so the
  // choice can only vanish if the project is asked during typing.
  const source = SOURCE.replace(`flag: "--message"`, `$&, resolveOnInput: true`).replace(
    /resolveParams: .*/,
    `resolveParams: ({ draftText }) => ({ params: { mode: { visible: draftText !== "hi" } } }),`,
  );
  await page.openProject(await home.copyExample("rubber-duck", { "index.ts": source }));
  const choice = `document.querySelector("[aria-label^=mode]")`;
  await page.until(choice);
  await page.evaluate(`${BOX}.focus()`);
  for (const key of "hi") await page.press(key);
  await page.until(`!${choice}`);
});

test(
  "who writes while an answer comes loses nothing, nor the place to a question",
  inBrowser,
  async (t) => {
    const home = await PageTestHome.create();
    t.after(() => home.close());
    const page = await home.open();
    // Without the queue a message can't wait, so what is written during a run has to stay in the
    // box.
    const source = SOURCE.replace(", inputQueue: { enabled: true }", "");
    await page.openProject(await home.copyExample("rubber-duck", { "index.ts": source }));
    await page.until(BOX);
    await page.evaluate(`${BOX}.focus()`);
    const press = async (...keys: string[]) => {
      for (const key of keys) await page.press(key);
    };
    // Waits until no run is shown as running. It doesn't focus the box, so each call also relies
    // on the focus having come back there.
    const say = async (text: string) => {
      await page.until(`!document.querySelector("[role=log]").innerText.includes("Running")`);
      await press(...text, "Enter");
    };
    await say("wait");
    await page.until(`${BOX}.value === ""`);
    // Enter during the run must neither send, clear nor break the line: the "!" that follows has
    // to make "now!".
    await press(..."now", "Enter", "!");
    await page.click("Cancel");
    await page.click("Send");
    await page.shows("low: now!");

    // An empty box lends its focus to the question, and a frame doesn't.
    await say("eh?");
    // ConversationInputTab hands the box to PendingQuestion only if there is no queue.
    await page.until(`document.activeElement.labels?.[0]?.innerText.startsWith("reason")`);
    await press(..."so", "Enter");
    await page.shows("low: eh?so");
    await say("hm?");
    await page.evaluate(
      `(document.body.append(document.createElement("iframe")), document.querySelector("iframe").focus())`,
    );
    await page.shows("Why do you ask?");
    // That something does not happen can't be waited for, so the question gets 200 ms in which it
    // could wrongly take the focus.
    await page.evaluate("new Promise((resolve) => setTimeout(resolve, 200))");
    assert.equal(await page.evaluate("document.activeElement.tagName"), "IFRAME");
  },
);
