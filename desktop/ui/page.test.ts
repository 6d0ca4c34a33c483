import assert from "node:assert/strict";
import { mkdir, mkdtemp, realpath, rm } from "node:fs/promises";
import { tmpdir } from "node:os";
import path from "node:path";
import { after, before, test } from "node:test";
import { setTimeout as pause } from "node:timers/promises";
import { inBrowser } from "@orvanta/testing/browser";
import { buildPage } from "../../scripts/build-page.ts";
import { startApplication } from "../host/application/index.ts";
import { createDesktopShell, createScriptedShell, type ShellWindow } from "../shell/index.ts";

const mainScript = path.resolve(import.meta.dirname, "../host/main.ts");
const examples = path.resolve(import.meta.dirname, "../../examples");

/** Far longer than anything takes here: a busy machine must not fail a test. */
const PATIENCE_MS = 60_000;

const home = await realpath(await mkdtemp(path.join(tmpdir(), "orvanta-page-")));
const userData = path.join(home, "user-data");
const browser = createDesktopShell({ name: "orvanta", headless: true });

let page: Awaited<ReturnType<typeof openPage>>;

before(
  async () => {
    if (inBrowser.skip) return;
    await buildPage();
    await mkdir(userData);
    await browser.claimInstance(userData);
    page = await openPage();
  },
  { timeout: PATIENCE_MS },
);

after(async () => {
  await page?.quit();
  await Promise.all(browser.windows.map((window) => window.close()));
  await rm(home, { recursive: true, force: true, maxRetries: 5, retryDelay: 200 });
});

const OUTPUT = `document.querySelector("[role=log]")?.innerText`;

/** The application with its true page; pickers answer what the test says. */
async function openPage() {
  const shell = createScriptedShell({ home, languages: ["en"] });
  let window!: ShellWindow;
  shell.createWindow = (options) => (window = browser.createWindow(options));
  await startApplication({
    shell,
    mainScript,
    args: [],
    env: {
      PATH: process.env["PATH"],
      HOME: home,
      ORVANTA_DESKTOP_USER_DATA_DIR: userData,
      WORKFLOW_LOCAL_SOURCE_MODE: "1",
    },
  });
  await window.loaded;

  /** Waits until a condition holds in the page; while the page is loaded, none does. */
  async function until(condition: string): Promise<void> {
    const check = `Promise.resolve().then(() => ${condition}).then(Boolean)`;
    for (const end = Date.now() + PATIENCE_MS; Date.now() < end; await pause(25)) {
      if (await window.evaluate(check).catch(() => false)) return;
    }
    const shown = await window.evaluate("document.body.innerText");
    assert.fail(`The page never came to ${condition}:\n${shown}`);
  }

  /** Does something to an element as soon as there is one that the user can reach. */
  async function use(selector: string, name: string, action: string): Promise<void> {
    const found = `[...(document.querySelector("dialog") ?? document).querySelectorAll(${JSON.stringify(selector)})]
      .find((element) => [element.innerText.trim(), element.ariaLabel, element.labels?.[0]?.innerText]
        .some((name) => name?.startsWith(${JSON.stringify(name)})))`;
    await until(found);
    await window.evaluate(`((element) => ${action})(${found})`);
  }

  return {
    async quit() {
      await shell.quit();
      await window.close();
    },
    async openProject(folder: string) {
      shell.picks.push([path.resolve(examples, folder)]);
      await this.click("Open folder");
      await until(
        `document.querySelector("h1").innerText === ${JSON.stringify(path.basename(folder))}`,
      );
    },
    until,
    shows: (text: string) => until(`document.body.innerText.includes(${JSON.stringify(text)})`),
    click: (name: string) => use("button:enabled, label", name, "element.click()"),
    write: (name: string, text: string) =>
      use(
        "input, textarea",
        name,
        `(element.focus(), element.select(), document.execCommand("insertText", false, ${JSON.stringify(text)}))`,
      ),
    choose: (name: string, value: string) =>
      use(
        "select",
        name,
        `(element.value = ${JSON.stringify(value)}, element.dispatchEvent(new Event("change", { bubbles: true })))`,
      ),
    evaluate: (expression: string) => window.evaluate(expression),
    /** Waits until the newest project's newest run has ended for the host, too, and the page knows it. */
    async keepsRun(status: string) {
      await until(
        `orvantaDesktop.listLocalProjects()
          .then(([{ id }]) => orvantaDesktop.listLocalRunRecords(id))
          .then(([run]) => run?.status === ${JSON.stringify(status)})`,
      );
      await until("orvantaDesktop.getDesktopVersion()");
    },
    /** What the run or the conversation has shown. */
    readOutput: async () => String(await window.evaluate(OUTPUT)),
    showsOutput: (output: string) => until(`${OUTPUT} === ${JSON.stringify(output)}`),
    async reload() {
      await window.evaluate("(window.isOld = true), void location.reload()");
      await until("!window.isOld");
    },
  };
}

