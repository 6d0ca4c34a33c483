import assert from "node:assert/strict";
import { readFile } from "node:fs/promises";
import path from "node:path";
import { after, before, test } from "node:test";
import { inBrowser } from "@orvanta/testing/browser";
import { startBuiltinFeed, type BuiltinFeed } from "@orvanta/testing/builtin-projects";
import { PageTestHome, type TestPage } from "@orvanta/testing/page";
import {
  publishProject,
  startServer,
  type Fault,
  type StandInServer,
} from "@orvanta/testing/server";

let server: StandInServer;
let feed: BuiltinFeed;
let home: PageTestHome | undefined;
let page: TestPage;
/** The project of this machine whose file is saved. */
let folder: string;
let cloudProject: string;
let cloudConversation: string;
let cloudBoard: string;

before(async () => {
  if (inBrowser.skip) return;
  [server, feed, home] = await Promise.all([
    startServer(),
    startBuiltinFeed({ extraBytes: 1024 ** 2, bytesPerSecond: 1 }),
    PageTestHome.create(),
  ]);
  folder = await home.copyExample("treasure");
  const duck = await home.copyExample("rubber-duck");
  const read = (file: string, from = folder) => readFile(path.join(from, file), "utf8");
  const files = { "index.ts": await read("index.ts"), "rooms.ts": await read("rooms.ts") };
  cloudProject = await publishProject(server, { name: "Tea", projectType: "workflow", files });
  cloudConversation = await publishProject(server, {
    name: "Duck",
    projectType: "conversation",
    files: { "index.ts": await read("index.ts", duck) },
  });
  const params = [{ name: "size", type: "string", label: "Size", defaultValue: "small" }];
  cloudBoard = await publishProject(server, {
    name: "Cups",
    projectType: "kanban",
    files: { "index.html": "<p>Tea</p>", "kanban.json": JSON.stringify({ version: 1, params }) },
  });
  page = await home.open({
    env: {
      ...feed.env,
      ORVANTA_DESKTOP_DEFAULT_SERVER_URL: server.url,
      WORKFLOW_LOCAL_SOURCE_MODE: "",
    },
    builtinProjects: { platform: "darwin", arch: "arm64", desktopVersion: "2.0.0" },
  });
  // By itself, the page would give up after half a minute.
  const source = "AbortSignal.timeout = () => new AbortController().signal";
  await page.window.command("Page.addScriptToEvaluateOnNewDocument", { source });
  await page.openProject(folder);
});

after(() => Promise.all([home?.close(), server?.close(), feed?.close()]));

const goHome = () => page.evaluate(`location.hash = "#/home"`);

async function submitSignIn(): Promise<void> {
  await page.click("Sign in");
  await page.write("Email", "you@stand-in.example");
  await page.write("Password", "stand-in");
  await page.click("Sign in");
  await page.shows("Signing in...");
}

const openCloudProject = (id = cloudProject) =>
  page.evaluate(`location.hash = "#/workspace/server/${id}"`);

interface Trouble {
  faults: Record<string, Fault>;
  /** Begins at home, with the server as it should be. */
  enter(): Promise<unknown>;
  /** How the user gets out of it; there is nothing to leave where nothing stands in the way. */
  leave?(): Promise<void>;
}

const SIGNED_OUT: Record<string, Trouble> = {
  "a sign-in without an answer": {
    faults: { "POST /api/auth/login": "hold" },
    enter: submitSignIn,
    leave: () => page.click("Cancel"),
  },
  "a sign-in whose key is never looked at": {
    faults: { "GET /api/workflows": "hold" },
    enter: submitSignIn,
    leave: () => page.press("Escape"),
  },
};

const isBusy = `document.querySelector("dialog[aria-busy]")`;

/** The first press ends the wait, and what was typed is still there; the second one closes the dialog. */
async function cancelTwice(): Promise<void> {
  await page.until(isBusy);
  await page.click("Cancel");
  await page.until(`!${isBusy}`);
  await page.click("Cancel");
}

