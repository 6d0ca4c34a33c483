/*
 * Drives the desktop page against a test server through three stories about cloud projects: input
 * kept across a new version, a pasted picture that is still uploading, and a conversation
 * continued elsewhere. The tests share one server and one signed-in page, and their order counts:
 * the later two begin with Back, so they need the project that the test before left open. Each
 * publishes a small project whose output tells what input it got, and looks for that output on the
 * page.
 */
import { after, before, test } from "node:test";
import { inBrowser } from "@orvanta/testing/browser";
import { controlOf, PageTestHome, type TestPage } from "@orvanta/testing/page";
import { publishProject, startServer, type StandInServer } from "@orvanta/testing/server";
import { createApiClient } from "../../server/index.ts";

let server: StandInServer;
let home: PageTestHome | undefined;
let page: TestPage;

before(async () => {
  // Where the browser tests are skipped, server and home stay undefined, which is why the closing
  // hook reaches for them with optional calls.
  if (inBrowser.skip) return;
  [server, home] = await Promise.all([startServer(), PageTestHome.create()]);
  // The page needs the server's address in its environment, so it opens only after the server has
  // started.
  page = await home.open({ env: { ORVANTA_DESKTOP_DEFAULT_SERVER_URL: server.url } });
  await page.signIn();
});

after(() => Promise.all([home?.close(), server?.close()]));

/** Its runs say what they were given. */
const writeBakery = (grain: string) => `
const teller = workflow.createOutputNode({ name: "says", format: (input) => JSON.stringify(input) });
const bake = workflow.defineWorkflow({
  name: "bake",
  async run(input, context) {
    await workflow.runNode(teller, input, context);
    return { errCode: 0, errMessage: "" };
  },
});
export const executor = workflow.defineExecutor({
  projectType: "workflow",
  defaultEntrypoint: "bake",
  entrypoints: [
    workflow.defineEntrypoint({
      id: "bake", title: "Bake", workflow: bake, createInput: ({ paramValues }) => paramValues,
      params: [
        { name: "${grain}", flag: "--${grain}", label: "Grain", defaultValue: "ground" },
        { name: "customer", flag: "--customer", label: "Customer" },
      ],
    }),
  ],
});`;

test(
  "whoever comes back to a cloud project goes on with its newest version, and with what they have entered",
  inBrowser,
  async () => {
    const publish = (grain: string, id?: string) =>
      publishProject(server, {
        id,
        name: "Bakery",
        projectType: "workflow",
        files: { "index.ts": writeBakery(grain) },
      });
    const id = await publish("wheat");
    await page.click("Cloud");
    await page.click("Open project Bakery");
    await page.write("Customer", "Mia");
    // The same id makes this a newer version of the project that is open on the page. Its first
    // parameter is now rye instead of wheat, while customer is in both.
    await publish("rye", id);
    await page.click("Back");
    await page.click("Open project Bakery");
    await page.until(`${controlOf("Customer")}?.value === "Mia"`);
    await page.use("form footer > button", "Run", "element.click()");
    // rye comes with its default, ground, wheat is gone, and Mia was entered before the new
    // version came. The expected text is JSON, so the order of the keys counts too.
    await page.shows(JSON.stringify({ rye: "ground", customer: "Mia" }));
  },
);

/** It tells how many pictures come with a message. */
const ALBUM = `
const teller = workflow.createOutputNode({ name: "says" });
const look = workflow.defineWorkflow({
  name: "look",
  async run({ message, images }, context) {
    await workflow.runNode(teller, message + ": " + (images ? JSON.parse(images).length : "none"), context);
    return { errCode: 0, errMessage: "" };
  },
});
export const executor = workflow.defineExecutor({
  projectType: "conversation",
  conversation: { defaultInput: { enabled: true, attachments: { images: true } } },
  workflow: look,
  params: [{ name: "message", flag: "--message" }, { name: "images", flag: "--images", type: "file", multiple: true }],
  createInput: ({ paramValues }) => paramValues,
});`;

test(
  "a message goes with the picture that was just added to it, whatever is in sight by then",
  inBrowser,
  async () => {
    // The route whose answers the test bends through server.faults; an empty object there lifts
    // the fault again.
    const UPLOAD = "POST /api/workflows/:workflowName/files";
    const files = { "index.ts": ALBUM };
    await publishProject(server, { name: "Album", projectType: "conversation", files });
    await page.click("Back");
    await page.click("Open project Album");
    const send = async (text: string) => {
      await page.hears("button", "Send"); // The answer before has ended.
      await page.write("Message", text);
      // The paste is dispatched on the focused element, so the message field has to be written to
      // first.
      await page.evaluate(`(() => {
        const clipboardData = new DataTransfer();
        clipboardData.items.add(new File(["..."], "screen.png", { type: "image/png" }));
        const paste = new ClipboardEvent("paste", { clipboardData, bubbles: true, cancelable: true });
        document.activeElement.dispatchEvent(paste);
      })()`);
      // Enter follows the paste at once, without waiting for the upload.
      await page.press("Enter");
    };
    server.faults.set({ [UPLOAD]: "hold" });
    await send("Sea");
    // The upload has to be under way before the page turns to Files, or the test would not show
    // that a waiting message survives the change of view.
    await page.until(`document.querySelector("form footer [aria-busy]")`);
    await page.click("Files");
    // Lifted while Files is in sight, so the message has to get away without its field being
    // shown.
    server.faults.set({});
    await page.click("Run");
    await page.shows("Sea: 1");

    // This time the upload fails instead of waiting, and the page has to say so.
    server.faults.set({ [UPLOAD]: "gateway 503" });
    await send("Hills");
    await page.shows("503");
    server.faults.set({});
    // A second Enter sends the text without the picture: images is empty, so the workflow says
    // none rather than 1.
    await page.press("Enter");
    await page.shows("Hills: none");
  },
);

test(
  "what was said on another machine is there, whichever way one comes back to the conversation",
  inBrowser,
  async () => {
    const files = { "index.ts": ALBUM };
    const id = await publishProject(server, { name: "Log", projectType: "conversation", files });
    await page.click("Back");
    await page.click("Open project Log");
    await page.until(`document.querySelector("#conversation-default-message")`);
    await page.write("Message", "Rain");
    await page.press("Enter");
    await page.shows("Rain: none");

    // A second client with the same key plays the other machine.
    const elsewhere = createApiClient(server.url, server.apiKey);
    const { data = [] } = await elsewhere.listRuns(id);
    // The run that Rain started tells which conversation it belongs to. say passes that id along,
    // so that Sun and Wind join the conversation.
    const conversationId = String(data[0]!["conversationId"]);
    const say = (text: string) =>
      elsewhere.runStream(id, "latest", ["--message", text], {}, { conversationId });
    await say("Sun");
    await page.click("Back");
    await page.click("Open project Log");
    await page.shows("Sun: none");
    // Sun was said before the project was opened again; Wind is said while the page is already in
    // it, and has to show after a turn to a new conversation and back.
    await say("Wind");
    await page.click("New conversation");
    await page.click("Rain");
    await page.shows("Wind: none");
  },
);
