/** What the user sees of projects whose folders were copied, moved or damaged. */
import assert from "node:assert/strict";
import { cp, rename, writeFile } from "node:fs/promises";
import path from "node:path";
import { after, before, test } from "node:test";
import { updatePackageJson } from "@orvanta/shared/project-files";
import { inBrowser } from "@orvanta/testing/browser";
import { PageTestHome, type TestPage } from "@orvanta/testing/page";

/**
 * Written into the package.json of the example before it is copied, so that the copies carry the
 * same id. The last test hands it to the app's own calls.
 */
const ID = "00000000-0000-4000-8000-000000000001";

/**
 * Shared by the tests, which build on one another and must run in order: the first leaves two
 * copies on the list, the second damages one and moves the other, the third removes the moved one.
 * It stays undefined when the browser tests are skipped, hence the `?.` at closing.
 */
let home: PageTestHome | undefined;
let page: TestPage;
let folder: string;

before(async () => {
  // The skip setting is passed to the tests but not to this hook, so the hook has to ask for
  // itself.
  if (inBrowser.skip) return;
  home = await PageTestHome.create();
  page = await home.open();
  await page.shows("No local workspaces");
  folder = await home.copyExample("tea-timer");
  await updatePackageJson(folder, (packageJson) => ({ ...packageJson, id: ID }));
});

after(() => home?.close());

/**
 * Sorted, so that a test can compare the whole list whatever order the app keeps it in.
 */
const listFolders = () =>
  page.evaluate(
    `orvantaDesktop.listLocalProjects().then((list) => list.map(({ folderPath }) => folderPath).sort())`,
  );

/**
 * Picks a folder as a user would and returns only when the app has settled. `answer` is the button
 * to press in the question that comes up; without it, no question is expected, and one that stays
 * open would hold up the wait below.
 */
async function openFolder(folder: string, answer?: string): Promise<void> {
  page.pickExample(folder);
  await page.click("Open folder");
  if (answer) await page.click(answer);
  // It becomes the open project, which takes a moment.
  await page.until(`!document.querySelector("dialog, main header button:disabled")`);
  // Asks the app's own list, as idle buttons alone don't prove that the folder was taken up.
  // JSON.stringify makes a literal of the path, so that backslashes survive being put into the
  // script.
  await page.until(
    `orvantaDesktop.listLocalProjects().then((list) => list.some(({ folderPath }) => folderPath === ${JSON.stringify(folder)}))`,
  );
}

test("a copy is opened beside its original, or in its place", inBrowser, async () => {
  // Both copies are made before the app opens any of the folders, so they are equal to the
  // original, id included.
  const copies = ["a", "b"].map((name) => path.join(home!.folder, name));
  for (const copy of copies) await cp(folder, copy, { recursive: true });
  await openFolder(folder);
  await openFolder(copies[0]!, "Open as own project");
  assert.deepEqual(await listFolders(), [copies[0], folder]);
  // Replacing takes the original off the list: "a" and the original become "a" and "b", still two
  // entries.
  await openFolder(copies[1]!, "Replace original");
  assert.deepEqual(await listFolders(), copies);
});

test("a card says why its project can't be opened", inBrowser, async () => {
  // Takes over what the test before has left. By the sorting, `first` is the copy "a" and `second`
  // the copy "b".
  const [first, second] = (await listFolders()) as [string, string];
  await writeFile(path.join(first, "package.json"), "{");
  await rename(second, `${second}-moved`);
  await page.reload();
  await page.shows("Workflow package.json is invalid JSON.");
  await page.shows(`The folder ${second} is missing.`);
  await openFolder(`${second}-moved`);
  await page.until(`!document.body.innerText.includes("is missing")`);
  // Still two entries: the moved folder has taken the place of the missing one and not been added
  // beside it.
  assert.deepEqual(await listFolders(), [first, `${second}-moved`]);
});

test("whoever takes a project off the list is told what goes with it", inBrowser, async () => {
  const schedule = {
    name: "At noon",
    enabled: true,
    resolvedTarget: "dev",
    entrypointId: "steep",
    timezone: "UTC",
    trigger: { kind: "cron", expression: "0 12 * * *" },
    paramValues: {},
  };
  await page.evaluate(
    `orvantaDesktop.createLocalWorkflowSchedule("${ID}", ${JSON.stringify(schedule)})`,
  );
  // The damaged project has its package.json error as a title within its card. Leaving out the
  // card with such a title finds the moved project.
  const card = "article:not(:has([title*='package.json']))";
  await page.use(`${card} button`, "Open project actions menu", "element.click()");
  await page.click("Delete project");
  await page.shows("The schedules of the project are deleted.");
  // It begins while the question stands there, such as by a schedule.
  await page.evaluate(`void orvantaDesktop.runLocalProject("${ID}", ["--tea", "black"])`);
  // The run must be under way before the removal is confirmed, or the question about cancelling it
  // would not come up.
  await page.until(
    `orvantaDesktop.inspectLocalProjectRemoval("${ID}").then(({ isRunning }) => isRunning)`,
  );
  await page.click("Remove from list");
  await page.shows("A run of this project has not ended yet.");
  await page.click("Cancel run and remove");
  await page.until(`!document.querySelector("dialog")`);
  const left = await page.evaluate(`orvantaDesktop.inspectLocalProjectRemoval("${ID}")`);
  assert.deepEqual(left, { scheduleCount: 0, isRunning: false });
});
