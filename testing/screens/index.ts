/** Every screen of the application, in the order in which a user could come to it. */
import { startBuiltinFeed, type BuiltinFeed } from "@orvanta/testing/builtin-projects";
import { PageTestHome, type TestPage } from "@orvanta/testing/page";
import { startServer } from "@orvanta/testing/server";
import { loadCurrentDesktopReleaseNotesByLocale } from "../../desktop/host/updates/release-notes.ts";
import packageJson from "../../package.json" with { type: "json" };
import { buildTool } from "../../scripts/build-tool.ts";
import { root } from "../../scripts/is-outdated.ts";

/** The account on the stand-in server. */
const OWNER = "mira@harbour.example";
/**
 * The server is started with this password and the sign-in types it, so both have to use the one
 * constant.
 */
const PASSWORD = "stand-in";

/**
 * The home screen takes these up in this order. Later screens open hailstones, treasure and
 * rubber-duck by name from the home page, so without one of those here they would wait in vain and
 * fail.
 */
const EXAMPLES = ["hailstones", "tea-timer", "treasure", "rubber-duck"];

/** Without them, every upload is asked about. */
const UPLOAD_RULES = { ".workflowignore": "tests" };

/**
 * Its table tells the knowledge screen that the document has been drawn; a text without one would
 * make that wait fail.
 */
const DOCUMENT = `# Oven times

Rye bakes for **55 minutes**, wheat for 40.

| Bread | Minutes |
| ----- | ------: |
| Rye   |      55 |
| Wheat |      40 |

> Never open the door before the crust is set.
`;

/** A conversation that fails. */
const LOST = `export const executor = workflow.defineExecutor({
  projectType: "conversation",
  conversation: { defaultInput: { enabled: true } },
  workflow: workflow.defineWorkflow({
    name: "lost",
    run() {
      throw new Error("The duck has flown away.");
    },
  }),
  createInput: () => "",
});
`;

/**
 * visitScreens creates both and ends them. A screen may use them but must not close them, as those
 * after it go on with the same two.
 */
interface Peers {
  home: PageTestHome;
  feed: BuiltinFeed;
}

