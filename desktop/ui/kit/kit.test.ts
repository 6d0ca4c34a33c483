/*
 * Drives the kit's page in a browser with the pointer, the keys and source text that runs inside
 * the page. One page is opened before the tests and shared by them, so whatever a test leaves open
 * or moved is there for the next; some reload it for that reason. Conditions travel as strings:
 * `until` waits for one to hold, while `evaluate` reads it once. Where there is no browser, the
 * same options that skip the tests keep the page from being opened.
 */
import assert from "node:assert/strict";
import { once } from "node:events";
import { createServer } from "node:http";
import type { AddressInfo } from "node:net";
import { after, before, test } from "node:test";
import { inBrowser } from "@orvanta/testing/browser";
import { openKitPage, type KitPage } from "@orvanta/testing/kit";
import type { TestPage } from "@orvanta/testing/page";

let kit: KitPage | undefined;
let page: TestPage;

before(async () => {
  // The hook has to ask for itself: the options that skip a test are given to the tests, not to
  // it.
  if (inBrowser.skip) return;
  kit = await openKitPage();
  page = kit.page;
  await page.shows("Kit");
});

// Where the tests were skipped, or the page failed to open, there is nothing to dispose of.
after(() => kit?.[Symbol.asyncDispose]());

async function reload(): Promise<void> {
  await page.reload();
  await page.shows("Kit");
}

/**
 * Source text for the page, not a value of this process. The doubled backslash leaves "\n" for the
 * page to read, and the first line alone is the name, whatever else the element says.
 */
const focused = `document.activeElement.innerText?.trim().split("\\n")[0]`;
const focusIsOn = (name: string) => page.until(`${focused} === ${JSON.stringify(name)}`);

test(
  "keys go to the topmost overlay alone, and the focus back to where it was",
  inBrowser,
  async () => {
    // The last step expects the focus back on this button, so it has it before the dialog opens.
    await page.evaluate(`[...document.querySelectorAll("button")]
    .find((button) => button.innerText === "Open dialog").focus()`);
    await page.click("Open dialog");
    await page.until(`document.activeElement.labels?.[0]?.innerText === "Name"`);
    // The list of a select is the browser's own.
    const select = `document.querySelector("dialog select")`;
    await page.evaluate(`${select}.focus()`);
    await page.press(" ");
    await page.until(`${select}.matches(":open")`);
    // The open list keeps this Escape for itself. Had the dialog heard it too, there would be no
    // popover button in it to click next.
    await page.press("Escape");
    assert.equal(await page.evaluate(`${select}.matches(":open")`), false);

    await page.click("Open popover");
    await focusIsOn("Open menu");
    await page.click("Open menu");
    // The first item can't be chosen.
    await focusIsOn("Careful");
    // The order counts, as each key starts from where the last one led. "Careful" is the first
    // item that can be chosen and "Bold" the last, so ArrowUp from place 0 goes round to the end,
    // and ArrowDown comes back.
    for (const [key, item] of [
      ["ArrowUp", "Bold"],
      ["ArrowDown", "Careful"],
      ["End", "Bold"],
      ["Home", "Careful"],
    ] as const) {
      await page.press(key);
      assert.equal(await page.evaluate(focused), item, key);
    }
    // Three overlays are open by now, and this closes the menu alone: its button in the popover
    // has the focus again.
    await page.press("Escape");
    await focusIsOn("Open menu");
    // Tab out of a popover closes it and goes on from the button that opened it, wherever the
    // popover is drawn.
    await page.press("Tab");
    await page.press("Tab");
    await focusIsOn("Cancel"); // What follows the popover's button, not the popover.
    assert.equal(await page.evaluate(`document.querySelectorAll(":popover-open").length`), 0);

    await page.click("Open popover");
    await focusIsOn("Open menu");
    await page.press("Escape");
    await focusIsOn("Open popover");
    await page.drag("main > header"); // Beside the dialog.
    await focusIsOn("Open dialog");
  },
);

