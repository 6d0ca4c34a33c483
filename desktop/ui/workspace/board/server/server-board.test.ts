import assert from "node:assert/strict";
import { readFile } from "node:fs/promises";
import path from "node:path";
import { after, before, describe, test } from "node:test";
import { setTimeout as pause } from "node:timers/promises";
import { inBrowser } from "@orvanta/testing/browser";
import { controlOf, PageTestHome, PATIENCE_MS, type TestPage } from "@orvanta/testing/page";
import { publishProject, startServer, type StandInServer } from "@orvanta/testing/server";
import { createApiClient, readApiData, type ApiClient } from "../../../server/index.ts";

/** What the board writes of itself: nobody else can look into its frame. */
const BOARD = `<!doctype html>
<script type="module">
  const { kv, dataSources, getConfiguration, getRuntimeLocale } = orvantaKanban;
  let { size } = getConfiguration().params;
  addEventListener("orvanta:kanban-configuration-change", ({ detail }) => {
    size = detail.params.size;
    void kv.setValue("shown", size);
  });
  addEventListener("beforeunload", async () => {
    await kv.getValue("last");
    for (const end = Date.now() + 50; Date.now() < end; );
    await Promise.all(["begun", size].map((text) => kv.setValue("typed", text)));
    await kv.setValue("last", await kv.getValue("typed"));
  });
  await kv.setValue("locale", await getRuntimeLocale());
  await kv.setValue("refusal", await dataSources.kv.getValue("tea", "pot:size").catch(({ code }) => code));
  dataSources.kv.subscribe("tea", async () =>
    kv.setValue("cups", await dataSources.kv.getValue("tea", "cup:count")));
</script>`;

/**
 * Source text of the workflow whose data the board reads. Each run adds one to "cup:count",
 * counting from 0, so the stored number is the number of runs so far.
 */
const TEA = `
  const show = workflow.createOutputNode({ name: "shown" });
  const main = workflow.defineWorkflow({
    name: "main",
    run: async (args, context) => {
      await context.kv.workflow.updateValue("cup:count", (count) => Number(count ?? 0) + 1);
      await workflow.runNode(show, "Poured", context);
      return { errCode: 0, errMessage: "" };
    },
  });
  export const executor = workflow.defineExecutor({
    projectType: "workflow",
    defaultEntrypoint: "main",
    entrypoints: [
      workflow.defineEntrypoint({
        id: "main", title: "Main", workflow: main, createInput: ({ args }) => args,
      }),
    ],
  });`;

