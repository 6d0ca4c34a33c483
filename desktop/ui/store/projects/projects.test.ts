/*
 * Drives the desktop store through its own actions, with a test application as its host and, where
 * a test signs in, a server, and checks what the store, the folders and the server hold
 * afterwards. The store is one object for the whole module, so each test calls startTestStore or
 * startSignedInStore before it touches a project. The usual path is to make a project folder, load
 * the lists, act, and compare. Where the order of events matters, store.hold keeps a host call
 * back, or a method of apiClient gives a promise that the test settles itself. store.until waits
 * for work that goes on after an action has settled.
 */
import assert from "node:assert/strict";
import { readFile, rename, writeFile } from "node:fs/promises";
import path from "node:path";
import { test } from "node:test";
import { setTimeout as pause } from "node:timers/promises";
import { initI18n } from "@orvanta/shared/i18n";
import { openNewProject } from "@orvanta/testing/application";
import { publishProject } from "@orvanta/testing/server";
import type { WorkflowProjectInfo } from "@orvanta/shared/project-info";
import { givePackageId, startSignedInStore, startTestStore } from "@orvanta/testing/store";
import { finishInterruptedProjectChanges } from "../../../host/local-projects/index.ts";
import { state as projectState } from "../../../host/local-projects/state.ts";
import { apiClient, createApiClient } from "../../server/index.ts";
import {
  changeEntrypointDraft,
  clearSelectedWorkflowState,
  cloneProject,
  createServerApplication,
  createWorkflow,
  deleteProject,
  importLocalFolder,
  isSaveHeldUp,
  leaveServerWait,
  loadWorkflows,
  localizeServerProject,
  pullServerVersionToLocal,
  refreshLocalProjects,
  refreshServerProjects,
  saveDraft,
  selectWorkflow,
  setConnection,
  setToolPermissionPolicy,
  updateFileContent,
  updateProjectInfo,
  useDesktopStore,
} from "../index.ts";

// Some tests match messages by their English beginning, such as "Cannot connect", so the language
// has to be fixed before they run.
initI18n({ preference: "en" });

/**
 * Reads the store anew at each call, so that a check after an await sees the present state. What a
 * test destructures from it stays as it was at that moment.
 */
const state = () => useDesktopStore.getState();

test("of openings that overlap the last one holds, and no view sees two projects at once", async (t) => {
  const store = await startTestStore(t);
  const first = await openNewProject(store.application, "");
  const second = await openNewProject(store.application, "");
  // This file lies in the first project alone, so its name among the files tells whose files are
  // shown, whatever selectedWorkflow says.
  await writeFile(path.join(first.folderPath, "first.txt"), "");
  const seen = new Set<string>();
  t.after(
    useDesktopStore.subscribe(({ selectedWorkflow, files, workflows, localProjects }) => {
      // Runs at each change of the store: the list of workflows and the local projects it is made
      // from have to change in the same write, or a view would see them disagree.
      assert.equal(workflows.length, localProjects.length);
      const names = files.map((file) => file.path);
      // Notes pairs of the chosen id and whose files are there. The first id with either value, or
      // the second id with "true", would be one more entry in the set, and the comparison below
      // would fail.
      if (files.length > 0) seen.add(`${selectedWorkflow} ${names.includes("first.txt")}`);
    }),
  );
  await loadWorkflows({ selectDefault: false });
  // Holding the watch lets both openings get under way before either can finish. Without it the
  // first might be done before the second begins, and nothing would overlap.
  const release = store.hold("watchLocalProjectFiles");
  const openings = [first, second].map(({ id }) => selectWorkflow(id));
  release();
  // An opening that a later one has overtaken settles with false instead of failing, so a caller
  // can tell that its project is not the one shown.
  assert.deepEqual(await Promise.all(openings), [false, true]);
  assert.deepEqual([...seen], [`${second.id} false`]);
  assert.equal(state().loading, false);
});

