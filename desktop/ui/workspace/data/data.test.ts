/*
 * Drives the data views of a project in a real page, first with a local project and then with one
 * on a server started for the tests. All tests share one page and must run in order: the stored
 * record, the document "Gate" and the project "harbour" with its document are made by one test and
 * used by a later one.
 */
import assert from "node:assert/strict";
import { after, before, describe, test } from "node:test";
import { inBrowser } from "@orvanta/testing/browser";
import { PageTestHome, type TestPage } from "@orvanta/testing/page";
import { startServer, type StandInServer } from "@orvanta/testing/server";
import { createApiClient } from "../../server/index.ts";

describe("the data of a project", inBrowser, () => {
  let server: StandInServer;
  let home: PageTestHome;
  let page: TestPage;
  // The server has to stand first, because its address is given to the page when that is opened.
  before(async () => {
    server = await startServer();
    home = await PageTestHome.create();
    page = await home.open({ env: { ORVANTA_DESKTOP_DEFAULT_SERVER_URL: server.url } });
    await page.openProject("turnstile");
  });
  after(async () => {
    await home.close();
    await server.close();
  });

  test("what a run has stored can be found and read", async () => {
    // The run itself stores what is looked for below: one record, "visitors", with the value 3.
    await page.evaluate(`orvantaDesktop.listLocalProjects()
      .then(([{ id }]) => orvantaDesktop.runLocalProject(id, [], { requestId: "run" }))`);
    await page.click("KV data");
    await page.shows("1 matching records");
    // The hint about filters belongs to a search without matches. Clearing it must bring the
    // record back, or there would be nothing to click.
    await page.write("Search KV data", "nothing of the kind");
    await page.shows("Adjust the filter conditions and try again.");
    await page.click("Clear search");
    await page.click("visitors");
    await page.until(`document.querySelector("dialog pre")?.innerText === "3"`);
    await page.press("Escape");
  });

  test("a document is not left before its text is saved or given up", async () => {
    await page.click("Knowledge base");
    await page.click("New document");
    await page.write("Title", "Gate");
    // Escape must ask first, now that a title is written. "Create" follows without writing it
    // again, so "Continue editing" has to keep it.
    await page.press("Escape");
    await page.click("Continue editing");
    await page.click("Create");
    await page.click("Edit");
    await page.write("Markdown", "It squeaks");
    await page.press(".");
    await page.shows("Unsaved");
    // Two ways out are tried with unsaved text, another view and a reload of the window. Both must
    // ask first.
    await page.click("KV data");
    await page.click("Keep editing");
    await page.evaluate("void location.reload()");
    await page.click("Discard and continue");
    // The window is still there, and so is the user.
    await page.write("Markdown", "It squeaks often");
    await page.shows("Unsaved");
    await page.press("Control+s");
    // Typing goes on right after the save. The full stop lands at the end only if the field has
    // kept its focus and its caret, and it counts as a new change that needs a save of its own.
    await page.press(".");
    await page.until(`document.activeElement.value === "It squeaks often."`);
    await page.press("Control+s");
    await page.shows("Changes saved");
    await page.click("KV data");
    await page.shows("1 matching records");
  });

  test("an open document shows what a run has written since, and leaves the caret where it is", async () => {
    // Writes to the first document over the bridge, past the open editor. JSON.stringify turns the
    // text into a literal that the evaluated code can hold.
    const write = (markdown: string) =>
      page.evaluate(`orvantaDesktop.listLocalProjects().then(async ([{ id }]) => {
        const { items } = await orvantaDesktop.listLocalProjectKnowledgeDocuments(id, {});
        const changed = { markdown: ${JSON.stringify(markdown)} };
        await orvantaDesktop.editLocalProjectKnowledgeDocument(id, items[0].id, changed);
      })`);
    const holds = (text: string) =>
      page.until(`document.querySelector("textarea")?.value === ${JSON.stringify(text)}`);
    await page.click("Knowledge base");
    await page.click("Gate");
    await page.shows("It squeaks often.");
    await write("It squeaks.");
    await page.click("Edit");
    await holds("It squeaks.");
    // Position 3 lies right behind "It ", so a typed "!" comes before "squeaks".
    await page.evaluate(`document.querySelector("textarea").setSelectionRange(3, 3)`);
    // In the first round the caret stays at 3, and typing moves it to 4. In the second, "At noon:
    // " puts nine characters in front, so it has to move on to 13. Had it stayed at 4, the "!"
    // would land inside "noon".
    for (const [written, typed] of [
      ["It squeaks, and more.", "It !squeaks, and more."],
      ["At noon: It !squeaks, and more.", "At noon: It !!squeaks, and more."],
    ] as const) {
      await write(written);
      // The event stands for a return to the window. The new text must be in the field before
      // typing goes on.
      await page.evaluate(`window.dispatchEvent(new Event("focus"))`);
      await holds(written);
      await page.evaluate(`document.querySelector("textarea").focus()`);
      await page.press("!");
      await holds(typed);
      await page.press("Control+s");
      await page.shows("Changes saved");
    }
    await page.click("KV data");
  });

  test("what was typed outlives the key with which it could not be saved", async () => {
    await page.evaluate(`location.hash = "#/home"`);
    await page.signIn("ada@example.com");
    const { apiKey } = (await page.evaluate(`orvantaDesktop.getConnectionInfo()`)) as {
      apiKey: string;
    };
    // This client uses the page's own key, so revoking that key below takes it from the page as
    // well.
    const client = createApiClient(server.url, apiKey);
    await client.createWorkflowProject({ name: "harbour", projectType: "workflow" });
    await page.reload();
    await page.click("Cloud");
    await page.click("Open project harbour");
    await page.click("Knowledge base");
    await page.click("New document");
    await page.write("Title", "Pier");
    await page.click("Create");
    await page.click("Edit");
    await page.write("Markdown", "Mind the gap.");
    await client.revokeApiKey((await client.getMe()).data!.principal!.apiKeyId!);
    await page.click("Save");
    // Answers the next request to an address ending in "/api/workflows" with 401, then puts the
    // real fetch back. So the first sign-in fails, and the second goes through.
    await page.evaluate(`{
      const askServer = fetch;
      fetch = (address, ...rest) => {
        if (!String(address).endsWith("/api/workflows")) return askServer(address, ...rest);
        fetch = askServer;
        return Promise.resolve(Response.json({ errCode: 401, errMessage: "" }));
      };
    }`);
    await page.click("Sign in");
    await page.write("Email", "ada@example.com");
    await page.write("Password", "stand-in");
    await page.click("Sign in");
    await page.shows("The account login session is invalid or missing.");
    await page.press("Escape");
    await page.signIn("ada@example.com");
    // The text is not written again. It can be saved only if the editor has kept it through the
    // revoked key and both sign-ins.
    await page.click("Save");
    await page.until(`!document.querySelector("textarea")`);
    await page.shows("Mind the gap.");
  });

  test("what a lost server could not answer comes by itself as soon as it is back", async () => {
    // While the flag is true, each fetch is rejected as if there were no network. The replacement
    // stays in place, and setting the flag to false lets requests through again.
    await page.evaluate(`{
      const askServer = fetch;
      fetch = (...request) =>
        window.isServerLost ? Promise.reject(new TypeError("Failed to fetch")) : askServer(...request);
      window.isServerLost = true;
    }`);
    await page.click("KV data");
    await page.shows("Failed to load KV data");
    // Nobody knows how many there are.
    assert.doesNotMatch(String(await page.evaluate("document.body.innerText")), /matching records/);
    await page.shows("Server not connected");
    await page.evaluate("window.isServerLost = false");
    // Only the connection is checked again. No retry is pressed in the view that failed, so the
    // text must come without one.
    await page.click("Recheck connection");
    await page.shows("Mind the gap.");
  });
});
