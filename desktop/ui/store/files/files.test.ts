/*
 * Checks how the desktop store keeps its texts, the disk and other programs' changes in step,
 * using real files in projects and plain folders. Most of the tests open one of the two, type
 * through `updateFileContent`, and compare the store with what is then on disk. Races are made on
 * purpose: `store.hold` stops a host call so that more can be typed before it is released, and
 * `store.until` waits for a change that arrives through watching. `store.answer` plays the user,
 * and `store.questions` records what was asked.
 */
import assert from "node:assert/strict";
import fs, { rmSync } from "node:fs";
import { mkdir, readFile, rename, rm, writeFile } from "node:fs/promises";
import { syncBuiltinESMExports } from "node:module";
import path from "node:path";
import { test } from "node:test";
import { initI18n } from "@orvanta/shared/i18n";
import { openNewProject } from "@orvanta/testing/application";
import { createTemporaryFolder } from "@orvanta/testing/folders";
import {
  givePackageId,
  startSignedInStore,
  startTestStore,
  type TestStore,
} from "@orvanta/testing/store";
import {
  createServerApplication,
  ensureSavedBeforeAction,
  hasUnsavedChanges,
  importLocalFolder,
  loadWorkflows,
  refreshCurrentFiles,
  refreshLocalProjects,
  saveDraft,
  saveEnvConfig,
  selectWorkflow,
  setSelectedFilePath,
  updateFileContent,
  updateProjectFiles,
  updateProjectInfo,
  useDesktopStore,
} from "../index.ts";

initI18n({ preference: "en" });

/**
 * A function, because the store replaces its state with each change; a value kept from earlier
 * would be outdated.
 */
const state = () => useDesktopStore.getState();
/**
 * Undefined when the text is not held, even if the file is listed among the entries.
 */
const readText = (name: string) => state().files.find((file) => file.path === name)?.content;

/** An open project with these files beside its own. */
async function openProject(
  { application }: TestStore,
  files: Record<string, string> = {},
): Promise<{ id: string; read(name: string): Promise<string>; write: typeof writeFile }> {
  const { id, folderPath } = await openNewProject(application, "");
  const place = (name: string) => path.join(folderPath, name);
  for (const [name, text] of Object.entries(files)) {
    await mkdir(path.dirname(place(name)), { recursive: true });
    await writeFile(place(name), text);
  }
  // The files are written before this, so they are already there when the project is read and
  // selected.
  await loadWorkflows({ selectDefault: false });
  assert.equal(await selectWorkflow(id), true);
  return {
    id,
    // Goes to the disk and past the store, so a test can tell what was saved from what is merely
    // shown.
    read: (name) => readFile(place(name), "utf8"),
    write: ((name: string, text: string) => writeFile(place(name), text)) as typeof writeFile,
  };
}

test("what is typed while a save or a refresh runs stays, and stays unsaved", async (t) => {
  const store = await startTestStore(t);
  const project = await openProject(store, { "a.txt": "a", "b.txt": "b", "c.txt": "c" });
  updateFileContent("a.txt", "a1");
  updateFileContent("b.txt", "b1");
  // From here the save stands still after it has taken the texts "a1" and "b1".
  const release = store.hold("saveLocalProjectFiles");
  // Nobody typed into c.txt, so the save must not write the old "c" over this.
  await project.write("c.txt", "just now, from outside");
  const saved = saveDraft();
  updateFileContent("a.txt", "a12");
  release();
  assert.equal(await saved, true);
  const stored = await Promise.all(["a.txt", "b.txt", "c.txt"].map(project.read));
  assert.deepEqual(stored, ["a1", "b1", "just now, from outside"]);
  // "a1" was saved but "a12" is shown, so a.txt is still unsaved, while b.txt is done.
  assert.deepEqual([readText("a.txt"), state().dirtyFilePaths], ["a12", ["a.txt"]]);
  await refreshLocalProjects();
  assert.equal(state().workflows[0]!.local!.dirty, true, "of which the host knows nothing");
  assert.deepEqual([state().loading, state().projectAction], [false, null]);

  await saveDraft();
  assert.equal(state().workflows[0]!.local!.dirty, false);
  // The same race with a refresh: the disk has "a12", and "a123" is typed before the files arrive.
  const releaseFiles = store.hold("watchLocalProjectFiles");
  const refreshed = refreshCurrentFiles();
  updateFileContent("a.txt", "a123");
  releaseFiles();
  assert.equal(await refreshed, true);
  assert.deepEqual([readText("a.txt"), state().dirtyFilePaths], ["a123", ["a.txt"]]);

  // The first save carries "a123". Going back to "a12", the last text known to be saved, must
  // still count as a later change, or the finished first save would bring "a123" back.
  const releaseBoth = store.hold("saveLocalProjectFiles");
  const saves = [saveDraft()];
  updateFileContent("a.txt", "a12");
  saves.push(saveDraft());
  releaseBoth();
  await Promise.all(saves);
  assert.equal(readText("a.txt"), "a12", "what was taken back stays taken back");
});