test("a project on a slow disk holds up no other one", async (t) => {
  const store = await startTestStore(t);
  await openNewProject(store.application, "");
  const { id } = await openNewProject(store.application, "");
  const release = store.hold("watchLocalProjectFiles");
  const listed = Promise.withResolvers<void>();
  // Not awaited yet: loadWorkflows also waits for the default project to open, and that may be
  // stuck at the held call until release() runs.
  const loaded = loadWorkflows({ onListed: listed.resolve });
  await listed.promise;
  assert.equal(state().workflows.length, 2);
  const opened = selectWorkflow(id);
  release();
  assert.equal(await opened, true);
  await loaded;
  // Checked after the load has ended, too, since its own default opening could otherwise still
  // take the place of the user's choice.
  assert.equal(state().selectedWorkflow, id);
});

test("a folder that opens slowly is only listed when something else has been opened meanwhile", async (t) => {
  const store = await startTestStore(t);
  const { id, folderPath } = await openNewProject(store.application, "");
  await loadWorkflows({ selectDefault: false });
  // The pick is the folder above the project, which opens as a plain folder: the result is an
  // entry in localWorkspaceFolders and not another project.
  store.application.shell.picks.push([path.dirname(folderPath)]);
  const release = store.hold("openLocalWorkspaceDirectory");
  const imported = importLocalFolder();
  // Begins and ends while the folder is still held back. It is the later choice, so the folder
  // that arrives afterwards may join the list but not take the selection.
  await selectWorkflow(id);
  release();
  await imported;
  assert.deepEqual([state().selectedWorkflow, state().localWorkspaceFolders.length], [id, 1]);
});

test("a project that is opened while the list is read stays in it", async (t) => {
  const store = await startTestStore(t);
  const { id, folderPath } = await openNewProject(store.application, "");
  // Takes the project out of the host's list but leaves its folder on disk, so the answer held
  // below lacks it and the import can bring it back.
  await window.orvantaDesktop.removeLocalProjectRegistration(id);
  const release = store.hold("listLocalProjects");
  const refresh = refreshLocalProjects();
  // By then the list has been read, and its answer is on the way.
  await window.orvantaDesktop.listLocalWorkspaceFolders();
  store.application.shell.picks.push([folderPath]);
  await importLocalFolder();
  // The held answer knows nothing of the import. readLocalLists finds that localProjects is no
  // longer the array it saw before it asked, and reads again; writing the first answer would drop
  // the project that is open.
  release();
  await refresh;
  assert.deepEqual(
    state().workflows.map((project) => project.id),
    [state().selectedWorkflow],
  );
});

test("a slow server holds up no project of this machine", async (t) => {
  const store = await startSignedInStore(t);
  const { id } = await openNewProject(store.application, "");
  // The first promise stands for the list of projects, the second for the versions of one.
  // Settling them apart shows what each answer adds.
  const answers = [Promise.withResolvers<any>(), Promise.withResolvers<any>()];
  t.mock.method(apiClient, "listWorkflows", () => answers[0]!.promise);
  t.mock.method(apiClient, "listVersions", () => answers[1]!.promise);
  // Would hang here if the load waited for the server, because nothing has settled the first
  // promise yet.
  await loadWorkflows();
  assert.deepEqual([state().selectedWorkflow, state().files.length], [id, 2]);

  const listed = { id, name: "There", versions: [], latest: "1.0.0", nextVersion: "1.0.1" };
  // Until now the open project was known as a local one alone. With this answer it gets a server
  // side, so its next version is shown at once, while the list of versions is still pending.
  answers[0]!.resolve({ errCode: 0, errMessage: "", data: [listed] });
  await store.until(({ nextVersion }) => nextVersion === "1.0.1");
  // Two versions come, one of them marked offline. That one is left out, hence the length of 1
  // below.
  const versions = [{ version: "1.0.0" }, { version: "0.9.0", status: "offline" }];
  answers[1]!.resolve({ errCode: 0, errMessage: "", data: { ...listed, versions } });
  await store.until((shown) => shown.versions.length === 1);
});

test("a list that was asked for before the server had a project doesn't take it away", async (t) => {
  const store = await startSignedInStore(t);
  const { id } = await openNewProject(store.application, "");
  const list = Promise.withResolvers<any>();
  t.mock.method(apiClient, "listWorkflows", () => list.promise);
  await loadWorkflows({ selectDefault: false });
  const created = createServerApplication(id);
  // Gives the creation half a second to get ahead of the list. Awaiting it alone could block for
  // good if it waits for the list, which is settled only on the next line.
  await Promise.race([created, pause(500)]);
  list.resolve({ errCode: 0, errMessage: "", data: [] });
  assert.equal((await created).errCode, 0);
  await store.until(({ serverWorkflowsStatus }) => serverWorkflowsStatus === "read");
  // A project that was neither in the list when the server was asked nor in its answer counts as
  // made here meanwhile. So an empty answer leaves it in place, and the length is 1 and not 0.
  assert.equal(state().serverWorkflows.length, 1);
});