/** How a user gets to each of them; one after the other, so that each may go on from the one before. */
export const SCREENS: Record<string, (page: TestPage, peers: Peers) => Promise<void>> = {
  "release-notes": (page) => page.shows("Got it"),
  async "home-empty"(page) {
    await page.click("Got it");
    await page.until(`!document.querySelector("dialog")`);
    await page.shows("No local workspaces");
  },
  async "home-cloud"(page) {
    await page.click("Cloud");
    await page.shows("Sign in to view cloud projects");
  },
  async home(page) {
    await page.click("Local");
    for (const example of EXAMPLES) {
      page.pickExample(example);
      await page.click("Open folder");
      // Each project has to be listed before the next folder is picked, so that two openings never
      // overlap.
      await page.until(`document.querySelector("[aria-label='Open project ${example}']")`);
    }
  },
  async "run-new"(page) {
    await openProject(page, "hailstones");
    await page.shows("No run history");
  },
  async run(page) {
    // `click` would also take a label, a tab or a link whose name begins with "Run"; this selector
    // leaves only an enabled button inside a form.
    await page.use("form button:enabled", "Run", "element.click()");
    await page.shows("highest 88");
  },
  async "run-logs"(page) {
    await page.click("Show Logs");
    await page.write("Search diagnostics", "stone");
    await page.shows("1/");
  },
  async "run-diagram"(page) {
    await page.click("Show Diagram");
    await page.shows("Run for loop");
  },
  async "run-step"(page) {
    await page.use("button[data-kind]", "Run for", "element.click()");
    await page.shows("Runtime trace");
  },
  async "run-question"(page) {
    // From here until conversation opens another project, treasure stays open: the schedule, the
    // document, the files and the terminal in between are all reached from it.
    await openProject(page, "treasure");
    await page.use("form button:enabled", "Run", "element.click()");
    await page.shows("Continue run");
  },
  async schedules(page) {
    await page.click("Schedules");
    await page.shows("No schedules yet");
  },
  async "schedule-editor"(page) {
    await page.click("New schedule");
    await page.shows("Next 5 runs");
  },
  async schedule(page) {
    await page.click("Save schedule");
    await page.until(`!document.querySelector("dialog")`);
    await page.shows("No triggers yet");
  },
  async knowledge(page) {
    await page.click("Knowledge base");
    await page.click("New document");
    await page.write("Title", "Oven times");
    await page.write("Markdown", DOCUMENT);
    await page.click("Create");
    // Both must hold: the dialog is gone, and the table from DOCUMENT stands in the page.
    await page.until(`!document.querySelector("dialog") && document.querySelector("table")`);
  },
  async info(page) {
    await page.click("Info");
    await page.shows("README preview");
  },
  async files(page) {
    await page.click("Files");
    await page.click("index.ts");
    await page.until(`document.querySelector(".monaco-editor .view-line")`);
  },
  async terminal(page) {
    await page.click("Terminal");
    // Inserted text goes to whatever has the focus, so the terminal's own textarea must have it
    // before anything is typed.
    await page.until(`document.activeElement.matches(".xterm textarea")`);
    await page.shows("Running");
    await page.window.command("Input.insertText", { text: "ls -l --color=always" });
    await page.press("Enter");
    await page.until(`document.querySelector(".xterm-rows").innerText.includes("package.json")`);
  },
  async conversation(page) {
    await openProject(page, "rubber-duck");
    await page.write("Message", "My loop never ends.");
    await page.click("Send");
    await page.shows("Quack");
  },
  async "key-values"(page) {
    await page.click("KV data");
    await page.shows("conversation.state");
  },
  async board(page, { home }) {
    await page.evaluate(`location.hash = "#/home"`);
    // The method of the page takes a new folder in through the picker, while the function below
    // opens a project that is already listed. The copy's path is absolute, so resolving it against
    // the examples folder leaves it as it is.
    await page.openProject(await home.copyExample("styled-board", UPLOAD_RULES));
    await page.until(`document.querySelector("[data-state=ready] iframe")`);
  },
  async assistant(page) {
    await page.click("Developer assistant");
    await page.write("Message", `kanban.configuration.create {"name": "Night shift"}`);
    await page.click("Send");
    await page.shows("createdConfigurationId");
  },
  async "assistant-links"(page) {
    await page.click("Info");
    await page.click("Manage links");
    await page.shows("Manual links");
  },
  async "sign-in"(page) {
    await page.evaluate(`location.hash = "#/home"`);
    await page.click("Sign in");
    await page.shows("Account login");
  },
  async "settings-account"(page) {
    // Goes on in the dialog that sign-in left open. As `use` looks only in the last open dialog,
    // "Sign in" now means the button in there and not the one on the page.
    await page.write("Email", OWNER);
    await page.write("Password", PASSWORD);
    await page.click("Sign in");
    await page.until(`!document.querySelector("dialog")`);
    await page.click("Settings");
    await page.shows("Sign out");
  },
  async "settings-profile"(page) {
    await page.click("Edit profile");
    await page.shows("Save changes");
  },
  async settings(page) {
    // Leaves the profile editor that the screen before has left open.
    await page.press("Escape");
    await page.click("Appearance");
    await page.shows("Choose the Desktop interface theme");
  },
  async "settings-ai"(page) {
    await page.click("System AI configuration");
    await page.shows("Subscribed plans");
  },
  async "settings-builtin"(page, { feed }) {
    feed.bytesPerSecond = 1_000_000;
    await page.click("Built-in projects");
    await page.click("Install");
    // Without a bar the value is undefined, and `undefined > 40` is false, so the wait goes on.
    // The feed is slowed first to leave time for Pause: at 1,000,000 bytes a second, its 4,000,000
    // extra bytes alone take about four seconds.
    await page.until(`document.querySelector("[role=progressbar]")?.ariaValueNow > 40`);
    await page.click("Pause");
    await page.shows("Download paused at");
  },
  async "settings-system"(page) {
    await page.click("System preferences");
    await page.shows("Current version");
  },
  async publish(page, { home }) {
    await page.evaluate(`location.hash = "#/home"`);
    // Its package gets an id.
    await page.openProject(await home.copyExample("postcard", UPLOAD_RULES));
    // The release dialog stays open on purpose: server-schedule begins by submitting it.
    await startPublishing(page);
  },
  async "server-schedule"(page) {
    await publishAndOpen(page, "postcard");
    await page.click("Schedules");
    await page.click("New schedule");
    await page.click("Save schedule");
    await page.until(`!document.querySelector("dialog")`);
    await page.shows("Version 0.0.1");
  },
  async "server-board"(page) {
    await page.evaluate(`location.hash = "#/home"`);
    await page.click("Local");
    // Opens the copy that the board screen took in earlier. Local has to be chosen first, because
    // publishAndOpen left the home page on Cloud.
    await openProject(page, "styled-board");
    await startPublishing(page);
    await publishAndOpen(page, "styled-board");
    await page.until(`document.querySelector("[data-state=ready] iframe")`);
  },
  async "new-project"(page) {
    await page.evaluate(`location.hash = "#/home"`);
    await page.click("Local");
    await page.click("New project");
    await page.shows("Example projects");
  },
  async "join-project"(page) {
    await page.press("Escape");
    await page.click("Cloud");
    await page.click("Join project");
    await page.shows("Invitation link");
  },
  async "run-writing"(page) {
    await page.press("Escape");
    await page.click("Local");
    await page.openProject("turnstile");
    // Far more than the 40 visitors waited for, so that the run is still writing when it is shown.
    // The next screen begins with Cancel.
    await page.write("How many come in?", "99999");
    await page.use("form button:enabled", "Run", "element.click()");
    await page.shows("visitor 40!");
  },
  async "conversation-failed"(page, { home }) {
    await page.click("Cancel");
    await page.evaluate(`location.hash = "#/home"`);
    await page.openProject(
      await home.copyExample("conversation-round-output", { "index.ts": LOST }),
    );
    await page.write("Message", "Are you there?");
    await page.click("Send");
    await page.shows("flown away");
  },
};