test("Tab goes round a dialog that is too long for the window, in sight", inBrowser, async () => {
  await page.resize(900, 300);
  await page.click("Open dialog");
  // Asks what is drawn at the middle of the focused element. Outside the window that is null,
  // which no element contains, so the answer is false there as well as under something that covers
  // it.
  const isInSight = `(({ x, y, width, height }) =>
    document.activeElement.contains(document.elementFromPoint(x + width / 2, y + height / 2))
  )(document.activeElement.getBoundingClientRect())`;
  // Four steps back and then four on end at the field where they began, so the round is walked in
  // both directions.
  for (const keys of ["Shift+Tab", "Shift+Tab", "Shift+Tab", "Shift+Tab"]) await page.press(keys);
  await focusIsOn("Open popover");
  for (const keys of ["Tab", "Tab", "Tab", "Tab"]) {
    await page.press(keys);
    assert.equal(await page.evaluate(isInSight), true, String(await page.evaluate(focused)));
  }
  await page.until(`document.activeElement.labels?.[0]?.innerText === "Name"`);
  await page.press("Escape");
  // Later tests count on this size: the point 720, 450, where the wheel is turned, is the middle
  // of the window.
  await page.resize(1440, 900);
});

test(
  "a dialog that works closes neither at Escape nor at a press beside it",
  inBrowser,
  async () => {
    await page.click("Open dialog");
    await page.click("Save");
    await page.until(`document.querySelector("dialog[open][aria-busy]")`);
    await page.press("Escape");
    // One Escape would prove too little: a browser may close a dialog at the second in a row, even
    // if the page has prevented the first.
    await page.press("Escape");
    await page.drag("main > header");
    assert.equal(await page.evaluate(`document.querySelectorAll("dialog[open]").length`), 1);
    // The dialog is still at work and can't be closed, so the page starts anew for the next test.
    await reload();
  },
);

test("a double click belongs to what its first half has hit", inBrowser, async () => {
  const isOn = `document.querySelector("[aria-label='Auto approve']").ariaChecked === "true"`;
  const wasOn = await page.evaluate(isOn);
  // The condition is what the first half must have changed before the second comes. A switch takes
  // both halves, so it is turned over and back, and ends as it was.
  await page.doubleClick("Auto approve", `${isOn} !== ${wasOn}`);
  assert.equal(await page.evaluate(isOn), wasOn);
  // What the same button says by then may be something else that it does.
  await page.doubleClick("Pressed 0", `document.body.innerText.includes("Pressed 1")`);
  // Had the second half counted for the changed button, this would be 2.
  await page.shows("Pressed 1");
  // The dialog doesn't reach as far down: its second half is a press beside it.
  await page.evaluate(`[...document.querySelectorAll("button")]
    .find(({ innerText }) => innerText === "Open dialog").scrollIntoView({ block: "end" })`);
  await page.doubleClick("Open dialog", `document.querySelector("dialog[open]")`);
  // There is a Cancel to click only if the dialog is still open, so this also proves that the
  // second half hasn't closed it.
  await page.click("Cancel");
});

test(
  "questions are asked one after another; those left open are answered with no",
  inBrowser,
  async () => {
    // `void` keeps the page from handing back the array; the answers are gathered in
    // `window.answers` as they come. The second question alone has null for its cancel label, and
    // so no such button.
    await page.evaluate(`void (window.answers = [],
    ["First?", "Second?", "Third?", "Fourth?"].map((title, place) =>
      requestDesktopConfirm({ title, cancelLabel: place === 1 ? null : undefined })
        .then((answer) => answers.push([title, answer]))))`);
    await page.shows("First?");
    await page.doubleClick("Confirm", `document.body.innerText.includes("Second?")`);
    // The second half of the double click came when "Second?" was shown already. A dialog without
    // Cancel is still that question, so the click has answered the first alone.
    assert.equal(
      await page.evaluate(`document.querySelector("dialog").innerText.includes("Cancel")`),
      false,
    );
    // Escape means no even where there is no button to say it.
    await page.press("Escape");
    await page.shows("Third?");
    // Answers the question that is shown and the one that still waits, both with no. From then on
    // a new question gets its no without anybody being asked, as the last assertion shows.
    await page.evaluate("closePage()");
    await page.until("answers.length === 4");
    assert.deepEqual(await page.evaluate("answers"), [
      ["First?", true],
      ["Second?", false],
      ["Third?", false],
      ["Fourth?", false],
    ]);
    assert.equal(await page.evaluate(`requestDesktopConfirm({ title: "Nobody?" })`), false);
    await reload();
  },
);

