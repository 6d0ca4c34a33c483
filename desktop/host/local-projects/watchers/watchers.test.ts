/*
 * Runs the project, file and folder watchers on real directories in one shared test home and
 * checks which events come out. Most tests start a watcher through follow, which queues its
 * events, then write to disk and take the events one by one with next, or prove silence with rest.
 * Tests that look at raw file names or at the timing of bursts build a FolderWatcher directly and
 * collect what it tells. Because next takes the oldest event, a surplus event makes a later step
 * of the same test fail.
 */
import assert from "node:assert/strict";
import { appendFileSync, mkdirSync, renameSync, statSync, writeFileSync } from "node:fs";
import { cp, rename, rm, unlink, writeFile } from "node:fs/promises";
import path from "node:path";
import { after, suite, test, type TestContext } from "node:test";
import { setTimeout } from "node:timers/promises";
import {
  createLocalProjectWatcher,
  createLocalWorkspaceFolderFileWatcher,
  importLocalProjectFolder,
  readLocalProjectFiles,
  registerLocalWorkspaceFolder,
  type LocalFileWatcher,
  type LocalProjectFilesChangedEvent,
  type LocalWorkspaceFolderFileChangedEvent,
} from "../index.ts";
import { createTestHome, workflowFiles } from "../home.testing.ts";
import { FolderWatcher } from "./folder-watcher.ts";

const home = await createTestHome({ after });

/** Starts a watcher. `next` waits for its next event, `rest` for a while in which there must be none. */
async function follow<Event>(
  context: TestContext,
  start: (onChange: (event: Event) => void) => Promise<LocalFileWatcher>,
) {
  // Events wait here in the order they came, so a test can write first and ask afterwards without
  // losing one.
  const events: Event[] = [];
  const watcher = await start((event) => events.push(event));
  // Also runs when the test fails midway. A test that closes the watcher itself closes it a second
  // time here, so close has to bear that.
  context.after(() => watcher.close());
  return {
    close: () => watcher.close(),
    async next(): Promise<Event> {
      // There is no limit here: an event that doesn't come is caught only by the suite's timeout
      // of 120 seconds.
      while (events.length === 0) await setTimeout(10);
      return events.shift()!;
    },
    async rest() {
      // The wait gives a late event time to arrive. Events that came earlier and that no next has
      // taken fail here as well.
      await setTimeout(500);
      assert.deepEqual(events, []);
    },
  };
}