test("a project that can't be found is denied to the account only where the server has said so", async (t) => {
  await startSignedInStore(t);
  for (const [status, reason] of [
    ["error", /^Cannot connect/],
    ["connected", /^Your account cannot access/],
  ] as const) {
    // Changes only the noted status, not the server. The opening fails both times, but a missing
    // project is blamed on the account only when the connection is known to work.
    setConnection({ status });
    assert.equal(await selectWorkflow("gone", "server"), false);
    const { output } = state();
    assert.match(output.type === "error" ? output.errMessage : "", reason);
  }
});

test("a bound project goes on under its new id when the server refuses its description, and takes a version back", async (t) => {
  const store = await startSignedInStore(t);
  const { id } = await openNewProject(store.application, "");
  await loadWorkflows();
  const refused = { errCode: 503, errMessage: "Not now." };
  t.mock.method(apiClient, "updateWorkflowProjectInfo", async () => refused);
  // By the time the description is refused, the project has already been made on the server and
  // bound. The result keeps the message of the refusal, but its code is -1 in place of 503.
  assert.partialDeepStrictEqual(await createServerApplication(id), { ...refused, errCode: -1 });
  // The change of id makes the project load again. Reading the state before the structure is there
  // could catch it halfway.
  await store.until(({ structure, structureLoading }) => structure && !structureLoading);
  const { selectedWorkflow, localProjects, workflows, output } = state();
  assert.notEqual(selectedWorkflow, id);
  assert.deepEqual([workflows.length, workflows[0]!.id], [1, selectedWorkflow]);
  assert.equal(output.type, "error");
  updateFileContent("index.ts", `${state().files[0]!.content}// 1`);
  // The upload below is given the folder and not the store's files, so the marked line has to be
  // on disk first.
  assert.equal(await saveDraft(), true);

  const { folderPath } = localProjects[0]!;
  const image = path.join(folderPath, "image.png");
  // Neither 137 nor 255 can stand like this in UTF-8 text, so a picture that was turned into a
  // string on its way would come back with other bytes.
  const picture = Buffer.from([137, 80, 78, 71, 0, 255]);
  await writeFile(image, picture);
  const { call } = store.application;
  const upload = ["upload", selectedWorkflow, "--path", folderPath, "--release-log", "First"];
  const { exitCode, stdout } = await call("runOrvantaCli", upload);
  assert.equal(exitCode, 0, stdout);
  await writeFile(image, "");
  // Both files are now empty on disk, so the picture and the line ending in "// 1" can come back
  // only from the uploaded version.
  updateFileContent("index.ts", "");
  assert.equal(await saveDraft(), true);
  assert.equal(await pullServerVersionToLocal({ projectId: selectedWorkflow, target: "" }), true);
  assert.deepEqual(await readFile(image), picture);
  assert.match(state().files.find((file) => file.path === "index.ts")!.content, /\/\/ 1$/);
});

test("a version that the user no longer waits for replaces nothing, and a save no longer waits for it", async (t) => {
  const store = await startSignedInStore(t);
  const { id, folderPath } = await openNewProject(store.application, "");
  await loadWorkflows();
  const version = Promise.withResolvers<any>();
  const download = t.mock.method(apiClient, "getFiles", () => version.promise);
  const pull = pullServerVersionToLocal({ projectId: id, target: "latest" });
  // Waits until the download has been asked for, so that the wait is left in the middle of a
  // request and not before it.
  while (download.mock.callCount() === 0) await pause(5);
  assert.equal(isSaveHeldUp(), true);
  leaveServerWait();
  // The elements are evaluated in order: isSaveHeldUp is asked once the pull has ended, while the
  // server's answer is still open.
  assert.deepEqual([await pull, isSaveHeldUp()], [false, false]);
  // The answer comes after all, with no files. If it were still applied, index.ts could be emptied
  // or gone, and the read below would fail; the pause gives such a late write time to happen.
  version.resolve({ errCode: 0, errMessage: "", data: { files: [] } });
  await pause(50);
  assert.ok(await readFile(path.join(folderPath, "index.ts"), "utf8"));
});

