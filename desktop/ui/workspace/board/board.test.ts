import assert from "node:assert/strict";
import { mkdir, writeFile } from "node:fs/promises";
import path from "node:path";
import { after, before, describe, test } from "node:test";
import { setTimeout as pause } from "node:timers/promises";
import { inBrowser } from "@orvanta/testing/browser";
import { PageTestHome, type TestPage } from "@orvanta/testing/page";

/** What the board writes of itself: nobody else can look into its frame. */
const BOARD = `<!doctype html>
<head><title>Board</title></head>
<script type="module">
  const { kv, getConfiguration, getRuntimeLocale, knowledge } = orvantaKanban;
  let { size } = getConfiguration().params;
  addEventListener("orvanta:kanban-configuration-change", ({ detail }) => {
    size = detail.params.size;
    void kv.setValue("shown", size);
  });
  const codeOf = (call) => call.then(() => "", ({ code }) => code);
  addEventListener("beforeunload", () => void kv.setValue("last", size));
  let escapes = 0;
  try { localStorage.length; escapes += 1; } catch {}
  try { parent.document; escapes += 1; } catch {}
  await kv.setValue("report", {
    locale: await getRuntimeLocale(),
    frozen: Object.isFrozen(orvantaKanban),
    escapes,
    refused: [
      await codeOf(kv.setValue("date", new Date())),
      await codeOf(kv.getValue(" ")),
      await codeOf(knowledge.editDocument("none", { title: "a" })),
    ],
    // More at once than are answered.
    busy: (await Promise.all(Array.from({ length: 17 }, () => codeOf(kv.getValue("a"))))).filter(Boolean),
  });
</script>`;

describe("a board", inBrowser, () => {
  let home: PageTestHome;
  let page: TestPage;
  before(async () => {
    home = await PageTestHome.create();
    page = await home.open();
    const folder = path.join(home.folder, "board");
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
    page.shell.picks.push([folder]);
    await page.click("Open folder");
    await page.click("stones");
  });
  after(() => home.close());

  /** What the board has stored, as soon as it is what is waited for. */
  async function untilStored(key: string, isMeant: (value: any) => boolean): Promise<any> {
    const read = `(async () => {
      const { orvantaDesktop: host } = window;
      const [{ id }] = await host.listLocalProjects();
      const { items } = await host.listLocalProjectKVEntries(id);
      const entry = items.find(({ key }) => key === ${JSON.stringify(key)});
      return entry && (await host.getLocalProjectKVEntry(id, entry)).value;
    })()`;
    for (const end = Date.now() + 20_000; Date.now() < end; await pause(50)) {
      const value = await page.evaluate(read);
      if (value !== undefined && isMeant(value)) return value;
    }
    assert.fail(
      `The board has stored no such "${key}": ${JSON.stringify(await page.evaluate(read))}`,
    );
  }

  test("asks for its own data, and learns of failures no more than their codes", async () => {
    assert.deepEqual(await untilStored("report", Boolean), {
      locale: "en",
      frozen: true,
      escapes: 0,
      refused: [
        "KANBAN_BRIDGE_INVALID_REQUEST",
        "KANBAN_BRIDGE_INVALID_REQUEST",
        "KANBAN_DATA_OPERATION_FAILED",
      ],
      busy: ["KANBAN_BRIDGE_BUSY"],
    });
  });

  test("shows what is typed at once, and hears that it is left", async () => {
    await page.write("Size", "large");
    await untilStored("shown", (size) => size === "large");
    await page.click("New configuration");
    await untilStored("shown", (size) => size === "small");
    await page.write("Size", "tiny");
    // Before anything was saved.
    await page.click("Files");
    await untilStored("last", (size) => size === "tiny");
    await page.click("Preview");
    await page.until(
      'document.querySelector("[aria-label=\\"Select configuration\\"]")?.innerText === "配置 1"',
    );
    assert.equal(
      await page.evaluate('document.querySelector("textarea, input[type=text]").value'),
      "tiny",
    );
    await page.until("document.querySelectorAll('iframe').length === 1");
  });
});