test("a board is saved also while its page is being built anew", async (t) => {
  const store = await startTestStore(t);
  const folder = path.join(store.application.home, "board");
  // The page is expected in `dist`, which exists for the import and is then removed, as a build
  // would do before writing it again.
  const orvanta = { projectType: "kanban", kanban: { artifactDir: "dist" } };
  const packageJson = { id: "", name: "Board", version: "1.0.0", orvanta };
  await mkdir(path.join(folder, "dist"), { recursive: true });
  await writeFile(path.join(folder, "package.json"), JSON.stringify(packageJson));
  await writeFile(path.join(folder, "dist/index.html"), "");
  await writeFile(path.join(folder, "board.ts"), "");
  store.application.shell.picks.push([folder]);
  await importLocalFolder();
  await rm(path.join(folder, "dist"), { recursive: true });
  updateFileContent("board.ts", "typed");
  assert.equal(await saveDraft(), true);
  assert.equal(await readFile(path.join(folder, "board.ts"), "utf8"), "typed");
});

test("changes from outside arrive, also while a question stands open, and leave unsaved texts alone", async (t) => {
  const store = await startTestStore(t);
  const project = await openProject(store, { "a.txt": "a", "b.txt": "b", "c.txt": "c" });
  await setSelectedFilePath("a.txt");
  updateFileContent("a.txt", "typed");
  // Runs while the question is still open, so the outside changes have to reach the store without
  // waiting for the answer.
  store.answer = async () => {
    await project.write("b.txt", "from outside");
    // The file is gone from the disk but its text is unsaved, so both the text and the selection
    // stay; the save that follows the answer writes the file again.
    await rm(path.join(state().localProjects[0]!.folderPath, "a.txt"));
    await store.until(() => readText("b.txt") === "from outside");
    assert.deepEqual([readText("a.txt"), state().dirtyFilePaths], ["typed", ["a.txt"]]);
    assert.equal(state().selectedFilePath, "a.txt", "nobody loses sight of what is not saved");
    return true;
  };
  await setSelectedFilePath("c.txt");
  assert.equal(store.questions[0]!.description?.includes("switching file"), true);
  assert.equal(state().selectedFilePath, "c.txt");
  assert.deepEqual(
    [await project.read("a.txt"), await project.read("b.txt")],
    ["typed", "from outside"],
  );
  // An emptied file is a change like any other: "c" became "", so leaving it asks, and the refusal
  // keeps c.txt selected.
  updateFileContent("c.txt", "");
  store.answer = () => false;
  await setSelectedFilePath("a.txt");
  assert.deepEqual([state().selectedFilePath, hasUnsavedChanges()], ["c.txt", true]);
  // Typing the saved text again makes the file clean without a save.
  updateFileContent("c.txt", "c");
  assert.equal(hasUnsavedChanges(), false);
});

test("of much data a text comes when it is seen, and what has not changed stays", async (t) => {
  const store = await startTestStore(t);
  // Taken before the mock replaces it; otherwise the replacement would call itself.
  const { now } = Date;
  t.mock.method(Date, "now", () => now() + 10_000); // By then, a change would show in a file's times.
  // Six texts of 1,000,000 characters are more than opening brings along, so data/5 is listed
  // without its text.
  const data = Array.from({ length: 6 }, (_, index) => [`data/${index}`, "x".repeat(1_000_000)]);
  const project = await openProject(store, { ...Object.fromEntries(data), "a.txt": "a", b: "b" });
  const before = state().files.length;
  await setSelectedFilePath("data/5");
  assert.equal(readText("data/5"), undefined);
  // Brings the text of the file that is now selected.
  await updateProjectFiles();
  assert.equal(readText("data/5")?.length, 1_000_000);
  updateFileContent("data/5", "typed");

  await project.write("b", "from outside");
  await store.until(() => readText("b") === "from outside");
  // One text more than at first, that of data/5: the change to b replaced its text and added none.
  assert.deepEqual([readText("a.txt"), state().files.length], ["a", before + 1]);
  assert.equal(await saveDraft(), true);
  assert.equal(await project.read("data/5"), "typed");
  // The save drops neither the text that was typed nor a large one that was loaded earlier.
  assert.deepEqual([readText("data/5"), readText("data/0")?.length], ["typed", 1_000_000]);
  assert.equal(state().files.length, before + 1);
});