test("a project that was uploaded from the terminal is bound to what is on the server", async (t) => {
  const store = await startSignedInStore(t);
  const { folderPath } = await openNewProject(store.application, "");
  // The upload runs past the store, which learns of the server's project only from the load that
  // follows.
  const upload = ["upload", "demo", "--path", folderPath, "--create", "--release-log", "First"];
  const { exitCode, stdout } = await store.application.call("runOrvantaCli", upload);
  assert.equal(exitCode, 0, stdout);
  await loadWorkflows();
  const { id, server } = state().workflows[0]!;
  assert.equal(server?.latest, "0.0.1");
  // The project is on the server already, so it is bound under the id it has. A second one made
  // there would show as another id here or as another entry in the list below.
  assert.equal((await createServerApplication(id)).data?.serverBinding?.projectId, id);
  assert.deepEqual(
    state().workflows.map((project) => [project.id, project.server?.latest]),
    [[id, "0.0.1"]],
  );
});

test("a clone finds the project that a colleague has put onto the server, but gets no stranger's", async (t) => {
  const store = await startSignedInStore(t);
  const { serverUrl: url, apiKey } = state().connection;
  const login = { email: "bob@example.com", password: "stand-in" };
  const { data } = await createApiClient(url).loginWithPassword(login);
  const strangersKey = data!.accessToken!;
  // The first round publishes with the key of the signed-in account, the second with that of
  // another account. The steps are the same, so only the owner explains the different results.
  for (const owner of [apiKey, strangersKey]) {
    const { folderPath } = await openNewProject(store.application, "");
    const id = await givePackageId(folderPath);
    await loadWorkflows({ selectDefault: false });
    // The list has to be read before the project is published. The store then can't know it from
    // there, and the binding has to find it by asking the server.
    await store.until(({ serverWorkflowsStatus }) => serverWorkflowsStatus === "read");
    const files = { "index.ts": await readFile(path.join(folderPath, "index.ts"), "utf8") };
    const project = { id, name: "Tea", projectType: "workflow", files } as const;
    await publishProject({ url, apiKey: owner }, project);

    const { data: bound, errMessage } = await createServerApplication(id);
    assert.ok(bound, errMessage);
    const isSame = owner === apiKey;
    // For the account's own project the id and the binding both stay. For the stranger's, the
    // clone has to end up with another id, as the taken one is not open to this account.
    assert.equal(bound.id === id && bound.serverBinding?.projectId === id, isSame);
    // The published project has a first version, 0.0.1. One that the binding has just made on the
    // server has none yet.
    const latest = isSame ? "0.0.1" : null;
    await store.until(({ workflows }) =>
      workflows.some((shown) => shown.id === bound.id && shown.latest === latest),
    );
    // Changed here alone, a description takes nothing from what the colleague calls the project.
    const projectInfo = { ...bound.projectInfo, declarations: ["multiplatform" as const] };
    const change = { sourceKind: "local", projectId: bound.id, name: bound.name } as const;
    const { data: described } = await updateProjectInfo({ ...change, projectInfo });
    assert.equal(described?.name, isSame ? "Tea" : bound.name);
  }
});

