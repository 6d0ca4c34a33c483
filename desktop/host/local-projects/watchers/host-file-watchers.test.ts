/*
 * Runs the watchers in a test application on real folders and judges them by the events sent to
 * the page. Each test asks for a watch, changes the disk and polls until enough events have come.
 * Counts run on through a whole test, and silence is shown by a pause longer than a change takes
 * to be told.
 */
import assert from "node:assert/strict";
import { mkdir, rename, writeFile } from "node:fs/promises";
import path from "node:path";
import { test } from "node:test";
import { setTimeout as pause } from "node:timers/promises";
import { openNewProject, startTestApplication } from "@orvanta/testing/application";

test("a project is watched once, however often it is asked for, and again when its folder is back", async (t) => {
  const application = await startTestApplication(t);
  const { call, events } = application;
  const { id, folderPath } = await openNewProject(application, "");
  const next = async (count: number) => {
    while (events("onLocalProjectFilesChanged").length < count) await pause(20);
    return events("onLocalProjectFilesChanged").at(-1)!;
  };
  // Both requests overlap on purpose: the second has to find the first one's watcher while that is
  // still starting.
  const answers = await Promise.all([1, 2].map(() => call("watchLocalProjectFiles", id)));
  assert.deepEqual(
    answers.map(({ files }) => files.length),
    [2, 2],
  );
  await writeFile(path.join(folderPath, "a.txt"), "1");
  assert.partialDeepStrictEqual(await next(1), { ok: true, changedPath: "a.txt" });
  // With two watchers, the other's event for this write would come about now, and `next(2)` would
  // return it in place of the failure.
  await pause(200);

  await rename(folderPath, `${folderPath}-away`);
  const missing = {
    orvantaI18n: {
      namespace: "desktop",
      key: "localFolderMissing",
      values: { folder: folderPath },
    },
  };
  assert.partialDeepStrictEqual(await next(2), { ok: false, ...missing });
  // The failure has marked the watcher as failed, so this call closes it and tries a new one. The
  // folder's return is therefore not told, and the third event is that of the write.
  await assert.rejects(call("watchLocalProjectFiles", id), missing);
  await rename(`${folderPath}-away`, folderPath);
  await call("watchLocalProjectFiles", id);
  await writeFile(path.join(folderPath, "a.txt"), "12");
  assert.partialDeepStrictEqual(await next(3), { ok: true, changedPath: "a.txt" });

  await call("unwatchLocalProjectFiles", id);
  await call("unwatchLocalProjectFiles", id);
  await writeFile(path.join(folderPath, "a.txt"), "123");
  // A change is told after about 280 ms: four looks 40 ms apart, then 120 ms of quiet.
  await pause(500);
  assert.equal(events("onLocalProjectFilesChanged").length, 3);
});

test("a board is loaded anew for each change, also after its folder was away", async (t) => {
  const { home, shell, call, events } = await startTestApplication(t);
  const folder = path.join(home, "board");
  const packageJson = { id: "", name: "board", version: "1.0.0" };
  await mkdir(folder);
  await writeFile(
    path.join(folder, "package.json"),
    JSON.stringify({ ...packageJson, orvanta: { projectType: "kanban" } }),
  );
  await writeFile(path.join(folder, "index.html"), "");
  shell.picks.push([folder]);
  const { project } = (await call("importLocalProjectFolder"))!;
  await call("watchLocalProjectFiles", project.id);
  const revisions = () =>
    events("onLocalProjectFilesChanged").map(
      (event) => event.ok && event.result.project.kanbanPreviewRevision,
    );
  const changes = [
    () => rename(folder, `${folder}-away`),
    () => rename(`${folder}-away`, folder),
    () => writeFile(path.join(folder, "index.html"), "1"),
  ];
  for (const [count, change] of changes.entries()) {
    await change();
    // Each change must be told before the next is made, or moving the folder away and back could
    // end as one burst.
    while (revisions().length <= count) await pause(20);
    // The page asks for the files after each change that could be read.
    if (revisions()[count]) await call("watchLocalProjectFiles", project.id);
  }
  // The failed read gives false, the folder's return raises the revision from 0 to 1, and the new
  // page makes it 2. The count lives in the watcher, so this also shows that the same one lasted
  // throughout.
  assert.deepEqual(revisions(), [false, 1, 2]);
});

test("one file of a folder is watched at a time, and none of a folder that was removed", async (t) => {
  const { home, shell, call, events } = await startTestApplication(t);
  const folder = path.join(home, "notes");
  await mkdir(folder);
  const write = (name: string, text: string) => writeFile(path.join(folder, name), text);
  await write("a.txt", "a");
  await write("b.txt", "b");
  shell.picks.push([folder]);
  const opened = await call("openLocalWorkspaceDirectory");
  assert(opened?.kind === "folder");
  const { id } = opened.result.folder;

  const told = () => events("onLocalWorkspaceFolderFileChanged").map((event) => event.changedPath);
  // The requests take turns in this order, so the second closes the watcher of "a.txt".
  const [, second] = await Promise.all([
    call("watchLocalWorkspaceFolderFile", id, "a.txt"),
    call("watchLocalWorkspaceFolderFile", id, "b.txt"),
  ]);
  assert.equal(second.file?.content, "b");
  await write("a.txt", "aa");
  await write("b.txt", "bb");
  while (told().length === 0) await pause(20);
  // Leaves time for a late event of "a.txt", which was written first.
  await pause(300);
  assert.deepEqual(told(), ["b.txt"]);

  await call("removeLocalWorkspaceFolderRegistration", id);
  await write("b.txt", "bbb");
  await pause(500);
  assert.deepEqual(told(), ["b.txt"]);
});