test("a folder's files are read one by one, and one that vanishes leaves the list unless it is unsaved", async (t) => {
  const store = await startTestStore(t);
  const { home, shell } = store.application;
  const folder = path.join(home, "notes");
  await mkdir(folder);
  // Each file contains its own name, which makes a mixed-up text easy to notice.
  for (const name of ["a.txt", "b.txt"]) await writeFile(path.join(folder, name), name);
  shell.picks.push([folder]);
  await importLocalFolder();
  // Both files are listed, but just the selected one has been read.
  assert.deepEqual(
    [state().selectedFilePath, state().files.map((file) => file.path), state().fileEntries.length],
    ["a.txt", ["a.txt"], 2],
  );
  updateFileContent("a.txt", "typed");
  const release = store.hold("saveLocalWorkspaceFolderFiles");
  const saved = saveDraft();
  // This was the saved text when the save began. Once "typed" is on disk, it differs from the disk
  // again, so a.txt ends up unsaved.
  updateFileContent("a.txt", "a.txt");
  release();
  assert.equal(await saved, true);
  assert.deepEqual([readText("a.txt"), state().dirtyFilePaths], ["a.txt", ["a.txt"]]);

  // Deleted while unsaved: the folder is marked dirty and the text remains.
  await rm(path.join(folder, "a.txt"));
  await store.until(({ localWorkspaceFolders }) => localWorkspaceFolders[0]!.dirty);
  assert.equal(readText("a.txt"), "a.txt");
  // Switching saves first, which puts a.txt back on the disk and keeps it in the list.
  await setSelectedFilePath("b.txt");
  assert.equal(await readFile(path.join(folder, "a.txt"), "utf8"), "a.txt");
  // Nothing is unsaved in b.txt, so it leaves the list and the selection becomes empty.
  await rm(path.join(folder, "b.txt"));
  await store.until(({ selectedFilePath }) => selectedFilePath === "");
  assert.deepEqual(
    state().fileEntries.map((entry) => entry.path),
    ["a.txt"],
  );
});

test("what can't be saved keeps nobody from leaving, but is not given up for a run", async (t) => {
  const store = await startTestStore(t);
  const project = await openProject(store, { "a.txt": "a" });
  const { folderPath } = state().localProjects[0]!;
  const notes = path.join(store.application.home, "notes");
  await mkdir(notes);
  await writeFile(path.join(notes, "a.txt"), "a");
  // Empties the recorded questions and hands out the given answers in order, one for each question
  // asked.
  const leave = (answers: boolean[], needsFiles?: boolean) => {
    store.questions.length = 0;
    store.answer = () => answers.shift()!;
    return ensureSavedBeforeAction("leaving", { needsFiles });
  };
  const readTones = () => store.questions.map(({ tone }) => tone);

  // This is no valid JSON, so the save fails. When the files are needed, one warning is all that
  // is asked, and the text stays although the user agreed to save.
  updateFileContent("package.json", "{");
  assert.equal(await leave([true], true), false);
  assert.deepEqual([readTones(), readText("package.json")], [["warning"], "{"]);
  // Back to the text on disk, which also takes the error away.
  updateFileContent("package.json", await project.read("package.json"));
  assert.equal(state().output.type, "empty", "what is mended is told no longer");

  updateFileContent("package.json", "{");
  // Without need of the files a second question follows the failed save. Refusing it keeps the
  // text; agreeing to it, as in the next call, gives the text up for the one on disk.
  assert.equal(await leave([true, false]), false);
  assert.equal(readText("package.json"), "{");
  assert.equal(await leave([true, true]), true);
  assert.equal(readText("package.json"), await project.read("package.json"));

  // Moving the folder away makes the save fail in another manner, tried first for a project and
  // then for a plain folder.
  for (const folder of [folderPath, notes]) {
    if (folder === notes) {
      store.application.shell.picks.push([folder]);
      await importLocalFolder();
    }
    updateFileContent("a.txt", "typed");
    // Windows moves no folder in which a process works.
    await store.until(({ structureLoading }) => !structureLoading);
    await rename(folder, `${folder}-elsewhere`);
    assert.equal(await leave([true, true]), true);
    assert.deepEqual(readTones(), ["warning", "danger"]);
    assert.equal(store.questions[1]!.details!.at(-1)!.includes(folder), true);
    // The last saved text can be restored although its file can't be reached at the moment.
    assert.deepEqual([readText("a.txt"), hasUnsavedChanges()], ["a", false]);
    await rename(`${folder}-elsewhere`, folder);
  }
});