test(
  "a user opens a folder, runs its workflow, answers, and finds the run again after a restart",
  inBrowser,
  async () => {
    await page.openProject("treasure");
    await page.click("Run");
    await page.shows("You wake up on a beach.");
    await page.click("Continue run");
    await page.shows("This field is required");
    await page.click("cave");
    await page.click("Continue run");
    await page.click("open");
    await page.click("Continue run");
    await page.shows("The end.");
    await page.keepsRun("success");
    const story = await page.readOutput();
    await page.quit();

    page = await openPage();
    await page.click("Look for the treasure");
    await page.showsOutput(story);

    await page.click("Delete history");
    await page.click("Delete");
    await page.shows("run records will be saved here");
  },
);

test(
  "the project's own code fills the form; a long run shows its output, also when it is stopped",
  inBrowser,
  async () => {
    await page.openProject("tea-timer");
    await page.until(`document.querySelector("input[type=number]").value === "4"`);
    await page.until(`!document.querySelector("input[type=checkbox]")`);
    await page.choose("tea", "black");
    await page.until(`document.querySelector("input[type=number]").value === "6"`);
    await page.until(`document.querySelector("input[type=checkbox]")`);

    await page.click("Raw");
    await page.write("Run arguments", "--tea green --seconds 600");
    await page.click("Run");
    await page.shows("green tea at 75 °C ~");
    await page.click("Cancel");
    await page.shows("Run cancelled.");
    // Its process is still ending; then the host's record takes the place of the page's.
    await page.keepsRun("aborted");
    const shown = await page.readOutput();
    assert.match(shown, /green tea at 75 °C ~+\s+Run cancelled\.$/);
    await page.reload();
    await page.click("Make a cup of tea");
    await page.showsOutput(shown);
  },
);

test("what a run shows is formatted, and can do nothing in the page", inBrowser, async () => {
  await page.openProject("postcard");
  const friend = [
    "**Ada** <img src=x onerror='document.title = 1'>",
    "[good](https://example.com/?a=1&amp;b=2) [bad](javascript:document.title=2)",
    "![seen](https://example.com/run.png)",
  ];
  await page.write("Who is it for?", friend.join(" "));
  await page.click("Run");
  await page.until(`document.querySelector("[role=log] strong")?.innerText === "Ada"`);
  const elements = await page.evaluate(
    `[...document.querySelectorAll("[role=log] :is(a, img, script)")].map(({ href }) => href)`,
  );
  assert.deepEqual(elements, ["https://example.com/?a=1&b=2", "https://example.com/run.png"]);
});

test(
  "a conversation answers each message in turn and is still there when the page is loaded again",
  inBrowser,
  async () => {
    await page.openProject("rubber-duck");
    await page.write("Message", "My loop never ends.");
    await page.click("Send");
    await page.write("Message", "It should stop at ten.");
    await page.click("Send");
    await page.shows("Quack. What did you expect to happen?");
    await page.shows("Quack. And what happens instead?");
    await page.until(`!document.body.innerText.includes("Running…")`);
    const messages = await page.readOutput();
    assert.match(messages, /^My loop.*\s+Quack. What.*\s+It should.*\s+Quack. And/);
    await page.reload();
    await page.showsOutput(messages);
    // And it can go on.
    await page.write("Message", "Now I see it.");
  },
);
