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

before(async () => {
  if (inBrowser.skip) return;
  [server, feed, home] = await Promise.all([
    startServer(),
    startBuiltinFeed({ extraBytes: 1024 ** 2, bytesPerSecond: 1 }),
    PageTestHome.create(),
  ]);
  folder = await home.copyExample("treasure");
  const read = (file: string) => readFile(path.join(folder, file), "utf8");
  const files = { "index.ts": await read("index.ts"), "rooms.ts": await read("rooms.ts") };
  cloudProject = await publishProject(server, { name: "Tea", projectType: "workflow", files });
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

const openCloudProject = () =>
  page.evaluate(`location.hash = "#/workspace/server/${cloudProject}"`);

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
