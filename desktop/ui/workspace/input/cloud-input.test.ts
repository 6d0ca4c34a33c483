import assert from "node:assert/strict";
import { after, before, test } from "node:test";
import { inBrowser } from "@orvanta/testing/browser";
import { controlOf, PageTestHome, type TestPage } from "@orvanta/testing/page";
import { publishProject, startServer, type StandInServer } from "@orvanta/testing/server";

let server: StandInServer;
let home: PageTestHome | undefined;
let page: TestPage;

before(async () => {
  if (inBrowser.skip) return;
  [server, home] = await Promise.all([startServer(), PageTestHome.create()]);
  page = await home.open({ env: { ORVANTA_DESKTOP_DEFAULT_SERVER_URL: server.url } });
  await page.signIn();
});

after(() => Promise.all([home?.close(), server?.close()]));

/** Its runs say what they were given. */
const writeBakery = (bread: string) => `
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
        { name: "bread", flag: "--bread", label: "Bread", defaultValue: "${bread}" },
        { name: "customer", flag: "--customer", label: "Customer" },
      ],
    }),
  ],
});`;

test(
  "whoever comes back to a cloud project goes on with its newest version, and with what they have entered",
  inBrowser,
  async () => {
    const publish = (name: string, bread: string, id?: string) =>
      publishProject(server, {
        id,
        name,
        projectType: "workflow",
        files: { "index.ts": writeBakery(bread) },
      });
    const id = await publish("Bakery", "wheat");
    await page.click("Cloud");
    await page.click("Open project Bakery");
    await page.write("Customer", "Mia");
    await publish("Bakery", "rye", id);
    await publish("Mill", "none");
    await page.click("Back");
    await page.shows("Mill");
    await page.click("Open project Bakery");
    await page.until(`${controlOf("Bread")}?.value === "rye"`);
    assert.equal(await page.evaluate(`${controlOf("Customer")}.value`), "Mia");
    await page.use("form footer > button", "Run", "element.click()");
    await page.shows(JSON.stringify({ bread: "rye", customer: "Mia" }));
  },
);