// The tests run side by side in the same home, so a directory name used by one must not be used by
// another.
suite("watchers", { concurrency: true, timeout: 120_000 }, () => {
  test("a burst of changes to a project is told once", async (context) => {
    const folder = await home.write("demo", {
      ...workflowFiles({ id: "demo" }),
      "node_modules/a": "",
    });
    await importLocalProjectFolder(folder);
    const project = await follow<LocalProjectFilesChangedEvent>(context, (onChange) =>
      createLocalProjectWatcher("demo", onChange),
    );
    // Not one of these four paths may lead to an event, although node_modules/a was there at the
    // import and the others are new.
    await home.write("demo", {
      "node_modules/a": "1",
      ".env.local": "",
      "a.tmp": "",
      ".git/HEAD": "",
    });
    await project.rest();

    // Only synchronous calls from here to the last file: no callback of this process can run
    // before all 20 files are on disk.
    mkdirSync(path.join(folder, "new"));
    for (let count = 0; count < 20; count += 1) {
      writeFileSync(path.join(folder, "new", `${count}.txt`), "text");
    }
    const created = await project.next();
    assert.match(created.changedPath, /^new/);
    // The 20 new files and the project's own two make 22, so none of the silent paths written
    // above is listed.
    assert.equal(created.ok && (await readLocalProjectFiles("demo")).files.length, 22);
    // A plain .env is told, unlike .env.local above. That it is the very next event also proves
    // that the burst left no second one.
    await home.write("demo", { ".env": "A=1" });
    assert.equal((await project.next()).changedPath, ".env");

    // A broken package.json gives an event with the reason, and the watcher goes on.
    await home.write("demo", { "package.json": "{" });
    assert.partialDeepStrictEqual(await project.next(), {
      ok: false,
      errMessage: "Workflow package.json is invalid JSON.",
    });
    // This change is made just before the watcher is closed, and it must not be told any more.
    await home.write("demo", workflowFiles({ id: "demo" }));
    await project.close();
    await project.rest();
  });

  test("a board's revision grows with its page, also where no project file lies", async (context) => {
    const describe = (kanban: object) =>
      JSON.stringify({
        id: "board",
        name: "Board",
        version: "1.0.0",
        orvanta: { projectType: "kanban", kanban },
      });
    // The page lies in a directory starting with a dot. Its changes have to count even though it
    // holds no project files.
    const cached = { artifactDir: ".cache/board" };
    const stones = {
      id: "stones",
      kind: "workflow-kv",
      projectId: "0b7c8f0e-5a9c-4c1d-9f3e-2a1b3c4d5e6f",
      keyPrefixes: ["stones."],
    };
    const folder = await home.write("board", {
      "package.json": describe(cached),
      ".cache/board/index.html": "",
      "dist/index.html": "",
      "dist/other.html": "",
    });
    await importLocalProjectFolder(folder);
    const board = await follow<LocalProjectFilesChangedEvent>(context, (onChange) =>
      createLocalProjectWatcher("board", onChange),
    );
    // Each step is one write, one event and the revision expected after it. README.md leaves it at
    // 0; a file of the page, kanban.json, and a new artifactDir, entry or dataSources each add
    // one. Once artifactDir is dist, dist/app.js counts (4), while dist/.DS_Store brings an event
    // but no new revision. The order matters, since each number builds on the one before.
    const steps: [files: Record<string, string>, revision: number][] = [
      [{ "README.md": "" }, 0],
      [{ ".cache/board/index.html": "new" }, 1],
      [{ "kanban.json": '{"version":1,"params":[]}' }, 2],
      [{ "package.json": describe({ artifactDir: "dist" }) }, 3],
      [{ "dist/app.js": "" }, 4],
      [{ "dist/.DS_Store": "" }, 4],
      [{ "package.json": describe({ artifactDir: "dist", entry: "other.html" }) }, 5],
      [{ "package.json": describe(cached) }, 6],
      [{ ".cache/board/app.js": "" }, 7],
      [{ "package.json": describe({ ...cached, dataSources: [stones] }) }, 8],
    ];
    for (const [files, revision] of steps) {
      await home.write("board", files);
      const event = await board.next();
      assert(event.ok);
      // A project without a revision counts as 0, as after the first step.
      assert.equal(
        event.result.project.kanbanPreviewRevision ?? 0,
        revision,
        JSON.stringify(files),
      );
    }

    // The page was changed while nobody could say so.
    await home.write("board", { "package.json": "{" });
    assert.equal((await board.next()).ok, false);
    await home.write("board", { ".cache/board/app.js": "new" });
    assert.equal((await board.next()).ok, false);
    // The description is the same as in the last step, so the rise from 8 to 9 stands for the
    // app.js written while package.json was broken.
    await home.write("board", { "package.json": describe({ ...cached, dataSources: [stones] }) });
    const mended = await board.next();
    assert.equal(mended.ok && mended.result.project.kanbanPreviewRevision, 9);
  });

  test("a board in its project's folder begins anew for what its page may show", async (context) => {
    // No artifactDir is named, so the page's files lie among those of the project.
    const orvanta = { projectType: "kanban" };
    const folder = await home.write("pages", {
      "package.json": JSON.stringify({ id: "pages", name: "Pages", version: "1.0.0", orvanta }),
      "index.html": "",
      "node_modules/a/index.js": "",
    });
    await importLocalProjectFolder(folder);
    const board = await follow<LocalProjectFilesChangedEvent>(context, (onChange) =>
      createLocalProjectWatcher("pages", onChange),
    );
    await home.write("pages", { "node_modules/a/index.js": "new", ".git/HEAD": "" });
    await board.rest();
    // README.md comes first because it has to leave the revision at 0 before index.html raises it
    // to 1.
    for (const [file, revision] of Object.entries({ "README.md": 0, "index.html": 1 })) {
      await home.write("pages", { [file]: "new" });
      const event = await board.next();
      assert(event.ok);
      assert.deepEqual(
        [event.changedPath, event.result.project.kanbanPreviewRevision ?? 0],
        [file, revision],
      );
    }
  });

  test("a folder's file is followed until the folder is gone", async (context) => {
    const directory = await home.write("plain", { "sub/a.txt": "a", "sub/b.txt": "b" });
    const { folder } = await registerLocalWorkspaceFolder(directory);
    // The path is given with a leading "./", but events name it as "sub/a.txt".
    const file = await follow<LocalWorkspaceFolderFileChangedEvent>(context, (onChange) =>
      createLocalWorkspaceFolderFileWatcher(folder.id, "./sub/a.txt", onChange),
    );
    const target = path.join(directory, "sub/a.txt");
    // A neighbour in the same directory changes, which must not be told.
    await writeFile(path.join(directory, "sub/b.txt"), "other");
    await file.rest();
    // Deleting and rewriting at once has to arrive as one change with the new content. Were the
    // deletion told first, next would return that instead.
    await unlink(target);
    await writeFile(target, "again");
    const changed = await file.next();
    assert.equal(changed.changedPath, "sub/a.txt");
    assert.equal("result" in changed && changed.result.file?.content, "again");
    await unlink(target);
    assert.partialDeepStrictEqual(await file.next(), { ok: true, deleted: true });
    await writeFile(target, "back");
    assert.partialDeepStrictEqual(await file.next(), { ok: true, deleted: false });
    // With the whole folder moved away, the event is a failure of the folder and not a deletion of
    // the file.
    await rename(directory, `${directory}-moved`);
    assert.partialDeepStrictEqual(await file.next(), {
      ok: false,
      errMessage: 'Local workspace folder "plain" path is unavailable.',
    });
  });

  test("a directory that another one has replaced is followed", async (context) => {
    const folder = await home.write("build", { "out/old.js": "" });
    const told: string[] = [];
    const watcher = new FolderWatcher(folder, {
      ignores: () => false,
      onChanges: async (files) => void told.push(...files),
      onError: assert.ifError,
    });
    context.after(() => watcher.close());

    const next = await home.write("next", { "new.js": "" });
    // Both renames run without a pause between them, so when a callback of the watcher runs, "out"
    // is already the other directory.
    renameSync(path.join(folder, "out"), path.join(home.directory, "previous"));
    renameSync(next, path.join(folder, "out"));
    // Elsewhere a directory that was moved in is told, not its files.
    const moved = process.platform === "linux" ? "out/new.js" : "out";
    while (!told.includes(moved)) await setTimeout(10);
    // Empties the array in place, because the callback goes on pushing to this same one.
    told.length = 0;
    // Only a watcher that follows the new directory can tell this change, and it has to tell it
    // once.
    await home.write("build", { "out/new.js": "1" });
    while (told.length === 0) await setTimeout(10);
    assert.deepEqual(told, ["out/new.js"]);
  });

  test("a folder that another one has replaced is followed, also after a while without one", async (context) => {
    // One of its files has its name.
    const files = { ...workflowFiles({ id: "followed" }), followed: "" };
    const folder = await home.write("followed", files);
    await importLocalProjectFolder(folder);
    const project = await follow<LocalProjectFilesChangedEvent>(context, (onChange) =>
      createLocalProjectWatcher("followed", onChange),
    );
    // Shows that the folder now at this path is the one being followed. A watcher left on the
    // former directory would keep next waiting.
    const change = async (name: string) => {
      await home.write("followed", { [name]: "" });
      assert.partialDeepStrictEqual(await project.next(), { ok: true, changedPath: name });
    };
    // The copy is made beside the folder first, so that the exchange itself is just two renames.
    await cp(folder, `${folder}.new`, { recursive: true });
    renameSync(folder, `${folder}.old`);
    renameSync(`${folder}.new`, folder);
    assert.partialDeepStrictEqual(await project.next(), { ok: true });
    await change("a.txt");

    // The loss is told once: the event after this one must already be the return of the folder.
    await rm(folder, { recursive: true });
    assert.equal((await project.next()).ok, false);
    await rename(`${folder}.old`, folder);
    assert.partialDeepStrictEqual(await project.next(), { ok: true });
    await change("b.txt");
  });

  test("the process sees to other things while a large folder is gone through", async (context) => {
    if (process.platform !== "linux") return context.skip("the system itself does that");
    const folder = await home.write("large", {});
    // So many directories make going through them long enough to notice if it blocked the process.
    for (let count = 0; count < 3000; count += 1) mkdirSync(path.join(folder, String(count)));
    let hasSeenToOthers = false;
    // Runs only on a later turn of the event loop, so it stays false if start does all its work
    // without letting go.
    setImmediate(() => (hasSeenToOthers = true));
    const watcher = new FolderWatcher(folder, {
      ignores: () => false,
      onChanges: async () => {},
      onError: assert.ifError,
    });
    context.after(() => watcher.close());
    await watcher.start();
    assert.ok(hasSeenToOthers);
  });

  test("bursts are dealt with one at a time, and a growing file when it is complete", async (context) => {
    const folder = await home.write("raw", {});
    const told: string[] = [];
    let running = 0;
    const watcher = new FolderWatcher(folder, {
      ignores: () => false,
      async onChanges(files) {
        // Counts the calls in progress. Each lasts at least 400 ms, so a second one begun
        // meanwhile would make it 2 and break the assertion.
        assert.equal((running += 1), 1);
        // The size is read at the moment of telling, which shows whether the file was complete by
        // then.
        for (const file of files) told.push(`${file} ${statSync(path.join(folder, file)).size}`);
        await setTimeout(400);
        running -= 1;
      },
      onError: assert.ifError,
    });
    context.after(() => watcher.close());

    await home.write("raw", { first: "" });
    for (let length = 1; length <= 40; length += 1) {
      // Written at once: however busy the machine is, the watcher never finds it twice at one length.
      appendFileSync(path.join(folder, "growing"), "x");
      // Written halfway through the growth, it must be told before "growing", which was begun
      // earlier but ends at 40 bytes only after 20 more rounds.
      if (length === 20) writeFileSync(path.join(folder, "second"), "");
      await setTimeout(20);
    }
    while (told.length < 3) await setTimeout(10);
    assert.deepEqual(told, ["first 0", "second 0", "growing 40"]);
  });
});
