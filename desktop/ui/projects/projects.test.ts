/*
 * Drives the real page through the life of one local project, checking both what the page shows
 * and what lands in `package.json`. The tests share a server, a home folder and a page, and each
 * one builds on what the one before has left, so they cannot be reordered or run alone. The
 * project starts as "Tea" and is renamed to "Green tea", "Jasmine tea" and "Black tea" in turn.
 * The last test adds the server, where the project gets a cloud app and an image.
 */
import assert from "node:assert/strict";
import { copyFile, readFile, writeFile } from "node:fs/promises";
import path from "node:path";
import { after, before, describe, test } from "node:test";
import { inBrowser } from "@orvanta/testing/browser";
import { PageTestHome, type TestPage } from "@orvanta/testing/page";
import { startServer } from "@orvanta/testing/server";
import { createApiClient } from "../server/index.ts";

const ICON = path.resolve(import.meta.dirname, "../../../build/orvanta-tray-template.png");

describe("a project of this machine", inBrowser, () => {
  let server: Awaited<ReturnType<typeof startServer>>;
  let home: PageTestHome;
  let page: TestPage;
  before(async () => {
    // The last test signs in with this same password.
    server = await startServer({ password: "stand-in" });
    home = await PageTestHome.create();
    // Points the application at the test server, so that the later sign-in and cloud app reach it.
    page = await home.open({ env: { ORVANTA_DESKTOP_DEFAULT_SERVER_URL: server.url } });
  });
  after(async () => {
    // The page goes first, so that it does not outlive the server it talks to.
    await home.close();
    await server[Symbol.asyncDispose]();
  });

  const untilClosed = () => page.until(`!document.querySelector("dialog[open]")`);
  // The folder keeps the name "Tea" through all the renames, so this path stays valid in every
  // test.
  const fileOf = (file: string) => path.join(home.folder, "Documents/workflow-projects/Tea", file);
  // Reads the file anew at each call, since both the page and the tests write to it.
  const readPackage = async () => JSON.parse(await readFile(fileOf("package.json"), "utf8"));

  test("begins with an example that runs at once", async () => {
    await page.click("New project");
    // Waits until the name field has the focus, as the Enter that follows goes to whatever is
    // focused. The field is still empty then, which brings up the message about a missing name.
    await page.until(`document.activeElement?.placeholder === "My Workflow"`);
    await page.press("Enter");
    await page.shows("Please enter a project name.");
    await page.write("Project name", "Tea");
    await page.press("Enter");
    await untilClosed();
    await page.use("form button:enabled", "Run", "element.click()");
    await page.until(`/Done\\s+Hello/.test(document.body.innerText)`);

    // The second one of this name has to lie elsewhere.
    await page.evaluate(`location.hash = "#/home"`);
    await page.click("New project");
    await page.click("Conversation");
    await page.write("Project name", "Tea");
    await page.press("Enter");
    // The refusal must leave the dialog open, with the field marked as invalid, focused and still
    // holding "Tea". Escape then gives up the second project, so only the first one remains for
    // the later tests.
    await page.shows('There is already a folder "Tea".');
    await page.until(
      `document.querySelector("dialog output[aria-invalid]") && document.activeElement?.value === "Tea"`,
    );
    await page.press("Escape");
    await untilClosed();
  });

  test("tells what it is, in its README and in two languages", async () => {
    await copyFile(ICON, fileOf("leaf.png"));
    // Shown first, as the project is not yet multilingual. `README.en.md` takes its place once the
    // project is saved as such.
    await writeFile(fileOf("README.md"), "![leaf](./leaf.png)");
    await writeFile(fileOf("README.en.md"), "For readers of English");
    await page.click("Open project Tea");
    await page.click("Info");
    // A width above zero means that the picture beside the README was really loaded, not just
    // referenced.
    await page.until(`document.querySelector("img[alt=leaf]")?.naturalWidth`);

    await page.write("Default name", "Green tea");
    await page.click("Multilingual");
    await page.write("Chinese (Simplified)", "绿茶");
    await page.click("Edit icon");
    await page.click("Select icon Automation");
    await page.click("Done");
    await untilClosed();
    // Saved from the keyboard, so that it can be checked below that the button has the focus after
    // saving.
    await page.use("button", "Save project info", "element.focus()");
    await page.press("Enter");
    await page.shows("For readers of English");
    await page.until(`document.activeElement?.innerText === "Save project info"`);
    const { name, orvanta } = await readPackage();
    // "Automation" is the label of the icon whose key is `zap`.
    assert.deepEqual([name, orvanta.projectCard.icon], ["Green tea", "zap"]);
    assert.deepEqual(orvanta.projectInfo.localizedNames, { "zh-CN": "绿茶" });
  });

  test("takes a name from its page, and another one that a script writes meanwhile", async () => {
    await page.write("English", "Jasmine tea");
    await page.click("Edit icon");
    await page.click("Select icon Code");
    await page.click("Done");
    await untilClosed();
    // The page now holds an unsaved name and icon. The file is changed behind its back before
    // saving, in two fields that the page has not touched.
    const packageJson = await readPackage();
    const { projectInfo, projectCard } = packageJson.orvanta;
    projectInfo.localizedNames["zh-CN"] = "龙井";
    projectCard.iconColor = "#123456";
    await writeFile(fileOf("package.json"), JSON.stringify(packageJson));
    await page.click("Save project info");
    await page.until(`document.querySelector("h1").innerText === "Jasmine tea"`);
    const { orvanta } = await readPackage();
    // Both sides survive: "龙井" comes from the script and "Jasmine tea" from the page. The card is
    // merged by field as well, with the colour from the script and the icon from the page.
    assert.deepEqual(orvanta.projectInfo.localizedNames, { "zh-CN": "龙井", en: "Jasmine tea" });
    assert.equal(orvanta.projectCard.iconColor, "#123456");
    assert.notEqual(orvanta.projectCard.icon, "zap");
  });

  test("keeps what was typed until it has its cloud app, and shows its image there", async () => {
    // The last letter comes as a key press of its own, completing "Black tea". This draft has to
    // outlast the attempted reload, the way to the home page and the sign-in, and is found in the
    // file at the end of the test.
    await page.write("Default name", "Black te");
    await page.press("a");
    await page.evaluate("void location.reload()");
    await page.shows("Discard unsaved project information?");
    await page.click("Keep editing");
    await page.evaluate(`location.hash = "#/home"`);
    await page.click("Sign in");
    await page.write("Email", "you@stand-in.example");
    await page.write("Password", "stand-in");
    await page.click("Sign in");
    await untilClosed();
    // The old name still stands here because the draft has not been saved.
    await page.click("Open project Jasmine tea");
    await page.click("Create cloud app");
    await page.shows("Cloud app created");
    // The image that a colleague has given it meanwhile stays.
    const { id, orvanta } = await readPackage();
    // Spreads the current card so that the image is the only thing that changes on the server.
    const projectCard = { ...orvanta.projectCard, iconUrl: `${server.url}/images/colleague` };
    await createApiClient(server.url, server.apiKey).updateWorkflowProjectCard(id, projectCard);

    await page.click("Edit icon");
    await page.click("Select icon Automation");
    await page.click("Done");
    await untilClosed();
    await page.click("Save project info");
    const key = JSON.stringify({ headers: { authorization: `Bearer ${server.apiKey}` } });
    // Polls the server itself until the saved icon has arrived. The image must still be the
    // colleague's, although the page only sent a change of icon.
    await page.until(`fetch("${server.url}/api/workflows", ${key})
      .then((answer) => answer.json()).then(({ data: [{ projectCard }] }) =>
        projectCard.icon === "zap" && projectCard.iconUrl?.endsWith("colleague"))`);

    await page.click("Edit icon");
    await page.evaluate(CHOOSE_IMAGE);
    await page.shows("Cropping sun.png");
    // It is refused until the cropper has measured the image.
    await page.until(
      `(document.querySelector("dialog [type=submit]")?.click(), !document.querySelector("dialog"))`,
    );
    await page.click("Save project info");
    // The chosen image is 30 by 20, so a width of 512 shows that the page displays the cropped and
    // scaled result.
    await page.until(`document.querySelector("header img")?.naturalWidth === 512`);
    const { name, orvanta: saved } = await readPackage();
    assert.equal(name, "Black tea");
    assert.ok(saved.projectCard.iconUrl.startsWith(`${server.url}/images/project-${id}`));
  });
});

/**
 * Stands in for the file picker. `DataTransfer` is used because a `FileList` cannot be
 * constructed, and the change event is sent by hand because setting `files` fires none. It has to
 * bubble to reach React's listener at the root.
 */
const CHOOSE_IMAGE = `(async () => {
  const canvas = new OffscreenCanvas(30, 20);
  canvas.getContext("2d").fillRect(0, 0, 30, 20);
  const files = new DataTransfer();
  files.items.add(new File([await canvas.convertToBlob()], "sun.png", { type: "image/png" }));
  const input = document.querySelector("dialog input[type=file]");
  input.files = files.files;
  input.dispatchEvent(new Event("change", { bubbles: true }));
})()`;