// Projects and folders are saved through different host calls, so the same rules are checked for
// both.
for (const kind of ["project", "folder"]) {
  test(`in a ${kind}, nothing of another program is overwritten without a word`, async (t) => {
    const store = await startTestStore(t);
    let folder = path.join(store.application.home, "notes");
    if (kind === "project") {
      await openProject(store, { "a.txt": "one" });
      folder = state().localProjects[0]!.folderPath;
      await setSelectedFilePath("a.txt");
    } else {
      await mkdir(folder);
      await writeFile(path.join(folder, "a.txt"), "one");
      store.application.shell.picks.push([folder]);
      await importLocalFolder();
    }
    const file = path.join(folder, "a.txt");
    const change = async (text: string) => {
      await writeFile(file, text);
      // Waits until the store knows the new text on disk, which it keeps apart from the typed one.
      await store.until(({ savedFileContents }) => savedFileContents["a.txt"] === text);
    };
    updateFileContent("a.txt", "one, typed");
    await change("two");
    await change("three");
    assert.equal(readText("a.txt"), "one, typed");
    // The disk moved from "one" to "three" under the typed text, so the save asks; a refusal
    // writes nothing.
    store.answer = () => false;
    assert.equal(await saveDraft(), false);
    assert.equal(await readFile(file, "utf8"), "three");
    assert.match(store.questions[0]!.description!, /a\.txt/);

    // "one" is what the typing started from, so this undoes it. With nothing left to protect, the
    // newer "three" is shown.
    updateFileContent("a.txt", "one");
    assert.deepEqual([readText("a.txt"), hasUnsavedChanges()], ["three", false]);

    store.answer = () => true;
    updateFileContent("a.txt", "three, typed");
    // Nobody has heard of this one yet.
    await writeFile(file, "four");
    // The store last heard of "three" but the disk has "four", so the save has to notice this
    // itself; the user agrees to overwrite.
    assert.equal(await saveDraft(), true);
    updateFileContent("a.txt", "typed on");
    // Two saves overlap. The second must not take the first one's write for another program's, so
    // the count of questions stays at two.
    const saves = [saveDraft()];
    updateFileContent("a.txt", "typed on and on");
    saves.push(saveDraft());
    assert.deepEqual(await Promise.all(saves), [true, true]);
    assert.equal(await readFile(file, "utf8"), "typed on and on");
    assert.equal(store.questions.length, 2);
  });
}

test("what is typed into a package and what the application writes there are both kept", async (t) => {
  const store = await startSignedInStore(t);
  const project = await openProject(store, { "a.txt": "a" });
  // Starts from the text that is shown now, so whatever the application has written there in the
  // meantime is kept.
  const describe = (description: string) => {
    const packageJson = JSON.parse(readText("package.json")!);
    updateFileContent("package.json", JSON.stringify({ ...packageJson, description }));
  };
  updateFileContent("a.txt", "typed");
  describe("Typed first");
  /** By then the first texts are saved, and the server is being asked. */
  const describeMeanwhile = (description: string) => {
    const stop = useDesktopStore.subscribe(({ projectAction, output }) => {
      if (!projectAction || output.type !== "local-save") return;
      // Unsubscribes before typing, because typing changes the store and would call this listener
      // again.
      stop();
      describe(description);
    });
  };
  describeMeanwhile("Typed while the server is asked");
  const { data: bound, errMessage } = await createServerApplication(project.id);
  assert.ok(bound, errMessage);
  // What was typed into package.json meanwhile counts as saved, while a.txt was left as it is.
  assert.deepEqual(state().dirtyFilePaths, ["a.txt"]);
  describe("Typed then");
  describeMeanwhile("Typed last");
  const { id: projectId, projectInfo } = bound;
  await updateProjectInfo({ sourceKind: "local", projectId, name: "Renamed", projectInfo });
  await store.until(() => readText("package.json")!.includes("Renamed"));
  assert.equal(await saveDraft(), true);
  const { id, name, description } = JSON.parse(await project.read("package.json"));
  // Each value has another source: the id from binding, the name from the rename, the description
  // from typing.
  assert.deepEqual([id, name, description], [projectId, "Renamed", "Typed last"]);
  // The application's own writes to package.json are not taken for those of another program.
  assert.equal(store.questions.length, 0);
});

