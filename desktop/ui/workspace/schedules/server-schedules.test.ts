import { after, before, describe, test } from "node:test";
import { inBrowser } from "@orvanta/testing/browser";
import { controlOf, PageTestHome, type TestPage } from "@orvanta/testing/page";
import { publishProject, startServer, type StandInServer } from "@orvanta/testing/server";

const pourFor = (guest: string) => `
  const show = workflow.createOutputNode({ name: "shown" });
  const main = workflow.defineWorkflow({
    name: "main",
    run: async (guest, context) => {
      await workflow.runNode(show, "Tea for " + guest, context);
      return { errCode: 0, errMessage: "" };
    },
  });
  export const executor = workflow.defineExecutor({
    projectType: "workflow",
    defaultEntrypoint: "main",
    entrypoints: [
      workflow.defineEntrypoint({
        id: "main",
        title: "Main",
        workflow: main,
        params: [{ name: "guest", label: "Guest", flag: "--guest", defaultValue: "${guest}" }],
        createInput: ({ paramValues }) => String(paramValues.guest),
      }),
    ],
  });`;

describe("the schedules of a server project", inBrowser, () => {
  let server: StandInServer;
  let home: PageTestHome;
  let page: TestPage;
  before(async () => {
    server = await startServer();
    const tea = { name: "tea", projectType: "workflow" } as const;
    const id = await publishProject(server, { ...tea, files: { "index.ts": pourFor("Ada") } });
    await publishProject(server, { ...tea, id, files: { "index.ts": pourFor("Grace") } });
    const files = { "index.ts": pourFor("nobody") };
    await publishProject(server, { name: "draft", projectType: "workflow", files, isDraft: true });
    home = await PageTestHome.create();
    page = await home.open({ env: { ORVANTA_DESKTOP_DEFAULT_SERVER_URL: server.url } });
    await page.signIn();
    await page.click("Cloud");
  });
  after(async () => {
    await home.close();
    await server.close();
  });

  const showsGuest = (guest: string) => page.until(`${controlOf("Guest")}?.value === "${guest}"`);

  test("run exactly the version that was chosen, with its own parameters", async () => {
    await page.click("Open project tea");
    await page.click("Schedules");
    await page.click("New schedule");
    await showsGuest("Grace");
    await page.choose("Exact published version", "0.0.1");
    await showsGuest("Ada");
    await page.click("Save schedule");
    await page.shows("Version 0.0.1");
    await page.use(`[aria-label$=" now"]`, "Run", "element.click()");
    await page.shows("Succeeded");
    await page.click("View trigger history");
    await page.until(`document.querySelectorAll("dialog li").length === 1`);
    await page.click("Close");
  });

  test("are not made before there is an online version", async () => {
    await page.click("Back to previous page");
    await page.click("Open project draft");
    await page.click("Schedules");
    await page.shows("must target an exact online version");
    await page.until(
      `[...document.querySelectorAll("button:disabled")].some(({ innerText }) => innerText === "New schedule")`,
    );
  });
});