test("what a colleague has changed of a description stays, on the server and here", async (t) => {
  const store = await startSignedInStore(t);
  const { id: firstId } = await openNewProject(store.application, "");
  await loadWorkflows();
  const { data: project } = await createServerApplication(firstId);
  const { id, folderPath } = project!;
  // Saves through the store, as a user would. The colleague's change below goes straight to
  // apiClient, so the store hears of it only when it refreshes.
  const save = (name: string, projectInfo: WorkflowProjectInfo) =>
    updateProjectInfo({ sourceKind: "local", projectId: id, name, projectInfo });
  const shown = { ...project!.projectInfo, localizedNames: { en: "Tea", ja: "お茶" } };
  assert.equal((await save("Tea", shown)).errMessage, "");

  const localizedNames = { en: "Tea house", ja: "お茶", "zh-CN": "茶馆" };
  const theirs = { name: "Tea house", projectInfo: { ...shown, localizedNames } };
  await apiClient.updateWorkflowProjectInfo(id, theirs);
  // It is the same server, however its address is written from now on.
  setConnection({ serverUrl: state().connection.serverUrl.replace("127.0.0.1", "127.1") });
  // Now the store has seen the colleague's names. The next save must still treat "Tea" and the
  // missing Chinese name as things not changed here, and not as a wish to undo them.
  await refreshServerProjects();
  // Compared with what was saved first, only the Japanese name and the declarations differ. So the
  // merged names are "Tea house" in English from the colleague, "茶屋" from here, and "茶馆" from the
  // colleague.
  const mine = { localizedNames: { en: "Tea", ja: "茶屋" }, declarations: ["multiplatform"] };
  assert.equal((await save("Tea", { ...shown, ...mine })).errMessage, "");

  const packageJson = JSON.parse(await readFile(path.join(folderPath, "package.json"), "utf8"));
  const here = { name: packageJson.name, projectInfo: packageJson.orvanta.projectInfo };
  const { data: list } = await apiClient.listWorkflows();
  // The folder and the server have to agree after the merge, so package.json and the listed
  // project are held to the same values.
  for (const description of [here, list!.find((listed) => listed.id === id)!]) {
    assert.equal(description.name, "Tea house");
    assert.deepEqual(description.projectInfo, {
      ...shown,
      localizedNames: { ...localizedNames, ja: "茶屋" },
      declarations: ["multiplatform"],
    });
  }
});

test("the open project goes on under the id that its package got in the terminal", async (t) => {
  const store = await startSignedInStore(t);
  const { id, folderPath } = await openNewProject(store.application, "");
  await loadWorkflows();
  useDesktopStore.setState({ workflowConversations: { [id]: { sessions: [] } } });
  // Changes the package while the project is open. No action of the store is called, so the store
  // has to follow by itself.
  const nextId = await givePackageId(folderPath);
  await store.until(({ selectedWorkflow }) => selectedWorkflow === nextId);
  await store.until(({ structure, structureLoading }) => structure && !structureLoading);
  const { localProjects, workflowConversations } = state();
  assert.deepEqual(
    [localProjects.map((project) => project.id), Object.keys(workflowConversations)],
    [[nextId], [nextId]],
  );

  const changes = () => store.application.events("onLocalProjectFilesChanged").length;
  const before = changes();
  await writeFile(path.join(folderPath, "new.txt"), "");
  await store.until(({ fileEntries }) => fileEntries.some((entry) => entry.path === "new.txt"));
  // A watcher left over from the old id would report the same file once more. The pause lets such
  // a second event arrive before they are counted.
  await pause(200);
  assert.equal(changes(), before + 1, "one watcher tells of it");
});

test("projects whose folders change places keep their conversations, and the one that waits says so", async (t) => {
  const store = await startTestStore(t);
  const [first, second] = [
    await openNewProject(store.application, ""),
    await openNewProject(store.application, ""),
  ];
  const ids = [await givePackageId(first.folderPath), await givePackageId(second.folderPath)];
  await loadWorkflows({ selectDefault: false });
  // One conversation for each id, so that one that is lost, or moved to the other project, shows
  // in the keys.
  useDesktopStore.setState({
    workflowConversations: { [ids[0]!]: { sessions: [] }, [ids[1]!]: { sessions: [] } },
  });
  await rename(first.folderPath, `${first.folderPath}-old`);
  // The second project now lies where the store still has the first, as the lists were loaded
  // before. What the folder's package says has to decide, not its path: the import opens ids[1].
  await rename(second.folderPath, first.folderPath);
  store.application.shell.picks.push([first.folderPath]);
  await importLocalFolder();
  const { selectedWorkflow, workflowConversations, localProjects } = state();
  assert.equal(selectedWorkflow, ids[1]);
  assert.deepEqual(Object.keys(workflowConversations), ids);
  // The first project has lost its place but stays listed with a problem, and its conversation
  // waits under its id.
  const { problem } = localProjects.find(({ id }) => id === ids[0])!;
  assert.match(problem!.message, /^Another project lies in /);
});