test("a file that can't be read keeps nobody from the rest of its folder", async (t) => {
  const store = await startTestStore(t);
  const { home, shell } = store.application;
  const folder = path.join(home, "notes");
  await mkdir(folder);
  for (const name of ["README.md", "b.txt"]) await writeFile(path.join(folder, name), name);
  // The listener runs as soon as the list is set, before the file is read. Later calls find the
  // file gone, which `force` allows.
  t.after(
    useDesktopStore.subscribe(({ fileEntries }) => {
      // It is listed, and gone before it is read.
      if (fileEntries.length > 0) rmSync(path.join(folder, "README.md"), { force: true });
    }),
  );
  shell.picks.push([folder]);
  await importLocalFolder();
  const { selectedFilePath, fileEntries, output, loading } = state();
  // Both files stay listed, nothing is selected and loading has ended, so the other file can still
  // be chosen.
  assert.deepEqual(
    [selectedFilePath, fileEntries.length, output.type, loading],
    ["", 2, "error", false],
  );
  await setSelectedFilePath("b.txt");
  assert.equal(readText("b.txt"), "b.txt");
});

test("a file can be called as what every object has", async (t) => {
  const store = await startTestStore(t);
  // On a plain object, looking up "constructor" or "toString" finds an inherited function, and
  // assigning to "__proto__" changes the prototype. Maps from path to text have to cope with all
  // three.
  const names = ["__proto__", "constructor", "toString"];
  // `Object.fromEntries` makes "__proto__" a property of its own, where an assignment would not.
  const texts = Object.fromEntries(names.map((name) => [name, name]));
  const project = await openProject(store, texts);
  const save = async () => {
    for (const name of names) {
      await setSelectedFilePath(name);
      updateFileContent(name, `${name}, typed`);
      assert.deepEqual(state().dirtyFilePaths, [name]);
      assert.equal(await saveDraft(), true, JSON.stringify(state().output));
      assert.deepEqual([await project.read(name), state().dirtyFilePaths], [`${name}, typed`, []]);
      // Puts the first text back from outside, which also shows that changes to such a file are
      // still noticed.
      await project.write(name, name);
      await store.until(() => readText(name) === name);
    }
  };
  await save();

  const folder = createTemporaryFolder(t, texts);
  // Points reading and writing at the plain folder, so that the same `save` runs there unchanged.
  project.read = (name) => readFile(path.join(folder, name), "utf8");
  project.write = ((name: string, text: string) =>
    writeFile(path.join(folder, name), text)) as typeof writeFile;
  store.application.shell.picks.push([folder]);
  await importLocalFolder();
  await save();
});

test("a disk that takes nothing says so in words", async (t) => {
  const store = await startTestStore(t);
  const project = await openProject(store, { "a.txt": "a" });
  // The real function, kept for the writes that the mock lets through.
  const { writeFileSync } = fs;
  let code = "ENOSPC";
  const write = t.mock.method(fs, "writeFileSync", (...args: Parameters<typeof writeFileSync>) => {
    // Just a.txt fails; other files are written as usual.
    if (!String(args[0]).includes("a.txt")) return writeFileSync(...args);
    throw Object.assign(new Error(`${code}: no, write`), { code, syscall: "write" });
  });
  // Named imports of a built-in module don't follow a replaced property until this is called, so
  // it is needed after mocking and again after restoring.
  syncBuiltinESMExports();
  t.after(() => {
    write.mock.restore();
    syncBuiltinESMExports();
  });
  updateFileContent("a.txt", "typed");
  // The first two codes have sentences of their own; any other, such as "EIO" here, shows the
  // message of the error itself.
  for (const [failure, message] of [
    ["ENOSPC", "The disk is full. Free some space, then try again."],
    ["EROFS", "This disk is read-only. Make it writable, or use a folder on another one."],
    ["EIO", "EIO: no, write"],
  ] as const) {
    code = failure;
    assert.equal(await saveDraft(), false);
    assert.deepEqual(state().output, { type: "error", errCode: -1, errMessage: message });
  }
  assert.equal(await project.read("a.txt"), "a");
});