test(
  "panels follow the pointer and the keys, and hide when they are let go far inside",
  inBrowser,
  async () => {
    const files = `[aria-label="Resize File list width"]`;
    const logs = `[aria-label="Resize Run logs width"]`;
    const width = (handle: string) =>
      page.evaluate(`document.querySelector(${JSON.stringify(handle)})?.ariaValueNow`);
    // Places are counted from where the press began, not from the one before: 240 and 30 make 270,
    // not 280.
    await page.drag(files, [10, 0], [30, 0]);
    assert.equal(await width(files), "270");
    // This panel grows to the left: 50 that way make 350 of 300.
    await page.drag(logs, [-50, 0]);
    assert.equal(await width(logs), "350");
    // The minimum is 180.
    await page.drag(files, [-122, 0]);
    // 270 less 122 is 148, too narrow to be kept but not far enough inside to hide the panel, so
    // it stops at its minimum.
    assert.equal(await width(files), "180");

    await page.evaluate(`document.querySelector(${JSON.stringify(logs)}).focus()`);
    // Each row starts from the width that the row before has left: 350 and 40 make 390, less 16 is
    // 374. End and Home go to the widest and the narrowest.
    for (const [key, expected] of [
      ["Shift+ArrowLeft", "390"],
      ["ArrowRight", "374"],
      ["End", "600"],
      ["Home", "260"],
    ] as const) {
      await page.press(key);
      assert.equal(await width(logs), expected, key);
    }

    // However many moves come in a frame, the page is laid out once.
    await page.evaluate(`addEventListener("pointermove", ({ isTrusted, pointerId, clientX }) => {
      for (let x = 1; isTrusted && x <= 20; x += 1) {
        dispatchEvent(new PointerEvent("pointermove", { pointerId, clientX: clientX - x }));
      }
    })`);
    await page.evaluate("void (widthReports.length = 0)");
    await page.drag(logs, [-10, 0]);
    // The made-up moves reach up to 20 pixels further left than the real one, yet the width is 260
    // and 10: the place of the release is what counts.
    assert.equal(await width(logs), "270");
    assert.ok(Number(await page.evaluate("widthReports.length")) <= 2, "a frame, and the release");
    await reload();

    // The panel comes back 240 wide below, and 240 less 93 is 147: one less than the 148 at which
    // it stayed above.
    await page.drag(files, [-93, 0]);
    assert.equal(await width(files), undefined);
    await page.click("Show File list");
    assert.equal(await width(files), "240");
  },
);