/**
 * The project must already be listed under the tab that is chosen, Local or Cloud; this function
 * does not switch between them. Names are compared by their beginning, so of several that match,
 * the first is opened.
 */
async function openProject(page: TestPage, example: string): Promise<void> {
  await page.evaluate(`location.hash = "#/home"`);
  await page.click(`Open project ${example}`);
  await page.until(`!document.querySelector("dialog")`);
}

/**
 * Expects the project to be open, and stops with the release dialog in view so that the screen can
 * be visited before publishAndOpen submits it.
 */
async function startPublishing(page: TestPage): Promise<void> {
  await page.click("Info");
  await page.click("Create cloud app");
  await page.shows("Cloud app created");
  await page.click("Publish");
  await page.shows("Release log");
}

/** Ends what was started, and goes to what stands on the server then. */
async function publishAndOpen(page: TestPage, example: string): Promise<void> {
  // Only an enabled submit button counts, so this waits until the form can be sent. Done is then
  // waited for in the same way, and only after it does the page go to Cloud.
  await page.use("dialog [type=submit]:enabled", "Publish", "element.click()");
  await page.click("Done");
  await page.evaluate(`location.hash = "#/home"`);
  await page.click("Cloud");
  await openProject(page, example);
}

/**
 * Goes through all of them in one window. The application runs as it is, in a home of its own that is filled with
 * a few of the examples.
 */
export async function visitScreens(
  visit: (screen: string, page: TestPage) => Promise<void>,
): Promise<void> {
  // `await using` ends these in reverse order when the function is left, the feed before the
  // server. Both come after the `finally` below, so the application is closed while what it talks
  // to is still running.
  await using server = await startServer({ password: PASSWORD });
  await using feed = await startBuiltinFeed({ extraBytes: 4_000_000 });
  await buildTool();
  const home = await PageTestHome.create();
  try {
    const page = await home.open({
      env: {
        ORVANTA_DESKTOP_DEFAULT_SERVER_URL: server.url,
        ...feed.env,
        WORKFLOW_LOCAL_SOURCE_MODE: "", // It would take built-in projects from their sources.
      },
      // Not every system is offered all of them.
      builtinProjects: { platform: "darwin", arch: "arm64" },
      updates: {
        releaseNotes: await loadCurrentDesktopReleaseNotesByLocale(packageJson.version, root),
      },
    });
    // Entries come in the order in which they are written, which the screens depend on. A key that
    // is a whole number, such as "404", would be moved to the front. One that fails ends the whole
    // tour, as the next would start from the wrong place.
    for (const [screen, show] of Object.entries(SCREENS)) {
      // Set again each time, so that a visit may change the size without affecting the screens
      // after it.
      await page.resize(1440, 900);
      await show(page, { home, feed });
      await visit(screen, page);
    }
  } finally {
    await home.close();
  }
}