test("tools stay off, and entered values stay, when a project gets another id, also while the window is closed", async (t) => {
  const storage = new Map<string, string>();
  const localStorage = {
    getItem: (key: string) => storage.get(key) ?? null,
    setItem: (key: string, text: string) => storage.set(key, text),
  };
  // Keeps the whole descriptor and not just the value, so that a getter is put back as one. Where
  // there was none, the property is deleted afterwards.
  const own = Object.getOwnPropertyDescriptor(globalThis, "localStorage");
  Object.defineProperty(globalThis, "localStorage", { value: localStorage, configurable: true });
  t.after(() => {
    if (own) Object.defineProperty(globalThis, "localStorage", own);
    else Reflect.deleteProperty(globalThis, "localStorage");
  });
  const store = await startSignedInStore(t);
  const { id } = await openNewProject(store.application, "");
  await loadWorkflows();
  const scope = { resolvedTarget: "dev", entrypointId: "main", tools: [{ name: "write" }] };
  const off = { enabled: false, autoApprove: true };
  setToolPermissionPolicy(id, "write", off, scope);
  const draft = { argsText: "--to Ada" };
  changeEntrypointDraft(`["${id}","dev","main"]`, () => draft);
  const readChoices = (projectId: string) => {
    // Choices are kept under a JSON array of project, target and entry point, so a new project id
    // means a new key in each place that holds them.
    const key = `["${projectId}","dev","main"]`;
    const stored = JSON.parse(storage.get("orvanta:tool-permissions:v1")!);
    // Looks in three places: the policies in the store, their stored text, and the drafts, which
    // are read from the store alone.
    return [state().toolPermissionPolicies[key], stored[key], state().entrypointDrafts[key]];
  };
  const { id: nextId } = (await createServerApplication(id)).data!;
  assert.deepEqual(readChoices(nextId), [{ write: off }, { write: off }, draft]);
  // The choices have to move and not be copied: nothing may be left under the old id.
  assert.deepEqual(readChoices(id), [undefined, undefined, undefined]);

  const other = await openNewProject(store.application, "");
  setToolPermissionPolicy(other.id, "write", off, scope);
  // Acts as a closed window: no project is open or listed, so the store can't notice the new id
  // when the package gets it.
  useDesktopStore.setState({ ...clearSelectedWorkflowState(), localProjects: [] });
  const otherNextId = await givePackageId(other.folderPath);
  await store.application.call("listLocalProjects");
  // Empties what the host remembers of new ids in memory, as a restart would, so that the load
  // below depends on what finishInterruptedProjectChanges brings back.
  projectState.nextIds.clear();
  await finishInterruptedProjectChanges();
  await loadWorkflows({ selectDefault: false });
  // The last value is undefined because no draft was entered for this project, not because one was
  // lost.
  assert.deepEqual(readChoices(otherNextId), [{ write: off }, { write: off }, undefined]);
});

test("a project that nobody has watched is opened under the id that it has now", async (t) => {
  const store = await startTestStore(t);
  const { id, folderPath } = await openNewProject(store.application, "");
  await loadWorkflows({ selectDefault: false });
  const nextId = await givePackageId(folderPath);
  // The second time, only an address from before still has the old id.
  for (let opening = 1; opening <= 2; opening += 1) {
    useDesktopStore.setState(clearSelectedWorkflowState());
    // Asks for the old id both times. The opening has to lead to the new one without listing the
    // project twice.
    assert.equal(await selectWorkflow(id, "local"), true);
    const { selectedWorkflow, localProjects } = state();
    assert.deepEqual([selectedWorkflow, localProjects.length], [nextId, 1]);
  }
});