test(
  "a pane stays at its end until the user scrolls up, and again when they are back",
  inBrowser,
  async () => {
    const pane = `document.querySelector("[data-slot=rwi-auto-follow-scroll]")`;
    const distance = `(${pane}.scrollHeight - ${pane}.clientHeight - ${pane}.scrollTop)`;
    // The first callback runs before its frame is laid out and drawn, the second after that, when
    // the pane has had its chance to follow.
    const nextFrames = () =>
      page.evaluate(
        `new Promise((done) => requestAnimationFrame(() => requestAnimationFrame(done)))`,
      );
    // Adds a line after each scroll, because a pane that has stopped following shows it only when
    // something new comes. A negative number scrolls down, and the browser stops it at the end.
    const scrollUp = async (pixels: number) => {
      await page.evaluate(`void (${pane}.scrollTop -= ${pixels})`);
      await nextFrames();
      await page.click("Add a line");
      await nextFrames();
    };

    await page.until(`${distance} < 1`);
    await scrollUp(2);
    assert.equal(await page.evaluate(`${distance} < 1`), true, "still at the end");
    // Two pixels off still count as the end, three don't. The new line then adds its own height to
    // the distance.
    await scrollUp(3);
    assert.equal(await page.evaluate(`${distance} > 3`), true, "the user reads what stands above");
    await scrollUp(-1000);
    assert.equal(await page.evaluate(`${distance} < 1`), true, "back at the end");
    await page.evaluate(`((lines) => {
      lines[0].style.display = "none";
      lines.at(-1).style.paddingBottom = "80px";
    })([...${pane}.querySelectorAll("p")])`);
    await nextFrames();
    await nextFrames();
    assert.equal(await page.evaluate(`${distance} < 1`), true, "what stands above has shrunk");
    // Under a resting pointer, the browser looks for what is there between two changes.
    await page.evaluate(`(async (line) => {
      line.remove();
      await undefined;
      document.elementFromPoint(0, 0);
      ${pane}.append(line);
    })(${pane}.lastElementChild)`);
    // Asking for the element at a point forces a layout while the line is gone, and the browser
    // pulls the scroll position up to the shorter end. Taken for the user's own scrolling, that
    // would leave the pane a line short once it is back.
    await nextFrames();
    assert.equal(await page.evaluate(`${distance} < 1`), true, "something has gone");
  },
);

test("a title bar moves the window, and leaves its buttons their clicks", inBrowser, async () => {
  const button = "#in-titlebar";
  // One pixel is within what a click may tremble: the button is pressed and the window stays.
  await page.drag(button, [1, 0]);
  await page.shows("Pressed 1");
  assert.deepEqual(await page.evaluate("moves"), []);
  // The first pixel is held back, not lost: the first move is [2, 1] from the press, the next the
  // difference from there to [5, 1], which is [3, 0]. No click follows, or the plain press below
  // would make it 3.
  await page.drag(button, [1, 0], [2, 1], [5, 1]);
  await page.drag(button);
  await page.shows("Pressed 2");
  assert.deepEqual(await page.evaluate("moves"), [
    [2, 1],
    [3, 0],
  ]);
});

const text = `document.querySelector("#text")`;
const setText = (markdown: string) => page.evaluate(`setText(${JSON.stringify(markdown)})`);

test(
  "an image of a server loads after a click, and stays while its text grows",
  inBrowser,
  async () => {
    const image = "![Road](https://pictures.example/road.png)";
    await setText(`${image} [![Sign](https://pictures.example/sign.png)](https://example.com)`);
    // The text before has as many buttons.
    await page.until(`${text}.innerText.includes("Sign")`);
    // One button for each image that waits, the one inside a link included.
    assert.equal(await page.evaluate(`${text}.querySelectorAll("button").length`), 2);
    assert.equal(await page.evaluate(`${text}.querySelector("img")`), null);
    await page.click("Load Road");
    await page.until(`${text}.querySelector("img")?.src === "https://pictures.example/road.png"`);
    // The text is a new one, with the same address in two places. Both show their picture without
    // another click.
    await setText(`${image}\n\n${image}\n\nAnd on.`);
    await page.until(`${text}.querySelectorAll("img").length === 2`);
  },
);

test("what a model has written is a text, whatever it looks like", inBrowser, async () => {
  const tags = `<img src=x onerror="window.isBroken=1"><b>bold</b>`;
  await setText(
    `${tags}\n\n[a](javascript:alert(1)) [b](./other.md) ![c](//example.com/c.png)\n\n~~~html\n${tags}\n~~~`,
  );
  // The code block gets its spans for colours apart from the text, so they are waited for before
  // anything is counted.
  await page.until(`${text}.querySelector("pre span")`);
  const [shown, elements] = (await page.evaluate(
    `[${text}.innerText, ${text}.querySelectorAll("a, b, [src], [onerror]").length]`,
  )) as [string, number];
  // Three parts mean that the tags stand there twice, letter for letter: once in the paragraph and
  // once in the code.
  assert.equal(shown.split(tags).length, 3);
  assert.equal(elements, 0);
});

