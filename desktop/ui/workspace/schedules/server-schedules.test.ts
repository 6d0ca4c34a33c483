import assert from "node:assert/strict";
import { after, before, describe, test } from "node:test";
import type { WorkflowScheduleInput } from "@orvanta/shared/schedules";
import { inBrowser } from "@orvanta/testing/browser";
import { controlOf, PageTestHome, type TestPage } from "@orvanta/testing/page";
import { publishProject, startServer, type StandInServer } from "@orvanta/testing/server";
import { createApiClient, readApiData, type ApiClient } from "../../server/index.ts";
import { toScheduleInput } from "./schedule-repository.ts";

/**
 * Source text of a small workflow. The argument is filled in at one place, the default of the
 * "guest" parameter, so the value in the form tells which version the dialog has read. The other
 * uses of `guest` belong to the generated code.
 */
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
  // Talks to the server directly, standing for another device.
  let device: ApiClient;
  let id: string;
  before(async () => {
    server = await startServer();
    device = createApiClient(server.url, server.apiKey);
    const tea = { name: "tea", projectType: "workflow" } as const;
    id = await publishProject(server, { ...tea, files: { "index.ts": pourFor("Ada") } });
    // Publishing again under the same id adds a version: 0.0.1 has the default "Ada" and 0.0.2 has
    // "Grace".
    await publishProject(server, { ...tea, id, files: { "index.ts": pourFor("Grace") } });
    const files = { "index.ts": pourFor("nobody") };
    // This project gets no online version, which the last test needs.
    await publishProject(server, { name: "draft", projectType: "workflow", files, isDraft: true });
    home = await PageTestHome.create();
    // The page needs the server's address at its start, so the server has to be running by now.
    page = await home.open({ env: { ORVANTA_DESKTOP_DEFAULT_SERVER_URL: server.url } });
    await page.signIn();
    await page.click("Cloud");
  });
  after(async () => {
    // The page's home closes before the server that it is connected to.
    await home.close();
    await server.close();
  });

  const list = async () => readApiData(await device.listWorkflowSchedules(id));
  // The optional chaining lets the check be repeated while the field is not there yet, for
  // instance as another version's parameters load.
  const showsGuest = (guest: string) => page.until(`${controlOf("Guest")}?.value === "${guest}"`);

  test("run exactly the version that was chosen, with its own parameters", async () => {
    await page.click("Open project tea");
    await page.click("Schedules");
    await page.click("New schedule");
    // "Grace" shows that the newest version is offered first. Choosing 0.0.1 must then bring that
    // version's own default.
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

  test("keep a changed parameter when another version is chosen afterwards", async () => {
    await page.click("Edit New schedule");
    await showsGuest("Ada");
    await page.write("Guest", "Lin");
    await page.choose("Exact published version", "0.0.2");
    // Waits until the form can be saved with the new version. Looking at once could find "Lin"
    // before the new parameters had a chance to replace it.
    await page.until(`!document.querySelector("dialog [type=submit]").disabled`);
    await showsGuest("Lin");
    await page.click("Save schedule");
    await page.shows("Version 0.0.2");
    // The server holds the changed value, not the default "Grace" of the version chosen.
    assert.deepEqual((await list())[0]!.paramValues, { guest: "Lin" });
    await page.click("Edit New schedule");
    await showsGuest("Lin");
    // Returns to 0.0.1 and its default, the state in which the next test expects to find the
    // schedule.
    await page.write("Guest", "Ada");
    await page.choose("Exact published version", "0.0.1");
    await page.click("Save schedule");
    await page.shows("Version 0.0.1");
  });

  test("keep what another device has changed since they were shown", async () => {
    const read = async () => (await list())[0]!;
    const change = async (changes: Partial<WorkflowScheduleInput>) => {
      const schedule = await read();
      // An update takes a whole input, so the changes are laid over what the server holds at this
      // moment.
      const input = { ...toScheduleInput(schedule), ...changes };
      readApiData(await device.updateWorkflowSchedule(id, schedule.id, input));
    };
    await page.click("Edit New schedule");
    await showsGuest("Ada");
    const trigger = { kind: "cron", expression: "0 7 * * *" } as const;
    // Happens while the dialog is open with older values. The page then changes the name alone,
    // and its save must not bring back the old trigger, the enabled state or the parameters.
    await change({ enabled: false, trigger, paramValues: {} });
    await page.write("Schedule name", "Tea time");
    await page.click("Save schedule");
    await page.shows("Cron 0 7 * * *");
    assert.partialDeepStrictEqual(await read(), { name: "Tea time", enabled: false, trigger });
    // Checked apart, since in a partial comparison an empty object would match one with entries
    // too.
    assert.deepEqual((await read()).paramValues, {});

    // The card on the page still has the former zone. Enabling it must change that one field and
    // keep the new zone.
    await change({ timezone: "Asia/Tokyo" });
    await page.click("Enable");
    await page.shows("Asia/Tokyo");
    assert.equal((await read()).enabled, true);
  });

  test("are made once, also when nobody has waited for the server's answer", async () => {
    // Replaces `fetch` for one POST. The request does reach the server, but its answer is held
    // back, and the promise settles only by rejecting when the request is aborted. The original
    // function is restored first, so the second save goes through normally. Other methods pass
    // unchanged.
    await page.evaluate(`void (window.fetch = ((send) => async (address, options) => {
      const answer = await send(address, options);
      if (options?.method !== "POST") return answer;
      window.fetch = send;
      window.isAnswerLost = true;
      return new Promise((_, reject) => (options.signal.onabort = () => reject(options.signal.reason)));
    })(fetch))`);
    await page.click("New schedule");
    await showsGuest("Grace");
    await page.write("Schedule name", "Supper");
    await page.click("Save schedule");
    // By now the server has answered, so the schedule can exist there although the page knows
    // nothing of it. Cancelling earlier would test a different case.
    await page.until("window.isAnswerLost");
    await page.press("Escape");
    await page.shows("Request cancelled.");
    // The new name tells the two tries apart. A second creation would leave "Supper" beside "Late
    // supper", whereas the list must have a single schedule besides "Tea time".
    await page.write("Schedule name", "Late supper");
    await page.click("Save schedule");
    await page.until(`!document.querySelector("dialog")`);
    assert.deepEqual((await list()).map(({ name }) => name).sort(), ["Late supper", "Tea time"]);
  });

  test("are made beside a colleague's of the same name, also at the second try", async () => {
    // A user with a login of their own, who must accept an invitation before creating schedules in
    // this project.
    const colleague = createApiClient(server.url);
    const login = { email: "bob@example.com", password: "stand-in" };
    colleague.token = readApiData(await colleague.loginWithPassword(login)).accessToken!;
    const invitation = await fetch(`${server.url}/api/workflows/${id}/invitations`, {
      method: "POST",
      headers: { authorization: `Bearer ${server.apiKey}` },
      body: "{}",
    });
    const { data } = (await invitation.json()) as { data: { url: string } };
    // The last part of the invitation's address is the code that accepting it takes.
    readApiData(await colleague.acceptInvitation(data.url.split("/").at(-1)!));

    // The page's first try fails, and the colleague's schedule of the same name appears before the
    // second. The fault is lifted in between, or the colleague's request would fail as well.
    server.faults.set({ "POST /api/workflows/:workflowId/schedules": 503 });
    await page.click("New schedule");
    await showsGuest("Grace");
    await page.write("Schedule name", "Breakfast");
    await page.click("Save schedule");
    await page.shows("This fails with 503");
    server.faults.set({});
    const input = { ...toScheduleInput((await list())[0]!), name: "Breakfast" };
    readApiData(await colleague.createWorkflowSchedule(id, input));
    await page.click("Save schedule");
    await page.until(`!document.querySelector("dialog")`);
    // Two are expected: the second try must not mistake the colleague's schedule for the result of
    // its own first one.
    assert.equal((await list()).filter(({ name }) => name === "Breakfast").length, 2);
  });

  test("are not made before there is an online version", async () => {
    await page.click("Back to previous page");
    await page.click("Open project draft");
    await page.click("Schedules");
    await page.shows("must target an exact online version");
    // The button's text is compared exactly, and it must be among the disabled ones, so the
    // warning alone is not enough.
    await page.until(
      `[...document.querySelectorAll("button:disabled")].some(({ innerText }) => innerText === "New schedule")`,
    );
  });
});