describe("the board of a server project", inBrowser, () => {
  let server: StandInServer;
  let client: ApiClient;
  let home: PageTestHome;
  let page: TestPage;
  let tea: string;
  let board: string;

  before(async () => {
    server = await startServer();
    client = createApiClient(server.url, server.apiKey);
    tea = await publishProject(server, {
      name: "tea",
      projectType: "workflow",
      files: { "index.ts": TEA },
    });
    // The board asks for two prefixes, but the grant below gives it "cup:" alone. So it can read
    // "cup:count", while its read of "pot:size" is refused.
    const source = {
      id: "tea",
      kind: "workflow-kv",
      projectId: tea,
      keyPrefixes: ["cup:", "pot:"],
    };
    // The tests type into the size. The colour is there to be changed from elsewhere.
    const size = { name: "size", type: "string", label: "Size", defaultValue: "small" };
    const colour = { name: "colour", type: "string", label: "Colour", defaultValue: "blue" };
    board = await publishProject(server, {
      name: "cups",
      projectType: "kanban",
      files: {
        "index.html": BOARD,
        "kanban.json": JSON.stringify({ version: 1, params: [size, colour] }),
      },
      packageJson: { orvanta: { projectType: "kanban", kanban: { dataSources: [source] } } },
    });
    await client.setDataSourceGrant(tea, board, ["cup:"]);

    home = await PageTestHome.create();
    page = await home.open({ env: { ORVANTA_DESKTOP_DEFAULT_SERVER_URL: server.url } });
    await page.signIn();
    await page.click("Cloud");
    await page.click("Open project cups");
  });
  after(async () => {
    await home.close();
    await server.close();
  });

  // Asks every 50 milliseconds until the value is as meant or PATIENCE_MS is over. A key without a
  // value counts as not stored yet, so isMeant is not called with undefined. The failure names the
  // value seen last.
  async function untilStored(key: string, isMeant: (value: any) => boolean): Promise<void> {
    const call = { requestId: "test", operation: "kv.getValue", input: { key } } as const;
    let value: unknown;
    for (const end = Date.now() + PATIENCE_MS; Date.now() < end; await pause(50)) {
      value = (await client.invokeKanbanBridge(board, "draft", call)).data;
      if (value !== undefined && isMeant(value)) return;
    }
    assert.fail(`The board has stored no such "${key}": ${JSON.stringify(value)}`);
  }

  // Raises the cup count by one. The run is over when this settles, but the board may not have
  // heard of it yet.
  async function pour(): Promise<void> {
    assert.equal((await client.run(tea, "latest", [])).errCode, 0);
  }

  test("works with the server's data, and learns of failures no more than that there were some", async () => {
    await untilStored("locale", (locale) => locale === "en");
    // This is the code that the board caught when it read outside its grant. It does not say that
    // a grant was the reason.
    await untilStored("refusal", (code) => code === "KANBAN_BRIDGE_SERVER_ERROR");
  });

  test("keeps what was typed before it was left", async () => {
    // A server far away hears of it when the board is open again.
    await page.evaluate(`{
      const send = fetch;
      const wait = (ms) => new Promise((resolve) => setTimeout(resolve, ms));
      let isFirstRead = true;
      window.fetch = async (address, options) => {
        if (options?.method === "PATCH") await wait(500);
        if (isFirstRead && /getValue.*"last"/.test(options?.body)) {
          isFirstRead = false;
          await wait(1200);
        }
        if (options?.body?.includes('"begun"')) await wait(300);
        return send(address, options);
      };
    }`);
    await page.write("Size", "large");
    // The page must know the new size before it is left, as its farewell stores the size that it
    // knows.
    await untilStored("shown", (size) => size === "large");
    // Leaving makes the page read "last", which takes 1200 milliseconds here, longer than
    // SILENT_FAREWELL_MS. It then writes "begun" and "large" to one key without waiting between
    // them, and copies that key to "last". The write of "begun" is held up by 300 milliseconds, so
    // "last" becomes "large" only if the writes of the page keep their order.
    await page.click("Files");
    await untilStored("last", (size) => size === "large");
    await page.click("Preview");
    await page.until(`document.querySelector("textarea, input[type=text]")?.value === "large"`);
    // The page that was left must be gone by now, with the new one alone in the document.
    await page.until("document.querySelectorAll('iframe').length === 1");
  });

  test("is not left without a question while a setting could not be saved", async () => {
    const address = "/api/workflows/:workflowId/kanban/configurations/:configurationId";
    server.faults.set({ [`PATCH ${address}`]: 503 });
    await page.write("Size", "huge");
    // Waits until the failure is known. A click before that would leave while the save is still
    // under way.
    await page.shows("This fails with 503");
    await page.click("Files");
    await page.shows("Discard unsaved board settings?");
    await page.click("Keep editing");
    server.faults.set({});
    await page.write("Size", "vast");
    // This tells only that the board's page has heard of the size. That the server has taken it
    // shows when the message of the failure goes.
    await untilStored("shown", (size) => size === "vast");
    await page.until(`!document.body.innerText.includes("This fails with 503")`);
    // No question may come up now: it would keep the page from leaving, and the next click would
    // not bring the preview back.
    await page.click("Files");
    await page.click("Preview");
    await page.until(`${controlOf("Size")}.value === "vast"`);
  });

  test("leaves alone what another device has changed in the same configuration", async () => {
    const read = async () => readApiData(await client.getKanbanWorkspace(board, "draft"));
    const [configuration] = (await read()).configurations;
    const { id, values } = configuration!;
    // Changes the colour behind the back of the open page, which still holds the values from
    // before.
    const change = { target: "draft", values: { ...values, colour: "red" } };
    readApiData(await client.patchKanbanConfiguration(board, id, change));
    // A second configuration, so that one is left when the first is deleted below.
    readApiData(await client.createKanbanConfiguration(board, "draft"));
    // Keeps the frame itself, to see later whether it is still the same one. The void keeps the
    // element out of the answer.
    await page.evaluate("void (window.frameThen = document.querySelector('iframe'))");
    await page.write("Size", "huge");
    await page.until(`document.body.innerText.includes("Saved")`);
    await page.until(`${controlOf("Colour")}.value === "red"`);
    const saved = (await read()).configurations.find((one) => one.id === id);
    // Both changes must be there. A page that sent all the values it knew would have put the old
    // colour back.
    assert.deepEqual(saved?.values, { size: "huge", colour: "red" });
    assert.ok(await page.evaluate("frameThen.isConnected"));

    readApiData(await client.deleteKanbanConfiguration(board, "draft", id));
    // The page still shows the configuration that has just been deleted. After this write it has
    // to turn to one that is left and come to rest as saved.
    await page.write("Size", "lost");
    await page.until(`document.querySelector("[aria-haspopup=listbox]").innerText === "配置 1"`);
    await page.until(`document.body.innerText.includes("Saved")`);
  });

  test("hears of new data at once, also after the connection was lost", async () => {
    await pour();
    await untilStored("cups", (count) => count === 1);
    server.dropConnections();
    await page.shows("subscription was interrupted");
    // This run may fall into the pause before the stream is opened again. The count reaches 2 only
    // if the next stream makes up for what was missed.
    await pour();
    await untilStored("cups", (count) => count === 2);
  });

  test("gets a new page before the address of the old one expires", async () => {
    // It is renewed after a few seconds, in which a busy machine may not even load the first one.
    server.setPreviewLifetime(65_000);
    await page.click("Files");
    // Looks every 10 milliseconds for the first frame, and starts before the click: the frame
    // could be replaced before a later question from the test arrives.
    await page.evaluate(`void (function noteFrame() {
      window.frameThen = document.querySelector("[data-state] iframe");
      if (!frameThen) setTimeout(noteFrame, 10);
    })()`);
    await page.click("Preview");
    // With 65 seconds to live and a lead of 60, the renewal is due after about 5 seconds. The
    // first frame then leaves the document.
    await page.until("frameThen && !frameThen.isConnected");
    // From here on an address lasts an hour, so no further renewal disturbs what follows.
    server.setPreviewLifetime(60 * 60_000);
    await pour();
    // The third run since the start. The new page has to hear of it as the old one did.
    await untilStored("cups", (count) => count === 3);
  });

  test("keeps its page while somebody is at work there, also when its address has expired", async () => {
    // Leaves the board and comes back, which gives a new page, and waits until that page is ready.
    const openAnew = async () => {
      await page.click("Files");
      await page.click("Preview");
      await page.until("document.querySelector('[data-state=ready]')");
    };
    await openAnew();
    // So does a press on a frame that is still to be drawn: it is one in the page, which hands the keyboard on.
    await page.evaluate(`(window.frameThen = document.querySelector("iframe")).focus()`);
    // Keeps the stream from coming back by itself, so that the warning is still there when Retry
    // is clicked.
    server.faults.set({ "GET /api/workflows/:workflowId/kanban/data-source-revisions": 503 });
    server.dropConnections();
    await page.shows("subscription was interrupted");
    await page.click("Retry");
    server.faults.set({});
    await page.until(`!document.body.innerText.includes("subscription was interrupted")`);
    // The selector matches only if the old frame still stands within the view that is ready: the
    // retry has not replaced it.
    assert.ok(await page.evaluate("frameThen.matches('[data-state=ready] *')"));

    // However long it takes until somebody is at work, the address is not renewed before.
    server.setPreviewLifetime(65_000);
    // Lets the first request for the board through and answers the later ones with 503 until
    // isServerBack is set. So the board opens, but its renewal fails.
    await page.evaluate(`{
      const send = fetch;
      let isOpen = false;
      window.fetch = async (address, options) => {
        if (!String(address).includes("/kanban?")) return send(address, options);
        if (isOpen && !window.isServerBack) return new Response("", { status: 503 });
        isOpen = true;
        return send(address, options);
      };
    }`);
    await openAnew();
    // Until the browser has drawn the frame in its place, a press there is none in it.
    const isAtWork = `document.activeElement.matches("iframe")`;
    for (; !(await page.evaluate(isAtWork)); await pause(50)) await page.drag("iframe");
    // Moves the clock on by 600 seconds, far beyond the 65 that the address has, so that a failed
    // renewal counts as expired. Timers already set are not moved by this.
    await page.evaluate(`{
      window.frameThen = document.querySelector("iframe");
      // The address has expired long ago.
      const { now } = Date;
      Date.now = () => now() + 600_000;
    }`);
    await page.shows("Failed to renew");
    // Set before the server is back, so that the retry gets an address that lasts.
    server.setPreviewLifetime(60 * 60_000);
    await page.evaluate("void (window.isServerBack = true)");
    await page.click("Retry");
    await page.until(`!document.body.innerText.includes("Failed to renew")`);
    assert.ok(await page.evaluate("frameThen.matches('[data-state=ready] *')"));
  });

  test("saves when it is left what a server that is back would not take before", async () => {
    const folder = await home.copyExample("task-board");
    const files: Record<string, string> = {};
    for (const name of ["index.html", "board-state.js", "board-storage.js"]) {
      files[name] = await readFile(path.join(folder, name), "utf8");
    }
    // The added script makes the frame's inside reachable by messages: it tells the parent each
    // change of the status, and on "drag" it drops the second card on the first column.
    files["index.html"] += `<script>{
      const status = document.querySelector("#status");
      const tell = () => parent.postMessage(status.dataset.state, "*");
      new MutationObserver(tell).observe(status, { attributes: true });
      // A browser without a screen may end, or hang, when a mouse drags something in this frame.
      addEventListener("message", ({ data }) => {
        if (data !== "drag") return;
        const drag = { bubbles: true, dataTransfer: new DataTransfer() };
        document.querySelectorAll(".card")[1].dispatchEvent(new DragEvent("dragstart", drag));
        document.querySelector(".column").dispatchEvent(new DragEvent("drop", drag));
      });
    }</script>`;
    // Replaces the shared variable, so that untilStored reads from this project.
    board = await publishProject(server, { name: "tasks", projectType: "kanban", files });
    await page.click("Back to previous page");
    // Keeps only the latest message, whichever it is, so each status is waited for before the next
    // step.
    await page.evaluate("void addEventListener('message', ({ data }) => (window.told = data))");
    await page.click("Open project tasks");
    await page.until("told === 'saved'");

    // Every request over the bridge now fails, also the one that stores the moved card.
    server.faults.set({ "POST /api/workflows/:workflowId/kanban/bridge": 503 });
    await page.evaluate(`document.querySelector("iframe").contentWindow.postMessage("drag", "*")`);
    await page.until("told === 'error'");
    // The page is not told that the server is back. Leaving it is what has to bring about another
    // save.
    server.faults.set({});
    await page.click("Back to previous page");
    // The second task must have the status of the first column, though its save had failed before
    // the board was left.
    await untilStored("kanban.board-state.v1:default", ({ tasks }) => tasks[1].status === "todo");
  });
});