test("a new project can be opened under the id that it has got, whatever the server says then", async (t) => {
  const store = await startSignedInStore(t);
  const { id } = await openNewProject(store.application, "");
  const { files } = await store.application.call("readLocalProjectFiles", id);
  await loadWorkflows({ selectDefault: false });
  const refused = { errCode: 503, errMessage: "Not now." };
  const refusal = t.mock.method(apiClient, "updateWorkflowProjectInfo", async () => refused);
  const made = await createWorkflow("made", files);
  // The refusal covers the creation alone. With the real method back, the copy reaches the server,
  // which gives one case of each status below.
  refusal.mock.restore();
  const target = { kind: "local" };
  const copied = await cloneProject({
    sourceKind: "local",
    sourceProjectId: made.data!.project.id,
    displayName: "Copy",
    target,
  });
  for (const [{ data }, name, status] of [
    [made, "made", "failed"],
    [copied, "Copy", "created"],
  ] as const) {
    assert.equal(data!.remote.status, status);
    // Opens by the id in the result, which has to be the final one even where the server's part
    // failed; an id from before the binding would be out of date.
    assert.equal(await selectWorkflow(data!.project.id), true);
    assert.deepEqual([state().selectedWorkflowName, state().files.length], [name, files.length]);
  }
});

test("a server project comes whole, beside or in place of the one that was here, but to nobody else", async (t) => {
  const store = await startSignedInStore(t);
  const { call } = store.application;
  const { id, folderPath } = await openNewProject(store.application, "");
  const picture = Buffer.from([137, 80, 78, 71, 0, 255]);
  await writeFile(path.join(folderPath, "image.png"), picture);
  await writeFile(path.join(folderPath, "README.md"), "");
  await loadWorkflows({ selectDefault: false });
  const { id: projectId, projectInfo } = (await createServerApplication(id)).data!;
  await call("runOrvantaCli", [
    "upload",
    projectId,
    "--path",
    folderPath,
    "--release-log",
    "First",
  ]);
  const change = { sourceKind: "local", projectId, name: "Renamed", projectInfo } as const;
  assert.equal((await updateProjectInfo(change)).errCode, 0);
  const { local, server } = state().workflows[0]!;
  assert.deepEqual([local!.name, server!.name], ["Renamed", "Renamed"]);

  // Gives the error code on failure, otherwise whether the local project has the server's id: true
  // for the project itself, false for a separate copy.
  const bring = async (mode: "download" | "copy") => {
    const place = { targetDirectoryName: mode, displayName: mode };
    const { errCode, data } = await localizeServerProject({ projectId, mode, ...place });
    if (errCode !== 0) return errCode;
    const { project } = data!.root;
    assert.equal(state().selectedWorkflow, project.id);
    assert.deepEqual(await readFile(path.join(project.folderPath, "image.png")), picture);
    return project.id === projectId;
  };
  assert.equal(await bring("copy"), false);
  // The project is still on this machine here, so the download takes its place under the same id.
  // After the deletion below, the same call has to bring it back from nothing.
  assert.equal(await bring("download"), true, "the one that is here");
  assert.equal((await deleteProject({ sourceKind: "local", projectId })).errCode, 0);
  assert.equal(await bring("download"), true);

  // Taken before the mock replaces it, or the mock would call itself.
  const { getProjectGroupDownload } = apiClient;
  t.mock.method(apiClient, "getProjectGroupDownload", async (name: string) => {
    const plan = await getProjectGroupDownload(name);
    // Signs out after the server has answered but before the store goes on with the plan, the
    // moment at which the files would still come to someone who is no longer signed in.
    setConnection({ mode: "local", apiKey: "", user: undefined });
    return plan;
  });
  const { length } = state().localProjects;
  assert.equal(await bring("copy"), 499);
  // Asks the host and not the store, so a folder that was registered before the copy was given up
  // would be found.
  assert.equal((await call("listLocalProjects")).length, length);
  assert.deepEqual([state().loading, state().projectAction], [false, null]);
});

test("what is typed goes neither with another folder nor with its project without a question", async (t) => {
  const store = await startTestStore(t);
  const { shell } = store.application;
  const { id, folderPath } = await openNewProject(store.application, "");
  await loadWorkflows();
  updateFileContent("index.ts", "");
  // Answers no to whatever the store asks, so both actions below have to stop at their question.
  store.answer = () => false;
  shell.picks.push([folderPath]);
  await importLocalFolder();
  // The pick is still waiting, so the import stopped before the folder dialog, and the unsaved
  // file is still marked as changed.
  assert.deepEqual([shell.picks.length, state().dirtyFilePaths], [1, ["index.ts"]]);
  assert.equal((await deleteProject({ sourceKind: "local", projectId: id })).errCode, 499);
  assert.deepEqual([state().localProjects.length, state().dirtyFilePaths], [1, ["index.ts"]]);
});