test("a save that takes long holds up none in another folder", async (t) => {
  const store = await startTestStore(t);
  const project = await openProject(store, { "a.txt": "a" });
  // The first save of the project stands still until the release far below.
  const release = store.hold("saveLocalProjectFiles");
  updateFileContent("a.txt", "typed");
  const saves = [saveDraft()];
  // Back to the last text known to be saved, so the project has nothing unsaved when the folder is
  // opened.
  updateFileContent("a.txt", "a");
  const folder = createTemporaryFolder(t, { "b.txt": "b" });
  store.application.shell.picks.push([folder]);
  await importLocalFolder();
  updateFileContent("b.txt", "typed");
  void saveDraft();
  // This can come true only if the folder's save gets through while the project's is still held.
  await store.until(() => !hasUnsavedChanges());
  assert.equal(await readFile(path.join(folder, "b.txt"), "utf8"), "typed");

  // The next one there waits for it, also when the project goes on under another id.
  await givePackageId(state().localProjects[0]!.folderPath);
  assert.equal(await selectWorkflow(project.id), true);
  updateFileContent("a.txt", "typed on");
  saves.push(saveDraft());
  // The second save of the project has not reached the host yet: one call was made, the held one.
  assert.equal(store.calls.filter((name) => name === "saveLocalProjectFiles").length, 1);
  release();
  // The first save answers false, but the one behind it still goes ahead and its text is what the
  // disk ends up with.
  assert.deepEqual(await Promise.all(saves), [false, true]);
  assert.equal(await project.read("a.txt"), "typed on");
});

test("an environment is saved only over the one that was read", async (t) => {
  const store = await startTestStore(t);
  const project = await openProject(store, { ".env": "KEY=value\n" });
  // The environment is loaded on its own and may arrive after the project is open.
  await store.until(({ envConfig }) => envConfig);
  const { envConfig } = state();
  // Quotes, a backslash and a "#" can all carry meaning in such a file, so the value has to come
  // back exactly as given.
  const change = { systemVars: [], customVars: [{ key: "KEY", value: 'a "b" \\ #c' }] };
  // As if it had not been read yet: the save is refused and the file stays as it was.
  useDesktopStore.setState({ envConfig: null });
  assert.equal(await saveEnvConfig(change), false);
  assert.equal(await project.read(".env"), "KEY=value\n");
  useDesktopStore.setState({ envConfig });
  assert.equal(await saveEnvConfig(change), true);
  assert.equal(state().envConfig!.customVars[0]!.value, 'a "b" \\ #c');
  // A key that is refused makes the save answer false, and the error names that key.
  const refused = { systemVars: [], customVars: [{ key: "1", value: "" }] };
  assert.equal(await saveEnvConfig(refused), false);
  assert.match(state().envError, /"1"/);
});

test("a project opens when the system can't watch any more files", async (t) => {
  const store = await startTestStore(t);
  // Linux reports this code also when the limit of watched files is reached, not just for a full
  // disk.
  const limit = Object.assign(new Error("System limit reached"), { code: "ENOSPC" });
  t.mock.method(fs, "watch", () => {
    throw limit;
  });
  syncBuiltinESMExports();
  t.after(syncBuiltinESMExports);
  await openProject(store, { "a.txt": "a" });
  assert.equal(readText("a.txt"), "a");
  // The project is usable, and the user is told to refresh by hand, since changes won't show by
  // themselves.
  assert.match(JSON.stringify(state().output), /Press Refresh/);
});

test("a project that is no valid one any more can be opened and mended", async (t) => {
  const store = await startTestStore(t);
  const { id, folderPath } = await openNewProject(store.application, "");
  const packageFile = path.join(folderPath, "package.json");
  const text = await readFile(packageFile, "utf8");
  // Removes the first brace only, which is enough to make the JSON invalid.
  await writeFile(packageFile, text.replace("{", ""));
  await loadWorkflows({ selectDefault: false });
  const readProblem = () =>
    state().workflows.find((project) => project.id === id)?.invalid?.message;
  // Selecting must succeed in spite of the problem, or the file could not be mended in the editor.
  assert.equal(await selectWorkflow(id), true);
  assert.equal(readProblem(), "Workflow package.json is invalid JSON.");
  updateFileContent("package.json", text);
  assert.equal(await saveDraft(), true);
  // Saving the valid text clears the problem without the project being opened again.
  assert.equal(readProblem(), undefined);
});