test("a text that looks like marks is still there, and says the same", inBrowser, async () => {
  // Read strictly as Markdown, "[a]: LICENSE" would define a link and vanish, and "---" would make
  // a heading of the line above. Marks that do their work are gone from the expected text: ">Rye"
  // is a quote, while ">90" and ">2 kg" keep their sign.
  for (const [markdown, shown] of [
    ["[小明]: 你好！\n[小明]: **你** 好！", "[小明]: 你好！\n\n[小明]: 你 好！"],
    [
      "[MIT][a], [a]\n\n[a]: LICENSE\n[b]: ./b\n[c]: C:\\c.txt",
      "MIT, [a]\n\n[a]: LICENSE\n\n[c]: C:\\c.txt",
    ],
    ["Hot:\n>90\n\n- >=5\n\n>2 kg\n>Rye", "Hot:\n>90\n\n>=5\n\n>2 kg\n\nRye"],
    ["|a|b|\n|-|-|\n|`1|2`|3|", "a\tb\n1|2\t3"],
    ["One<br>\nTwo<br/> Three", "One\nTwo\nThree"],
    ["Rye 78\nOats 64\n---\n142\n--\nAnn", "Rye 78\nOats 64\n\n142\n\n--\nAnn"],
    ["a\nb\n==\n---", "a\nb\n\n=="],
    ["  a:\n    b: 1\n1. c\n  d:\n    e: 1\n===", "  a:\n    b: 1\n\nc\n  d:\n    e: 1\n==="],
    [
      "C:\\My files\\_a_\\*.b\n`C:\\_`, \\_c\\_, D:\\\nd/__e__.f, __g__",
      "C:\\My files\\_a_\\*.b\nC:\\_, _c_, D:\\\nd/__e__.f, g",
    ],
    ["3. c\n5. e", "c\ne"],
  ] as const) {
    await setText(markdown);
    await page.until(`${text}.innerText.trimEnd() === ${JSON.stringify(shown)}`);
  }
  // The numbers of a list aren't part of `innerText`, so they are read from the items of the last
  // row. Counting on from the first would give 3 and 4.
  const numbers = `[...${text}.querySelectorAll("li")].map(({ value }) => value)`;
  assert.deepEqual(await page.evaluate(numbers), [3, 5]);
});

test(
  "a long line of code in a list scrolls, and cuts off no words beside it",
  inBrowser,
  async () => {
    // Forty times 12 characters make a line of 480, two lists deep. An item that grew with it
    // would be wider than the whole text.
    await setText(`- Rye\n  1. Mill it\n\n     ~~~\n     ${"mill --fine ".repeat(40)}\n     ~~~`);
    await page.until(`${text}.querySelector("li li pre")`);
    const isWithin = `[...${text}.querySelectorAll("li")].every((item) => item.offsetWidth < ${text}.offsetWidth)`;
    assert.equal(await page.evaluate(isWithin), true);
  },
);

test(
  "a picture is zoomed by steps that multiply, and with the wheel only while a key is held",
  inBrowser,
  async () => {
    await page.reload();
    await page.click("Preview The square");
    const scale = `document.querySelector("dialog output")?.innerText`;
    await page.until(`document.querySelector("dialog img")?.complete`);
    // So that the browser's menu can save and copy it.
    await page.until(`document.elementFromPoint(720, 450).matches("img")`);
    const turnWheel = (modifiers: number) =>
      page.window.command("Input.dispatchMouseEvent", {
        type: "mouseWheel",
        x: 720,
        y: 450,
        deltaX: 0,
        deltaY: -90,
        modifiers,
      });
    // Without a key held this must change nothing; otherwise the first "=" wouldn't lead to 125.
    await turnWheel(0);
    // Each step multiplies or divides by 1.25: 100, 125, 156.25, which is shown as 156, and 80 on
    // the way down.
    for (const [key, percent] of [
      ["=", 125],
      ["=", 156],
      ["0", 100],
      ["-", 80],
      ["0", 100],
    ] as const) {
      await page.press(key);
      await page.until(`${scale} === "${percent}%"`);
    }
    // The modifier 2 is Ctrl in the browser's protocol. The same turn as before now zooms by one
    // step.
    await turnWheel(2);
    await page.until(`${scale} === "125%"`);
    await page.press("Escape");
    await page.until(`!document.querySelector("dialog")`);
  },
);

