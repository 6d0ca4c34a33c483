import assert from "node:assert/strict";
import { mkdir, mkdtemp, realpath, rm } from "node:fs/promises";
import { tmpdir } from "node:os";
import path from "node:path";
import { after, before, test } from "node:test";
import { setTimeout as pause } from "node:timers/promises";
import { buildPage } from "../../scripts/build-page.ts";
import { startApplication } from "../host/application/index.ts";
import { createDesktopShell, createScriptedShell, type ShellWindow } from "../shell/index.ts";

const mainScript = path.resolve(import.meta.dirname, "../host/main.ts");
const examples = path.resolve(import.meta.dirname, "../../examples");

const home = await realpath(await mkdtemp(path.join(tmpdir(), "orvanta-page-")));
const userData = path.join(home, "user-data");
const browser = createDesktopShell({ name: "orvanta", headless: true });

let page: Awaited<ReturnType<typeof openPage>>;

before(
  async () => {
    await buildPage();
    await mkdir(userData);
    await browser.claimInstance(userData);
    page = await openPage();
  },
  { timeout: 60_000 },
);

after(async () => {
  await page?.quit();
  await Promise.all(browser.windows.map((window) => window.close()));
  await rm(home, { recursive: true, force: true, maxRetries: 5, retryDelay: 200 });
});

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
    for (let attempt = 0; attempt < 400; attempt += 1) {
      if (await window.evaluate(check).catch(() => false)) return;
      await pause(50);
    }
    const shown = await window.evaluate("document.body.innerText");
    assert.fail(`The page never came to ${condition}:\n${shown}`);
  }

  return {
    async quit() {
      await shell.quit();
      await window.close();
    },
    async openProject(name: string) {
      shell.picks.push([path.join(examples, name)]);
      await this.click("Open folder");
    },
    until,
    shows: (text: string) => until(`document.body.innerText.includes(${JSON.stringify(text)})`),
    async click(name: string) {
      const found = `[...document.querySelectorAll("button:enabled, label")].find((element) => element.innerText.trim().startsWith(${JSON.stringify(name)}))`;
      await until(found);
      await window.evaluate(`${found}.click()`);
    },
    /** Waits until the newest project's newest run has ended for the host, too, and the page knows it. */
    async keepsRun(status: string) {
      await until(
        `orvantaDesktop.listLocalProjects()
          .then(([{ id }]) => orvantaDesktop.listLocalRunRecords(id))
          .then(([run]) => run?.status === ${JSON.stringify(status)})`,
      );
      await until("orvantaDesktop.getDesktopVersion()");
    },
    async write(label: string, text: string) {
      const field = `document.querySelector("[aria-label=${label}]")`;
      await until(field);
      await window.evaluate(
        `${field}.focus(), document.execCommand("insertText", false, ${JSON.stringify(text)})`,
      );
    },
    async read(selector: string) {
      const elements = `[...document.querySelectorAll(${JSON.stringify(selector)})]`;
      return (await window.evaluate(`${elements}.map(({ innerText }) => innerText)`)) as string[];
    },
    async reload() {
      await window.evaluate("(window.isOld = true), void location.reload()");
      await until("!window.isOld");
    },
  };
}

test("a user opens a folder, runs its workflow, answers, and finds the run again after a restart", async () => {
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
  const story = await page.read("[role=log] > *");
  await page.quit();

  page = await openPage();
  await page.click("Look for the treasure");
  await page.shows("The end.");
  assert.deepEqual(await page.read("[role=log] > *"), story);
});

test("a long run shows its output while it goes on, and keeps it when it is stopped", async () => {
  await page.openProject("tea-timer");
  await page.shows("Make a cup of tea");
  await page.click("Run");
  await page.shows("green tea at 75 °C ~");
  await page.click("Cancel");
  await page.shows("Run cancelled.");
  // Its process is still ending; then the host's record takes the place of the page's.
  await page.keepsRun("aborted");
  const shown = await page.read("[role=log] > *");
  assert.match(shown.join("\n"), /green tea at 75 °C ~+\nRun cancelled.$/);
});

test("a conversation answers each message and is still there when the page is loaded again", async () => {
  await page.openProject("rubber-duck");
  await page.write("Message", "My loop never ends.");
  await page.click("Send");
  await page.shows("Quack. What did you expect to happen?");
  await page.write("Message", "It should stop at ten.");
  await page.click("Send");
  await page.shows("Quack. And what happens instead?");
  await page.until(`!document.body.innerText.includes("Cancel")`);
  const messages = await page.read("[role=log] > *");
  assert.equal(messages.length, 4);
  await page.reload();
  await page.write("Message", "Now I see it.");
  assert.deepEqual(await page.read("[role=log] > *"), messages);
});