const SIGNED_IN: Record<string, Trouble> = {
  "a list that never comes": {
    faults: { "GET /api/workflows": 502 },
    async enter() {
      await page.reload();
      await page.click("Cloud");
      await page.shows("The list could not be loaded");
      server.faults.set({ "GET /api/workflows": "hold" });
      await page.click("Retry");
      await page.click("Local");
      await page.click("Open project treasure");
      await page.click("Files");
    },
  },
  "a cloud project without a list": {
    faults: { "GET /api/workflows": "hold" },
    async enter() {
      await openCloudProject();
      await page.reload();
      await page.shows("Opening project");
    },
    leave: () => page.press("Escape"),
  },
  "a cloud project without files": {
    faults: { "GET /api/workflows/:workflowId/files": "hold" },
    async enter() {
      await openCloudProject();
      await page.shows("Opening project");
    },
    leave: () => page.click("Cancel"),
  },
  "a new project that the server doesn't take": {
    faults: { "POST /api/workflows": "hold" },
    async enter() {
      await page.click("New project");
      await page.write("Project name", "Coffee");
      await page.click("Create project");
      await page.shows("Creating...");
    },
    async leave() {
      await page.click("Cancel");
      await page.click("Open local project");
    },
  },
  "a new schedule that the server doesn't take": {
    faults: { "POST /api/workflows/:workflowId/schedules": "hold" },
    async enter() {
      await openCloudProject();
      await page.click("Schedules");
      await page.click("New schedule");
      await page.click("Save schedule");
    },
    leave: cancelTwice,
  },
  "a new document that the server doesn't take": {
    faults: { "POST /api/workflows/:workflowId/knowledge-documents": "hold" },
    async enter() {
      await openCloudProject();
      await page.click("Knowledge base");
      await page.click("New document");
      await page.write("Title", "Pier");
      await page.click("Create");
    },
    async leave() {
      await cancelTwice();
      await page.click("Discard changes");
    },
  },
  "a board's configuration that the server doesn't take": {
    faults: { "PATCH /api/workflows/:workflowId/kanban/configurations/:configurationId": "hold" },
    async enter() {
      await openCloudProject(cloudBoard);
      await page.click("Configuration actions");
      await page.click("Rename");
      await page.write("Configuration name", "Mine");
      await page.click("Save");
    },
    leave: cancelTwice,
  },
  "a new name that the server doesn't take": {
    faults: { "PATCH /api/auth/me": "hold" },
    async enter() {
      await page.click("Settings");
      await page.click("Edit profile");
      await page.write("Display name", "Ada");
      await page.click("Save changes");
    },
    leave: cancelTwice,
  },
  "an assistant whose download has stopped": {
    faults: {},
    async enter() {
      await page.click("Open project treasure");
      await page.click("Developer assistant");
      await page.shows("Preparing the developer assistant");
    },
    leave: () => page.press("Escape"),
  },
};

for (const [name, trouble] of Object.entries({ ...SIGNED_OUT, ...SIGNED_IN })) {
  test(`${name} keeps nobody from their own files`, inBrowser, async () => {
    server.faults.set({});
    await goHome();
    await page.reload();
    await page.shows("Local workspaces");
    if (name in SIGNED_IN && (await isSignedOut())) await page.signIn();
    server.faults.set(trouble.faults);
    await trouble.enter();
    await trouble.leave?.();
    await page.until(`!document.querySelector("dialog[open]")`);
    if (trouble.leave) {
      await goHome();
      await page.click("Open project treasure");
      await page.click("Files");
    }
    await typeInFile(name);
    await page.press("Control+s");
    await untilSaved(name);
  });
}

test("a save that is asked for while a cloud app is made comes afterwards", inBrowser, async () => {
  server.faults.set({ "POST /api/workflows": "hold" });
  await typeInFile("later");
  await page.click("Info");
  await page.click("Create cloud app");
  await page.shows("Creating...");
  await page.press("Control+s");
  await page.click("Cancel");
  await untilSaved("later");
});

const REFUSED_KEY: Record<string, Fault> = {
  "GET /api/auth/me": 401,
  "GET /api/workflows/:workflowId/kanban": 401,
  "POST /api/workflows/:workflowId/run/stream": 401,
  "POST /api/workflows/:workflowId/runs/:runId/user-input/stream": 401,
};

interface CloudWork {
  begin(): Promise<unknown>;
  /** With a key that the server no longer takes. */
  goOn(): Promise<unknown>;
  /** After signing in again. */
  isThere(): Promise<unknown>;
}

const MESSAGE = `document.querySelector("#conversation-default-message")`;

async function typeMessage(text: string): Promise<void> {
  await page.until(MESSAGE);
  await page.evaluate(`${MESSAGE}.focus()`);
  await page.window.command("Input.insertText", { text });
}