test(
  "a chart that a program has written as SVG is drawn, and can do nothing else",
  inBrowser,
  async (t) => {
    const asked: unknown[] = [];
    // Notes each request and never answers, so a connection could stay open; that is why all are
    // closed by force at the end. Port 0 lets the system choose a free one.
    const server = createServer((request) => asked.push(request.url));
    await once(server.listen(0, "127.0.0.1"), "listening");
    t.after(() => server.close().closeAllConnections());
    const { port } = server.address() as AddressInfo;
    // It takes the width that there is.
    const chart = `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 30 20">
    <script>top.isBroken = true</script><image href="http://127.0.0.1:${port}/" width="9" height="9"/></svg>`;
    // The same chart in both ways that an address can carry it, as base64 and as escaped text.
    for (const [name, address] of [
      ["Sales", `data:image/svg+xml;base64,${btoa(chart)}`],
      ["Stock", `data:image/svg+xml;utf8,${encodeURIComponent(chart)}`],
    ] as const) {
      await setText(`![${name}](${address})`);
      await page.click(`Preview ${name}`);
      for (const place of ["#text", "dialog"]) {
        await page.until(`document.querySelector("${place} img")?.offsetWidth > 300`);
      }
      await page.press("Escape");
      await page.until(`!document.querySelector("dialog")`);
    }
    // The script would have marked the top window, and the image inside would have asked the
    // server. Neither has happened, in the text or in the dialog.
    assert.deepEqual([asked, await page.evaluate("window.isBroken")], [[], undefined]);
  },
);

test("a tall picture comes as close as its own pixels, and goes back", inBrowser, async () => {
  const HEIGHT = 9000;
  const source = await page.evaluate(
    `Object.assign(document.createElement("canvas"), { width: 900, height: ${HEIGHT} }).toDataURL()`,
  );
  await setText(`![Tall](${source as string})`);
  await page.click("Preview Tall");
  await page.until(`document.querySelector("dialog img")?.complete`);
  const button = `document.querySelector("dialog [aria-label='Zoom in image']")`;
  await page.evaluate(`${button}.focus()`);
  // Presses until the button is disabled, which it is at the closest zoom; the height is then that
  // of the source, give or take one percent.
  while (!(await page.evaluate(`${button}.disabled`))) await page.press("Enter");
  const height = await page.evaluate(
    `document.querySelector("dialog img").getBoundingClientRect().height`,
  );
  assert.ok(Math.abs((height as number) / HEIGHT - 1) < 0.01);
  // Nothing has the focus now.
  await page.press("0");
  await page.until(`document.querySelector("dialog output").innerText === "100%"`);
  await page.press("Escape");
  await page.until(`!document.querySelector("dialog")`);
});

test(
  "a long text begins at once, and what is opened in it stays while the rest comes",
  inBrowser,
  async () => {
    const log = "<details>\n<summary>Log</summary>\nAll went well.\n</details>\n\n";
    // The paragraphs alone have 21 times 12,000, or 252,000, characters to show, so fewer than
    // 100,000 at the first look means that the rest is still to come.
    await setText(`${log}${"The road to the mill.\n\n".repeat(12_000)}${log.repeat(60)}The end.`);
    const shown = (await page.evaluate(`(async () => {
    while (!${text}.querySelector("summary")) await new Promise(requestAnimationFrame);
    ${text}.querySelector("summary").click();
    return ${text}.textContent.length;
  })()`)) as number;
    assert.ok(shown < 100_000, `${shown} characters`);
    await page.until(`${text}.textContent.endsWith("The end.")`);
    assert.equal(await page.evaluate(`${text}.querySelectorAll("p").length > 12_000`), true);
    // The first log was opened before the rest was there. Drawn anew, it would be closed again.
    assert.equal(await page.evaluate(`${text}.querySelector("details").open`), true);
  },
);

