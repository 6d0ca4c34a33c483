import { after, before, describe, test } from "node:test";
import { inBrowser } from "@orvanta/testing/browser";
import { PageTestHome, type TestPage } from "@orvanta/testing/page";

describe("the data of a project", inBrowser, () => {
  let home: PageTestHome;
  let page: TestPage;
  before(async () => {
    home = await PageTestHome.create();
    page = await home.open();
    page.pickExample("turnstile");
    await page.click("Open folder");
    await page.click("turnstile");
  });
  after(() => home.close());

  test("what a run has stored can be found and read", async () => {
    await page.evaluate(`orvantaDesktop.listLocalProjects()
      .then(([{ id }]) => orvantaDesktop.runLocalProject(id, [], { requestId: "run" }))`);
    await page.click("KV data");
    await page.shows("1 matching records");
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
    await page.press("Escape");
    await page.click("Continue editing");
    await page.click("Create");
    await page.click("Edit");
    await page.write("Markdown", "It squeaks.");
    await page.click("KV data");
    await page.click("Keep editing");
    await page.click("Save");
    await page.shows("It squeaks.");
    await page.click("KV data");
    await page.shows("1 matching records");
  });
});
