/*
 * Runs small boards in a real page and checks how they get on with the window around them: their
 * data, settings, keyboard, restarts and crashes. As the frame can't be looked into, each board
 * writes what it notices through `kv`, and `untilStored` polls for it from outside. Folder, page
 * and stored values are shared, and the tests run in order: configurations made in one are counted
 * on in later ones. From the keyboard test on, `show` replaces the first board with pages made for
 * one purpose.
 */
import assert from "node:assert/strict";
import { mkdir, readFile, writeFile } from "node:fs/promises";
import path from "node:path";
import { after, before, describe, test } from "node:test";
import { setTimeout as pause } from "node:timers/promises";
import { inBrowser } from "@orvanta/testing/browser";
import { PageTestHome, PATIENCE_MS, type TestPage } from "@orvanta/testing/page";
import type { KanbanConfigurationState } from "../../../host/store/types.ts";

/** What the board writes of itself: nobody else can look into its frame. */
const BOARD = `<!doctype html>
<head><title>Board</title></head>
<script type="module">
  const { kv, getConfiguration, getRuntimeLocale, knowledge } = orvantaKanban;
  let { size } = getConfiguration().params;
  addEventListener("orvanta:kanban-configuration-change", ({ detail }) => {
    size = detail.params.size;
    void kv.setValue("shown", size);
    // Draws so much that it hears late that it is left.
    if (size === "tiny") for (const end = Date.now() + 1200; Date.now() < end; );
  });
  const codeOf = (call) => call.then(() => "", ({ code }) => code);
  // Reads before it writes, and takes its time between: the machine is busy.
  addEventListener("beforeunload", async () => {
    await kv.getValue("last");
    for (const end = Date.now() + 100; Date.now() < end; );
    await kv.setValue("last", size);
  });
  await kv.setValue("begun", (await kv.getValue("last")) ?? "");
  let escapes = 0;
  try { localStorage.length; escapes += 1; } catch {}
  try { parent.document; escapes += 1; } catch {}
  if (await kv.getValue("report")) throw "reported";
  // More at once than the window takes, of a list that a library watches, and that goes on to grow.
  const list = new Proxy([], {});
  const keep = (_, index) => kv.setValue(\`list \${index}\`, (list.push(index), list));
  await Promise.all(Array.from({ length: 40 }, keep));
  await kv.setValue("report", {
    locale: await getRuntimeLocale(),
    frozen: Object.isFrozen(orvantaKanban),
    escapes,
    refused: [
      await codeOf(kv.setValue("date", new Date())),
      await codeOf(kv.getValue(" ")),
      await codeOf(knowledge.editDocument("none", { title: "a" })),
    ],
    lengths: [(await kv.getValue("list 20")).length, (await kv.getValue("list 39")).length],
  });
</script>`;