test("a picture is whole as soon as it is there", inBrowser, async () => {
  const length = await page.evaluate(`(async () => {
    const address = "data:image/png;base64," + "QUJD".repeat(100_000);
    setText("![Photo](" + address + ")");
    while (${text}.querySelector("img")?.alt !== "Photo") await new Promise(requestAnimationFrame);
    return ${text}.querySelector("img").src.length - address.length;
  })()`);
  // The address is over 400,000 characters long. A difference other than 0 would mean that the
  // picture was shown with a part of it.
  assert.equal(length, 0);
});

test("a pane hands on what it has no room for", inBrowser, async () => {
  const lines = Array.from({ length: 40 }, (_, line) => `Line ${line}`).join("\n");
  await setText(`<details>\n<summary>Log</summary>\n${lines}\n</details>\n\n${lines}`);
  await page.until(`${text}.querySelector("summary")`);
  const offsets = (await page.evaluate(`(async () => {
    ${text}.querySelector("summary").click();
    while (!${text}.querySelector("summary + div")) await new Promise(requestAnimationFrame);
    const pane = ${text}.querySelector("summary + div");
    const turn = (deltaY) => pane.dispatchEvent(new WheelEvent("wheel", { deltaY, cancelable: true }));
    const end = pane.scrollHeight - pane.clientHeight;
    pane.scrollTop = end - 10;
    const before = document.scrollingElement.scrollTop;
    const scrollsAsUsual = [turn(10), turn(50)];
    return [...scrollsAsUsual, end - pane.scrollTop, document.scrollingElement.scrollTop - before];
  })()`)) as unknown[];
  // The pane has 10 pixels left. A made-up wheel event scrolls nothing by itself, so the turn by
  // 10 is left to the browser, and that by 50 still finds all 10: the pane goes to its end, and
  // the page takes the other 40.
  assert.deepEqual(offsets, [true, false, 0, 40]);
});

test("a long paragraph goes on without a gap, and no line covers another", inBrowser, async () => {
  // Without an empty line between them, all 12,000 lines are one paragraph, which is drawn in
  // several pieces. The two compared are the last in its parent and the one that follows it
  // elsewhere.
  await setText("One line of many.\n".repeat(12_000));
  const gap = await page.evaluate(`(async () => {
    const findPieces = () => [...${text}.querySelectorAll("p")];
    while (findPieces().length < 20) await new Promise(requestAnimationFrame);
    const place = findPieces().findIndex((piece) => !piece.nextElementSibling);
    const [before, after] = findPieces().slice(place);
    after.scrollIntoView({ block: "center" });
    await new Promise(requestAnimationFrame);
    after.scrollIntoView({ block: "center" });
    return after.getBoundingClientRect().top - before.getBoundingClientRect().bottom;
  })()`);
  // More than 0 would be a gap, less an overlap.
  assert.equal(gap, 0);
});

test("a tooltip stays as long as the pointer is on it", inBrowser, async () => {
  await reload();
  const button = `document.querySelector("[title^='Drag to resize run']")`;
  const tooltip = `document.querySelector("[role=tooltip]")`;
  const isOpen = `${tooltip}.matches(":popover-open")`;
  // Puts the pointer under the middle of an element, counted from its lower edge: -4 is still on
  // it, 40 is well below.
  const moveBelow = async (element: string, distance: number) => {
    const [x, y] =
      (await page.evaluate(`(({ x, bottom, width }) => [x + width / 2, bottom + ${distance}])
      (${element}.getBoundingClientRect())`)) as [number, number];
    await page.window.command("Input.dispatchMouseEvent", { type: "mouseMoved", x, y });
  };
  await page.evaluate(`${button}.scrollIntoView({ block: "center" })`);
  await moveBelow(button, -4);
  await page.until(isOpen);
  for (const [distance, stays] of [
    [-4, true],
    [40, false],
  ] as const) {
    await moveBelow(tooltip, distance);
    // Read once, without waiting: the tooltip has to be open or gone as soon as the pointer has
    // moved.
    assert.equal(await page.evaluate(isOpen), stays);
  }
});