const CLOUD_WORK: Record<string, CloudWork> = {
  "a conversation": {
    async begin() {
      await openCloudProject(cloudConversation);
      await typeMessage("It is broken");
      await page.press("Enter");
      await page.shows("What did you expect");
    },
    async goOn() {
      await typeMessage("Some tea");
      await page.press("Enter");
      await page.shows("Some tea");
      await typeMessage("It never comes");
    },
    async isThere() {
      await page.shows("What did you expect");
      await page.shows("Some tea");
      await page.until(`${MESSAGE}.value === "It never comes"`);
      await page.press("Enter");
      await page.shows("And what happens instead?");
    },
  },
  "a run that asks": {
    async begin() {
      await openCloudProject();
      await page.use("main section button", "Run", "element.click()");
      await page.click("cave");
    },
    goOn: () => page.click("Continue"),
    async isThere() {
      await page.click("Continue");
      await page.shows("Something breathes, slowly");
    },
  },
  "a board": {
    async begin() {
      await openCloudProject(cloudBoard);
      await page.click("Files");
    },
    async goOn() {
      await page.click("Preview");
      await page.shows("Could not load Kanban");
    },
    isThere: () => page.until(`document.querySelector("iframe")`),
  },
};

async function beginSignedIn(): Promise<void> {
  server.faults.set({});
  await goHome();
  await page.reload();
  await page.shows("Local workspaces");
  if (await isSignedOut()) await page.signIn();
}

for (const [name, work] of Object.entries(CLOUD_WORK)) {
  test(`${name} outlives the key to its server`, inBrowser, async () => {
    await beginSignedIn();
    await work.begin();
    server.faults.set(REFUSED_KEY);
    await work.goOn();
    await page.use("button", "Sign in", "true");
    server.faults.set({});
    await page.signIn();
    await work.isThere();
  });
}

test(
  "a project whose server stands behind a lost gateway is there when that is back",
  inBrowser,
  async () => {
    await beginSignedIn();
    const project = ["files", "structure", "runs"].map(
      (part) => `/api/workflows/:workflowId/${part}`,
    );
    const addresses = ["/health", "/api/auth/me", ...project];
    server.faults.set(Object.fromEntries(addresses.map((path) => [`GET ${path}`, "gateway 503"])));
    await openCloudProject();
    await page.shows("Server not connected");
    await page.shows("The list could not be loaded");
    server.faults.set({});
    await page.click("Recheck connection");
    await page.shows("Look for the treasure");
    await page.until(`!document.body.innerText.includes("could not be loaded")`);
  },
);

test(
  "whoever turns from a cloud project that still opens to another one gets there",
  inBrowser,
  async () => {
    await beginSignedIn();
    await openCloudProject();
    await page.shows("Look for the treasure");
    server.faults.set({ "GET /api/workflows/:workflowId/files": "hold" });
    await openCloudProject(cloudConversation);
    await page.shows("Opening project");
    await openCloudProject();
    server.faults.set({});
    await page.shows("Look for the treasure");
  },
);

test("a cloud conversation is found again by what was said in it", inBrowser, async () => {
  await beginSignedIn();
  await openCloudProject(cloudConversation);
  await typeMessage("The tea is cold");
  await page.press("Enter");
  await page.shows("What did you expect");
  await page.until(`!document.body.innerText.includes("Running")`);
  await beginSignedIn();
  await page.click("Cloud");
  await page.click("Open recent task The tea is cold");
  await page.shows("What did you expect");
  await page.write("Message", "It is bitter");
  await page.press("Enter");
  await page.shows("what happens instead");
  const closedLogs = `document.querySelectorAll("[aria-label='Show Logs']")`;
  await page.until(`${closedLogs}.length === 2`);
  await page.evaluate(`${closedLogs}[1].click()`);
  await page.until(`${closedLogs}.length === 1`);
  await page.reload();
  await page.shows("what happens instead");
  await goHome();
  await page.click("Local");
});

test(
  "a page that can't be drawn says so, and leaves a way back to local work",
  inBrowser,
  async () => {
    await beginSignedIn();
    await page.evaluate(`String.prototype.normalize = () => { throw new Error("odd"); }`);
    await page.write("Search", "treasure");
    await page.shows("Orvanta could not be shown");
    await page.click("Sign out");
    await page.click("Open project treasure");
    await goHome();
    assert.equal(await isSignedOut(), true);
  },
);

const isSignedOut = () =>
  page.evaluate(`document.querySelector("footer").innerText.includes("Sign in")`);

async function typeInFile(text: string): Promise<void> {
  await page.click("index.ts");
  await page.until(`document.querySelector(".monaco-editor .view-line")`);
  await page.evaluate(
    `document.querySelector(".monaco-editor").querySelector("textarea, .native-edit-context").focus()`,
  );
  await page.window.command("Input.insertText", { text: `//${text} ` });
}

/** Until the editor's text lies on the disk, the window doesn't let itself be loaded again. */
async function untilSaved(text: string): Promise<void> {
  await page.shows("Changes saved");
  assert.ok((await readFile(path.join(folder, "index.ts"), "utf8")).includes(text));
}
