/*
 * Drives the real window in a browser against a local server and publishes example projects
 * through the dialog, from the first release to a board that carries another project with it. The
 * tests run in order and build on each other: they share one home folder, one server and one
 * `page`, and later ones expect the projects, versions and even the open dialog that earlier ones
 * left. The server stops at each bundling step until `goOn` releases it, so a test can look at the
 * window, close it or break the connection at a known point. Every held step therefore needs its
 * own `goOn`, or the next test starts with a stale one.
 */
import assert from "node:assert/strict";
import { readFile, rm, writeFile } from "node:fs/promises";
import path from "node:path";
import { after, before, describe, test } from "node:test";
import { setTimeout as pause } from "node:timers/promises";
import { inBrowser } from "@orvanta/testing/browser";
import { PageTestHome, type TestPage } from "@orvanta/testing/page";
import { publishProject, startServer, type StandInServer } from "@orvanta/testing/server";
import { createApiClient } from "../../server/index.ts";

/**
 * Lacks the `projectId` on purpose: the board test reads it from the package file of the copied
 * project and adds it there.
 */
const SOURCE = { id: "stones", kind: "workflow-kv", keyPrefixes: ["stones:"] };

describe("publishing from the window", inBrowser, () => {
  let home: PageTestHome;
  let server: StandInServer;
  let page: TestPage;
  /** Once the server has got to the bundling: lets it go on. */
  let held = Promise.withResolvers<() => void>();
  before(async () => {
    home = await PageTestHome.create();
    server = await startServer({
      dataDir: path.join(home.folder, "server"),
      // Hands the resolver of the waiting step to whichever `held` is current at that moment.
      // Steps other than the bundling get undefined and run straight through.
      beforeStep: (step) =>
        step === "bundling" ? new Promise((resolve) => held.resolve(resolve)) : undefined,
    });
    page = await home.open({ env: server.env });
  });
  // The server goes first, as its data directory lies inside the home folder.
  after(async () => {
    await server.close();
    await home.close();
  });

  // The selector leaves out a disabled button, which the form shows while it still reads from the
  // server or names an obstacle, and the "Publish" button outside the dialog.
  const submit = () => page.use("dialog [type=submit]:enabled", "Publish", "element.click()");
  // Waits until a bundling has begun, so it may be called before the server gets there. `held` is
  // renewed before the release, because a following bundling may start at once and must find an
  // unsettled promise to put its resolver in.
  const goOn = async () => {
    const release = await held.promise;
    held = Promise.withResolvers();
    release();
  };

  test("what has no side on the server is refused, and then published in four steps", async () => {
    await page.openProject(await home.copyExample("hailstones", { ".workflowignore": "*.md" }));
    await page.click("Publish");
    await page.shows("Create a cloud app on the project Info page");
    await page.click("Info");
    await page.click("Create cloud app");
    await page.shows("Cloud app created");
    await page.click("Publish");
    await page.write("Release log", "The first stone");
    await page.press("Escape");
    await page.until(`!document.querySelector("dialog")`);
    await page.click("Publish");
    await page.until(`document.activeElement.matches("dialog textarea")`);
    // One letter typed without clicking into the field shows that the caret stands at the end of
    // the kept text: "The first stone" becomes "The first stones".
    await page.press("s");
    await submit();
    await page.shows("Bundling/minifying");
    await page.click("Stop waiting");
    await page.click("Close");
    // Lets the abandoned bundling finish. Without this, `held` would stay settled with its
    // resolver, and the later `goOn` would release this step while the second bundling waited for
    // ever.
    await goOn();
    await page.click("Publish");
    await page.until(`document.querySelector("dialog textarea")?.value === "The first stones"`);
    await submit();
    await page.shows("Bundling/minifying");
    await page.press("Escape");
    // The server goes on behind a gateway that answers in its place for a while.
    server.faults.set({ "GET /api/workflows/:workflowId/preparations/:jobId": "gateway 503" });
    // Released after the fault is set, so that the outcome can't reach the window over a working
    // connection first.
    await goOn();
    // For this second the questions about the preparation are answered with a 503. The window has
    // to keep asking, as the success message is awaited after the fault is gone.
    await pause(1000);
    server.faults.set({});
    await page.shows("hailstones was published as 0.0.1.");
    await page.press("Enter");
    await page.until(`!document.querySelector("dialog")`);
  });

  test("what a colleague publishes meanwhile is known, and a pull brings what it names", async () => {
    const folder = path.join(home.folder, "hailstones");
    const read = (file: string) => readFile(path.join(folder, file), "utf8");
    const packageJson = JSON.parse(await read("package.json"));
    const { id, name } = packageJson;
    const source = await read("index.ts");
    // Publishes behind the window's back: a draft is uploaded first and then made a version
    // through the API. The text marks both the last line of `index.ts` and the content of
    // `prices.csv`, so that a later read tells which version the files came from.
    const publishAsColleague = async (text: string) => {
      const rules = { ".workflowignore": "*.md" };
      const files = { "index.ts": `${source}// ${text}`, "prices.csv": text, ...rules };
      const project = { id, name, projectType: "workflow", files, packageJson } as const;
      // Both run together, since the upload is held at the bundling and would never settle if it
      // were awaited before `goOn`.
      await Promise.all([publishProject(server, { ...project, isDraft: true }), goOn()]);
      const colleague = createApiClient(server.url, server.apiKey);
      const { data } = await colleague.publish(id, text, {
        sourceMode: "source",
        executionTargets: { server: true, desktop: [] },
      });
      return data!.version;
    };
    assert.equal(await publishAsColleague("second"), "0.0.2");
    await page.click("Publish");
    await page.shows("Loaded publish settings from 0.0.2");
    // `[^]*` also matches line breaks, so the list may show the latest version and the next one on
    // separate lines.
    await page.until(
      `/0\\.0\\.2[^]*0\\.0\\.3/.test(document.querySelector("dialog dl").innerText)`,
    );
    await page.until(`document.querySelector("dialog input[type=checkbox]:checked")`);
    await page.click("Cancel");

    assert.equal(await publishAsColleague("third"), "0.0.3");
    // The local rules now differ from the published ones: `*.csv` is ignored here, while the
    // server's version contains a `prices.csv`. The pull must go by the local rules and leave
    // "mine" alone.
    await writeFile(path.join(folder, ".workflowignore"), "*.csv\n");
    await writeFile(path.join(folder, "prices.csv"), "mine");
    await page.click("Pull");
    await page.shows("latest (0.0.3)");
    // A newer version appears while the dialog already names 0.0.3. The confirmation still has to
    // speak of 0.0.3, and `index.ts` has to end in "third", not "fourth".
    await publishAsColleague("fourth");
    await page.click("Overwrite local");
    await page.shows("with server latest (0.0.3)?");
    await page.click("Confirm overwrite");
    await page.shows("Some of your files stayed as they are");
    await page.shows("prices.csv");
    await page.click("Got it");
    await page.until(`!document.querySelector("dialog")`);
    assert.match(await read("index.ts"), /third$/);
    assert.equal(await read("prices.csv"), "mine");
  });

  test("what was removed from the server meanwhile is made anew there", async () => {
    // Takes the projects away underneath the running server, while the local folder still knows of
    // its earlier versions. The numbering is then expected to begin again at 0.0.1.
    await rm(path.join(home.folder, "server", "projects"), { recursive: true });
    await page.click("Publish");
    await submit();
    await goOn();
    await page.shows("hailstones was published as 0.0.1.");
    await page.click("Done");
  });

  test("the application is closed half-way, and finds the server still at work", async () => {
    await page.click("Publish");
    await page.shows("Loaded publish settings from 0.0.1");
    await submit();
    await page.shows("Bundling/minifying");
    // Quits with the bundling still held, so the new window surely finds unfinished work. The
    // resolver lives in the test process and outlasts the window.
    await page.quit();

    page = await home.open({ env: server.env });
    await page.click("Publishing");
    await page.shows("Bundling/minifying");
    await page.click("Stop waiting");
    await page.shows("Stopped waiting");
    await page.click("Close");
    await page.until(`!document.querySelector("dialog, [role=alert]")`);
    // Clears the held step for the next test, although nobody in the window waits for it any more.
    await goOn();
  });

  test("a board takes the project along whose data it reads", async () => {
    const packageFile = path.join(home.folder, "hailstones", "package.json");
    const { id: projectId } = JSON.parse(await readFile(packageFile, "utf8"));
    const folder = await home.copyExample("styled-board");
    const boardFile = path.join(folder, "package.json");
    const board = JSON.parse(await readFile(boardFile, "utf8"));
    // A fresh id makes the copy a project of its own.
    board.id = crypto.randomUUID();
    board.orvanta.kanban = { ...board.orvanta.kanban, dataSources: [{ ...SOURCE, projectId }] };
    await writeFile(boardFile, JSON.stringify(board));
    await page.evaluate(`location.hash = "#/home"`);
    await page.openProject(folder);
    await page.click("Publish");
    await page.shows("Project exists on the Server, but data access is not authorized");
    // The grant is ticked by default, because the project is on the server and not known to be
    // someone else's. This click takes it away, which leaves one unresolved source and blocks
    // publishing; the next click gives it back.
    await page.click("Authorize data read");
    await page.shows("1 source projects are still not downloaded");
    await page.click("Authorize data read");
    await submit();
    // One release is enough here: the source project is merely granted, not included, so the board
    // alone is bundled.
    await goOn();
    await page.shows("and its referenced Workflows were published. The root version is 0.0.1.");
    await page.click("Done");
    await page.click("Publish");
    await page.shows("The Server has authorized the current KV key prefixes");
    assert.equal(
      await page.evaluate(`document.querySelector("dialog [role=switch]").disabled`),
      true,
    );
  });

  test("it goes on taking along what its author has published alone meanwhile", async () => {
    const goHome = () => page.evaluate(`location.hash = "#/home"`);
    const include = "Include source with group";
    // Continues in the dialog that the previous test left open.
    await page.click(include);
    await submit();
    // Two bundlings follow one another now, one for the source project and one for the board.
    await goOn();
    await goOn();
    await page.shows("The root version is 0.0.2.");
    await page.click("Done");
    await goHome();
    await page.click("Open project hailstones");
    await page.click("Publish");
    await page.shows("Loaded publish settings");
    await submit();
    await goOn();
    await page.shows("hailstones was published as");
    await page.quit();

    // Starts the application anew, so the ticked box can't come from the memory of the earlier
    // run. The board's last version names an older hailstones than the server has by now, yet the
    // files here are what that newest version was made from, so it is included again.
    page = await home.open({ env: server.env });
    await goHome();
    await page.click("Open project styled-board");
    await page.click("Publish");
    await page.use("input:checked", include, "element.focus()");
  });
});