describe("a board", inBrowser, () => {
  let home: PageTestHome;
  let page: TestPage;
  let folder: string;
  before(async () => {
    home = await PageTestHome.create();
    page = await home.open();
    folder = path.join(home.folder, "board");
    await mkdir(folder);
    const files = {
      "package.json": JSON.stringify({
        id: "",
        name: "stones",
        version: "1.0.0",
        orvanta: { projectType: "kanban" },
      }),
      "kanban.json": JSON.stringify({
        version: 1,
        params: [{ name: "size", type: "string", label: "Size", defaultValue: "small" }],
      }),
      "index.html": BOARD,
    };
    for (const [name, text] of Object.entries(files)) {
      await writeFile(path.join(folder, name), text);
    }
    // The folder chooser takes its answer from here, so it has to be queued before the click.
    page.shell.picks.push([folder]);
    await page.click("Open folder");
    await page.click("stones");
  });
  after(() => home.close());

  // Goes through all local projects and gives the value from the first that has the key, or
  // undefined if none has. Keys therefore have to differ between projects, as the last test opens
  // a second one.
  const readStored = (key: string): Promise<any> =>
    page.evaluate(`(async () => {
      const { orvantaDesktop: host } = window;
      for (const { id } of await host.listLocalProjects()) {
        const { items } = await host.listLocalProjectKVEntries(id);
        const entry = items.find(({ key }) => key === ${JSON.stringify(key)});
        if (entry) return (await host.getLocalProjectKVEntry(id, entry)).value;
      }
    })()`);

  /** What the board has stored, as soon as it is what is waited for. */
  async function untilStored(key: string, isMeant: (value: any) => boolean): Promise<any> {
    // Asks every 50 ms until the patience runs out. A missing key doesn't count as an answer, so
    // `isMeant` sees only values that were really stored.
    for (const end = Date.now() + PATIENCE_MS; Date.now() < end; await pause(50)) {
      const value = await readStored(key);
      if (value !== undefined && isMeant(value)) return value;
    }
    assert.fail(`The board has stored no such "${key}": ${JSON.stringify(await readStored(key))}`);
  }

  test("asks for its own data, and learns of failures no more than their codes", async () => {
    // Both escapes threw, so the count stayed 0. The lengths show that a value is taken as it is
    // at the moment of the call: call 20 had pushed its 21st entry and call 39 its 40th, though
    // both passed the same growing list.
    assert.deepEqual(await untilStored("report", Boolean), {
      locale: "en",
      frozen: true,
      escapes: 0,
      refused: [
        "KANBAN_BRIDGE_INVALID_REQUEST",
        "KANBAN_BRIDGE_INVALID_REQUEST",
        "KANBAN_DATA_OPERATION_FAILED",
      ],
      lengths: [21, 40],
    });
  });

  test("shows what is typed at once, and hears that it is left", async () => {
    await page.write("Size", "large");
    await untilStored("shown", (size) => size === "large");
    // A new configuration starts from the default value, so "small" shows that the board was told
    // of the switch as well as of the typing.
    await page.click("New configuration");
    await untilStored("shown", (size) => size === "small");
    // On "tiny" the board blocks for 1200 ms, so it is still busy when the view is left.
    await page.write("Size", "tiny");
    // Before anything was saved.
    await page.click("Files");
    // The board writes this in its `beforeunload`, after a read and 100 ms of work. Its frame must
    // live on until then, though the view has already changed.
    await untilStored("last", (size) => size === "tiny");
    await page.click("Preview");
    await page.until(
      'document.querySelector("[aria-label=\\"Select configuration\\"]")?.innerText === "配置 1"',
    );
    // The value was typed right before leaving, so it is here only if leaving saved it, and in the
    // new configuration and not in the default one.
    assert.equal(
      await page.evaluate('document.querySelector("textarea, input[type=text]").value'),
      "tiny",
    );
    // The frame that was being left has to disappear once it is done.
    await page.until("document.querySelectorAll('iframe').length === 1");
  });

  test("begins with what it has saved last when one of its files is new", async () => {
    await page.write("Size", "later");
    await untilStored("shown", (size) => size === "later");
    await writeFile(path.join(folder, "notes.txt"), "");
    // The old board saves `last` while leaving and the new one copies it to `begun`. Had the new
    // one started too early, it would have read "tiny" from the test before.
    await untilStored("begun", (size) => size === "later");
  });

  test("keeps what was typed just before the window is loaded again", async () => {
    await page.write("Size", "latest");
    // Nothing is waited for between typing and loading, so the reload itself has to bring the
    // draft home.
    await page.reload();
    await page.until(`document.querySelector("textarea, input[type=text]")?.value === "latest"`);
  });

  test("shares the keyboard with the panel beside it", async () => {
    await page.until("document.querySelector('[data-state=ready]')");
    await page.click("Configuration actions");
    await page.until("document.querySelector('[role=menu]')");
    // A press inside a frame sends no pointer event to the page around it. The menu has to close
    // all the same, and the focus has to go to the frame.
    await page.drag("iframe", [0, 0]);
    await page.until("!document.querySelector('[role=menu]')");
    assert.equal(await page.evaluate("document.activeElement.tagName"), "IFRAME");
    // A control is where it was when its work is done.
    await page.evaluate(`document.querySelector("[aria-haspopup=listbox]").focus()`);
    // The keys open the list, go to its first entry and choose it. The focus must then be on the
    // control again, and the default configuration is the one the next test starts with.
    for (const key of ["ArrowDown", "Home", "Enter"]) await page.press(key);
    await page.until(
      `document.activeElement.matches("[aria-haspopup=listbox]") && document.activeElement.innerText === "默认配置"`,
    );
  });

  test("lets the assistant work in its configurations while a dialog is open or somebody types", async () => {
    /** Answers all configurations; a new one is shown at once. */
    const asAssistant = (change: string, id = "") =>
      page.evaluate(`(async () => {
        const [project] = await orvantaDesktop.listLocalProjects();
        return orvantaDesktop.${change}KanbanConfiguration(project.id, ${JSON.stringify(id)});
      })()`) as Promise<KanbanConfigurationState>;
    const showsName = (name: string) =>
      page.until(`document.querySelector("[aria-haspopup=listbox]").innerText === "${name}"`);

    await page.click("Configuration actions");
    await page.click("Rename");
    await page.write("Configuration name", "Mine");
    // The new configuration is shown while the rename dialog for the default one is still open.
    // Saving has to rename the one the dialog was opened for, not the one now on show.
    await asAssistant("create");
    await page.click("Save");
    await page.until("!document.querySelector('dialog')");
    await showsName("配置 2");

    await page.click("Configuration actions");
    await page.click("Delete");
    await page.shows("配置 2");
    // Again another configuration is added behind an open dialog. The list shows that "Mine" went
    // to the first one, and the confirmation that follows must delete 配置 2 and not the newcomer 配置
    // 3.
    const { configurations } = await asAssistant("create");
    assert.deepEqual(
      configurations.map(({ name }) => name),
      ["Mine", "配置 1", "配置 2", "配置 3"],
    );
    await page.click("Delete configuration");
    await page.until("!document.querySelector('dialog')");
    await showsName("Mine");

    // The number 2 became free by the deletion, so the next one is called 配置 2 and not 配置 4.
    const { activeConfigurationId } = await asAssistant("create");
    await showsName("配置 2");
    // This draft belongs to a configuration that is deleted right after. It must not hold up the
    // switch to "Mine", nor the choices made after it.
    await page.write("Size", "lost");
    await asAssistant("delete", activeConfigurationId);
    await showsName("Mine");
    await page.click("Select configuration");
    await page.click("配置 3");
    await showsName("配置 3");
    await page.click("Select configuration");
    await page.click("Mine");
    await showsName("Mine");
  });

  let pageCount = 0;
  /** Puts another page in the place of the board's, and waits until it runs. */
  async function show(body: string): Promise<void> {
    // Each page counts under a key of its own, such as "presses 1", so what an earlier page stored
    // can't be taken for a sign of this one.
    const name = `presses ${(pageCount += 1)}`;
    // The braces keep `count` and `tell` out of the way of the scripts in `body`. The first call
    // stores 0, which tells that the page runs; the first press then stores 1.
    const countsPresses = `<script>{
      let count = 0;
      const tell = () => void orvantaKanban.kv.setValue("${name}", count++);
      addEventListener("pointerdown", tell);
      tell();
    }</script>`;
    await writeFile(path.join(folder, "index.html"), countsPresses + body);
    await untilStored(name, (count) => count === 0);
    // That the script runs isn't enough: the window around it must also regard the board as ready.
    await page.until("document.querySelector('[data-state=ready]')");
  }

  /** Presses in the shown page until it hears that: the browser may not have drawn its frame yet. */
  async function pressBoard(): Promise<void> {
    const name = `presses ${pageCount}`;
    // Compares with the count so far instead of with 0, since the same page may have been pressed
    // in an earlier test.
    const before = await readStored(name);
    for (const end = Date.now() + PATIENCE_MS; Date.now() < end;) {
      await page.drag("iframe");
      // Each press gets a second to be heard before the next one, so a slow board may count more
      // than one.
      for (const next = Date.now() + 1000; Date.now() < next; await pause(50)) {
        if ((await readStored(name)) > before) return;
      }
    }
    assert.fail("The board hears no press.");
  }

  test("gets the keyboard by a press in it and by Tab, and never takes it", async () => {
    // The field fills the frame and grabs for the focus every 30 ms, so it would win the keyboard
    // wherever that were possible.
    await show(`<input id="i" style="position: fixed; inset: 0"><script>
      i.addEventListener("input", () => orvantaKanban.kv.setValue("heard", i.value));
      setInterval(() => { window.focus(); i.focus(); }, 30);
    </script>`);
    const field = "textarea, input[type=text]";
    // The pause after each text leaves room for about three grabs. An empty text presses nothing
    // and only waits, so the board has its chance before the first key too.
    async function type(...texts: string[]): Promise<void> {
      for (const text of texts) {
        for (const key of text) await page.press(key);
        // Time enough to take the keyboard.
        await pause(100);
      }
    }
    await page.write("Size", " ");
    await pressBoard();
    await type("", "pressed");
    await page.drag(field);
    // Split in two, so a board that takes the focus between the words would get the second one.
    await type("", "secret", "word");
    // Had any of those keys reached the board, its field would now hold more than "pressed".
    await untilStored("heard", (text) => text === "pressed");
    assert.equal(
      await page.evaluate(`document.querySelector("${field}").value.trim()`),
      "secretword",
    );
    // Tab moves on from the settings field into the frame. The board must then hear exactly "tab",
    // so this takes the place of what stood there.
    await page.press("Tab");
    await type("", "tab");
    await untilStored("heard", (text) => text === "tab");
  });

  test("leaves to the page what a press there allows", async () => {
    // The page from the test before is still running and still grabs for the focus, now right
    // after it was pressed.
    await pressBoard();
    await page.evaluate(`void document.body.append(Object.assign(document.createElement("input"), {
      type: "file", id: "chooser", style: "position: fixed; inset: 0 auto auto 0; z-index: 1",
    }))`);
    // Without a screen, nobody chooses a file.
    await page.evaluate("void (chooser.oncancel = () => chooser.remove())");
    // Browsers open a file chooser only on a user's press. The field removes itself when the
    // chooser is cancelled, so its disappearance proves that the press still counted.
    await page.drag("#chooser");
    await page.until("!document.querySelector('#chooser')");
  });

  test("hears of its forms, copies, and has Ctrl+S for itself", async () => {
    // The board copies while it handles its form, so both the submit event and the right to write
    // to the clipboard have to reach the frame.
    await show(`<form><button style="position: fixed; inset: 0">Copy</button></form><script>
      addEventListener("submit", async (event) => {
        event.preventDefault();
        await navigator.clipboard.writeText("a");
        await orvantaKanban.kv.setValue("copied", true);
      });
      addEventListener("keydown", (event) => orvantaKanban.kv.setValue("saves", event.defaultPrevented));
    </script>`);
    await pressBoard();
    await untilStored("copied", Boolean);
    await page.press("Control+s");
    // `saves` holds `defaultPrevented` as the board finds it, so the wait ends only if the
    // browser's own saving was already stopped when the key arrived.
    await untilStored("saves", Boolean);
  });

  test("stays when a link leads to another program", async () => {
    // The timer stores its sign 500 ms after the click. If the link had replaced the page in the
    // frame, the timer would be gone with it.
    await show(`<a href="mailto:you@stand-in.example" style="position: fixed; inset: 0">Write</a><script>
      addEventListener("click", () => setTimeout(() => orvantaKanban.kv.setValue("stays", true), 500));
    </script>`);
    await pressBoard();
    await untilStored("stays", Boolean);
  });

  test("can be started again when it has crashed, or was stopped because it floods the window", async () => {
    const command = (method: string, params: Record<string, unknown>): Promise<any> =>
      page.window.command(method, params) as Promise<any>;
    // Leads from the element to its frame: the remote object is described to learn its `frameId`,
    // which also names the target to attach to. The crash is then sent into that session, so it
    // hits the board and not the page around it.
    const { result } = await command("Runtime.evaluate", {
      expression: "document.querySelector('iframe')",
    });
    const { node } = await command("DOM.describeNode", result);
    const { sessionId } = await command("Target.attachToTarget", { targetId: node.frameId });
    const message = JSON.stringify({ id: 1, method: "Page.crash" });
    await command("Target.sendMessageToTarget", { sessionId, message });
    await page.click("Retry");
    await page.until("document.querySelector('[data-state=ready]')");

    const records = "Array.from({ length: 2e4 }, () => ({ a: [] }))";
    // One flood is made of many messages, 20,000 in each round, the other of large ones: 10 in
    // each round, with 20,000 records apiece. A limit on the number alone would miss the second.
    for (const [count, data] of [
      [2e4, 0],
      [10, records],
    ]) {
      const flood = `const data = ${data}; (function f() { for (let k = 0; k < ${count}; k++) parent.postMessage({ data }, "*"); setTimeout(f) })()`;
      await writeFile(path.join(folder, "index.html"), `<script>${flood}</script>`);
      await page.until("document.querySelector('[data-state=failed]')");
      // A changed file is enough to start the stopped board again, and `show` returns only when it
      // is ready.
      await show("");
    }
  });

  test("takes a card wherever a quick hand lets it go, and keeps one that is half written", async () => {
    const example = path.join(await home.copyExample("task-board"), "index.html");
    // Appended to the example's own page, these listeners report when cards are drawn and when a
    // resize has been painted, and let the test open a form by message. `drawn` holds the start
    // time of the document, so it differs with each start.
    const tellsOfCards = `<script>
      new MutationObserver(() => {
        if (document.querySelector(".card")) void orvantaKanban.kv.setValue("drawn", performance.timeOrigin);
      }).observe(document.querySelector("#board"), { childList: true });
      const tellAfterDrawing = () => requestAnimationFrame(() => void orvantaKanban.kv.setValue("resized", true));
      addEventListener("resize", () => requestAnimationFrame(tellAfterDrawing));
      addEventListener("message", ({ data }) => {
        if (!data.opener) return;
        document.querySelector(data.opener).click();
        const { title, description } = document.forms[0].elements;
        title.value ||= "half";
        description.value = data.opener;
        void orvantaKanban.kv.setValue("written", data.opener);
      });
    </script>`;
    await writeFile(example, (await readFile(example, "utf8")) + tellsOfCards);
    await page.click("Back to previous page");
    await page.openProject(path.dirname(example));
    const drawn = await untilStored("drawn", Boolean);
    // At this size the card of the middle column is the middle of the frame.
    await page.resize(1440, 440);
    // Stored two animation frames after the resize, so the cards stand where the drag expects
    // them.
    await untilStored("resized", Boolean);
    // The drag goes 340 pixels to the left without stops on the way, from the middle column to the
    // first, so the board gets few moves to go by.
    await page.drag("iframe", [-40, 0], [-380, 0]);
    const { tasks } = await untilStored("kanban.board-state.v1:default", Boolean);
    assert.deepEqual(
      tasks.map(({ status }: { status: string }) => status),
      ["todo", "todo", "done"],
    );

    // The first round half fills the form for a new card, the second that of an existing one.
    // Leaving the view must store both; the description holds the selector, so each round knows
    // its own card.
    for (const opener of ["#create", ".card button"]) {
      await page.evaluate(
        `document.querySelector("iframe").contentWindow.postMessage({ opener: "${opener}" }, "*")`,
      );
      await untilStored("written", (written) => written === opener);
      await page.click("Files");
      await untilStored("kanban.board-state.v1:default", ({ tasks }) =>
        tasks.some(({ description }: { description: string }) => description === opener),
      );
      await page.click("Preview");
      // The next message needs a listening board. Another time than that of the first start tells
      // that a new one has drawn its cards.
      await untilStored("drawn", (time) => time !== drawn);
    }
  });
});
