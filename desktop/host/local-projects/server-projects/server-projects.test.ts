/*
 * Drives local projects through a test application and checks that their runs, values,
 * conversations and folders survive a change of id or an interrupted operation. For four
 * operations, a separate process leaves a copy of the home folder for each step, and the
 * application starts again on each copy in turn. Those tests gather what they find in a set, so
 * that they also prove that the steps reached both the state before and the one after. The other
 * tests interfere with one operation instead: by a run that goes on, a failing move, a changed
 * `package.json`, an outdated id or an unusable folder.
 */
import assert from "node:assert/strict";
import { execFile } from "node:child_process";
import { mkdir, readdir, readFile, rename, rm, writeFile } from "node:fs/promises";
import path from "node:path";
import { test, type TestContext } from "node:test";
import { setTimeout as pause } from "node:timers/promises";
import { promisify } from "node:util";
import { createLocalWorkflowKVStore } from "orvanta/stores";
import { updatePackageJson } from "@orvanta/shared/project-files";
import {
  openNewProject,
  startTestApplication,
  type TestApplication,
} from "@orvanta/testing/application";
import { createTemporaryFolder } from "@orvanta/testing/folders";
import { resolveLocalProjectDataPaths } from "../index.ts";
import { createTestGroup, SOURCE_ID } from "./group.testing.ts";

const RECORDED_PROCESS = path.join(import.meta.dirname, "fixtures/recorded-process.ts");
/**
 * The binding carries the same id that the tests write into `package.json`, so a project ends up
 * under `SOURCE_ID` either way.
 */
const BINDING = { projectId: SOURCE_ID, serverUrl: "https://server.example" };

/** The timer keeps the process of the run alive, which would end with nothing left to do. */
const WAIT_FOR_CANCEL = `const timer = setInterval(() => {}, 1000);
  await new Promise((end) => context.abortSignal.addEventListener("abort", end));
  clearInterval(timer);`;

/** Starts the application again for each step of an operation, as if it had been killed there. */
async function* restartAfterEachStep(
  t: TestContext,
  { home, shell, restart }: TestApplication,
  operation: string,
  projectId = "",
): AsyncGenerator<TestApplication> {
  const copies = createTemporaryFolder(t);
  // The application has to quit first, or two processes would work on the same home folder.
  await shell.quit();
  await promisify(execFile)(process.execPath, [
    RECORDED_PROCESS,
    home,
    copies,
    operation,
    projectId,
  ]);
  for (const step of await readdir(copies)) {
    // A folder can't be renamed onto one that still has content, so the old home goes first. The
    // copy must come to the same path, because the tests work out their paths from
    // `application.home` once, before the first restart.
    await rm(home, { recursive: true });
    await rename(path.join(copies, step), home);
    const application = await restart();
    yield application;
    // Runs when the loop of the test asks for the next step, and so before the home folder is
    // removed under the application.
    await application.shell.quit();
  }
}

test("a project that is being bound when the process is killed keeps all that it has", async (t) => {
  const application = await startTestApplication(t);
  const { id } = await openNewProject(application, `await context.kv.workflow.setValue("a", 1);`);
  const { runRecord } = await application.call("runLocalProject", id, []);
  const userData = path.join(application.home, "user-data");

  // Takes the id from the list, not from the caller, and so works on either side of the binding. A
  // second project, a lost run or a lost value fails here.
  const readWholeProject = async ({ call }: TestApplication) => {
    const [project, ...others] = await call("listLocalProjects");
    assert.deepEqual(others, []);
    const { packageId, folderPath } = project!;
    const runs = await call("listLocalRunRecords", project!.id);
    assert.deepEqual(
      runs.map(({ runId }) => runId),
      [runRecord!.runId],
    );
    // Values are filed under the package id, or under the folder's name where there is none.
    // Binding can change this name, yet the value 1 must be found under whichever holds now.
    const workflowName = packageId ?? path.basename(folderPath);
    const { kvStoreDir: rootDir } = resolveLocalProjectDataPaths(userData, folderPath);
    const values = createLocalWorkflowKVStore({ rootDir });
    assert.equal(await values.getValue({ scope: "workflow", workflowName, key: "a" }), 1);
    return project!;
  };
  const ids = new Set<string>();
  for await (const restarted of restartAfterEachStep(t, application, "bind", id)) {
    const project = await readWholeProject(restarted);
    ids.add(project.id);
    // Where the step came late enough, the project already has `SOURCE_ID`, and this binds it a
    // second time. That must succeed as well as finishing a binding that was cut short.
    await restarted.call("bindLocalProjectToServer", project.id, BINDING);
    assert.equal((await readWholeProject(restarted)).id, SOURCE_ID);
  }
  // A third id would fail here, and so would steps that show just one side of the change.
  assert.deepEqual(ids, new Set([id, SOURCE_ID]));
});

test("a group that is being downloaded when the process is killed comes whole or not at all", async (t) => {
  const application = await startTestApplication(t);
  const parent = path.join(application.home, "Documents/workflow-projects");
  const counts = new Set<number>();
  for await (const { call } of restartAfterEachStep(t, application, "download")) {
    const projects = await call("listLocalProjects");
    counts.add(projects.length);
    // Compares folders with records in both directions: a folder that no project claims fails as
    // much as a project without its folder. Before the first download the parent may be missing,
    // which counts as empty.
    assert.deepEqual(
      new Set(await readdir(parent).catch(() => [])),
      new Set(projects.map(({ folderPath }) => path.relative(parent, folderPath))),
    );
    // Downloading again must work from both states: from 0 projects it brings two, and from 2 it
    // adds none.
    const group = await call("materializeServerProjectGroup", createTestGroup());
    assert.equal(group.complete, true);
    assert.equal((await call("listLocalProjects")).length, 2);
  }
  // A count of 1 would be half a group.
  assert.deepEqual(counts, new Set([0, 2]));
});

test("a project that is being copied when the process is killed has a whole copy or none", async (t) => {
  const application = await startTestApplication(t);
  const { id } = await openNewProject(application, "");
  const parent = path.join(application.home, "Documents/workflow-projects");
  const counts = new Set<number>();
  for await (const { call } of restartAfterEachStep(t, application, "copy", id)) {
    const projects = await call("listLocalProjects");
    counts.add(projects.length);
    // The original lies outside this parent. So one project means that nothing is here, and two
    // mean "Copy" alone; an unfinished folder under another name would fail.
    assert.deepEqual(await readdir(parent).catch(() => []), projects.length === 1 ? [] : ["Copy"]);
  }
  assert.deepEqual(counts, new Set([1, 2]));
});

test("a project whose files are being replaced when the process is killed has the old or the new ones", async (t) => {
  const application = await startTestApplication(t);
  const { id, folderPath } = await openNewProject(application, "");
  const found = new Set<string>();
  const before = await readdir(application.home);
  // Git's own data, once as a folder and once as a plain file inside a library. Both must outlast
  // the replacement, while `a.txt` beside them is not expected to.
  const ownFiles = [".git/HEAD", "libraries/other/.git"].map((name) => path.join(folderPath, name));
  for (const file of [...ownFiles, path.join(folderPath, "libraries/other/a.txt")]) {
    await mkdir(path.dirname(file), { recursive: true });
    await writeFile(file, "own");
  }
  for await (const { call } of restartAfterEachStep(t, application, "replace", id)) {
    const { project, files } = await call("readLocalProjectFiles", id);
    // Version and number of files are joined so that a mixture shows: the new `package.json` with
    // the old files would give "2.0.0 3", which the final set doesn't hold.
    found.add(`${project.version} ${files.length}`);
    for (const file of ownFiles) assert.equal(await readFile(file, "utf8"), "own");
    // Nothing may be left beside the project, such as a folder that was used for the exchange.
    assert.deepEqual(await readdir(path.dirname(folderPath)), before);
  }
  assert.deepEqual(found, new Set(["1.0.0 3", "2.0.0 2"]));
});

test("a project is bound when its run has ended", async (t) => {
  const application = await startTestApplication(t);
  const { call, events } = application;
  const { id } = await openNewProject(application, WAIT_FOR_CANCEL);
  const running = call("runLocalProject", id, [], { requestId: "run" });
  // The run isn't awaited, as it ends only when it is cancelled. Its first event shows that it has
  // begun; without this wait, the binding could come before it and succeed.
  while (events("onLocalProjectRuntimeEvent").length === 0) await pause(10);
  await assert.rejects(call("bindLocalProjectToServer", id, BINDING), {
    message: "This local project is running. Wait until its run has ended, then try again.",
  });
  await call("cancelOrvantaCli", "run");
  const { runRecord } = await running;
  await call("bindLocalProjectToServer", id, BINDING);
  const runs = await call("listLocalRunRecords", SOURCE_ID);
  assert.deepEqual([runs.length, runs[0]!.runId], [1, runRecord!.runId]);
});

test("what a page saves while a binding fails stays with its project", async (t) => {
  const application = await startTestApplication(t);
  const { call, host } = application;
  const { id } = await openNewProject(application, "");
  const noon = "2026-01-05T12:00:00.000Z";
  const session = {
    conversationId: "c",
    contextKey: "",
    title: "Hi",
    titleLocked: false,
    createdAt: noon,
    updatedAt: noon,
    messages: [],
  };
  let saved: Promise<void> | undefined;
  // Saves a conversation under the old id in the middle of the move, then makes the move fail. The
  // save can't be awaited here: `holdWrites` holds such writes back until the change is over, so
  // each would wait for the other.
  const failToMove = () => {
    const changes = {
      runningMessageIds: [],
      removedConversationIds: [],
      activeConversationIds: {},
    };
    saved = call("saveLocalConversationChanges", { [id]: { ...changes, sessions: [session] } });
    throw new Error("The disk is full.");
  };
  await host.store.withMigrationFileReferenceWrite((database) =>
    t.mock.method(database, "rebindWorkflowId", failToMove),
  );
  await assert.rejects(call("bindLocalProjectToServer", id, BINDING), /The disk is full/);
  await saved;
  const { workflowConversations } = await call("readLocalDesktopState");
  // Had the held save gone to the id that the project was about to get, `SOURCE_ID` would stand
  // here.
  assert.deepEqual(Object.keys(workflowConversations), [id]);
});

test("a project whose package has got an id goes on under it with all that it has", async (t) => {
  const application = await startTestApplication(t);
  const { call, host } = application;
  const { id, folderPath } = await openNewProject(
    application,
    `if (args.length > 0) { ${WAIT_FOR_CANCEL} }
    else console.log(await context.kv.workflow.updateValue("count", (count) => Number(count ?? 0) + 1));`,
  );
  // Each call adds one to the stored count and prints it. The waiting run takes the other branch
  // and leaves the count alone, so the next successful call prints "2", provided that the values
  // have followed the project to its new id.
  const readCount = async () => (await call("runLocalProject", id, [])).stdout.trim();
  assert.equal(await readCount(), "1");

  // As long as it runs, it is found as it was, and nothing is divided between two ids.
  const running = call("runLocalProject", id, ["wait"], { requestId: "run" });
  while (!host.toolRequests.isProjectRunning(id)) await pause(10);
  await updatePackageJson(folderPath, (packageJson) => ({ ...packageJson, id: SOURCE_ID }));
  assert.equal((await call("listLocalProjects"))[0]!.id, id);
  await assert.rejects(readCount(), /^Error: This local project is running/);
  await call("cancelOrvantaCli", "run");
  await running;

  // The page still knows the old id.
  assert.equal(await readCount(), "2");
  // The two counting runs and the cancelled one. The refused run has left no record.
  assert.equal((await call("listLocalRunRecords", id)).length, 3);
  const projects = await call("listLocalProjects");
  assert.deepEqual(
    projects.map((project) => [project.id, project.packageId]),
    [[SOURCE_ID, SOURCE_ID]],
  );
});

test("a page that was not told yet of a project's new id reaches the project by the old one", async (t) => {
  const application = await startTestApplication(t);
  const { call, host, shell } = application;
  const { id, folderPath } = await openNewProject(application, WAIT_FOR_CANCEL);
  const target = { kind: "project", projectId: id } as const;
  const { sessionId } = await call("createTerminalSession", target, 80, 24);
  await call("bindLocalProjectToServer", id, BINDING);

  // The same session comes back for the old id, instead of a second terminal for the same project.
  assert.equal((await call("createTerminalSession", target, 80, 24)).sessionId, sessionId);
  await call("openLocalProjectFolder", id);
  assert.deepEqual(shell.openedDirectories, [folderPath]);
  assert.equal((await call("getDeveloperAssistantLinks", id)).projectId, SOURCE_ID);

  const running = call("runLocalProject", id, [], { requestId: "run" });
  // Asks by the new id although the run was started by the old one. If it were kept under the old
  // id, this loop would not end.
  while (!host.toolRequests.isProjectRunning(SOURCE_ID)) await pause(10);
  // The next page knows the new id alone.
  const { liveRuns } = await call("readLocalDesktopState");
  assert.deepEqual(
    liveRuns.map(({ projectId }) => projectId),
    [SOURCE_ID],
  );
  await call("cancelOrvantaCli", "run");
  await running;

  assert.deepEqual(await call("removeLocalProjectRegistration", id), { projectId: SOURCE_ID });
});

test("what is stored of a project is found at once when its package got an id meanwhile", async (t) => {
  const application = await startTestApplication(t);
  const { id, folderPath } = await openNewProject(application, "");
  await application.call("runLocalProject", id, []);
  await application.shell.quit();
  // Changed while no application runs, so no listing can have noticed it. The first call after the
  // restart asks for the runs by the new id straight away.
  await updatePackageJson(folderPath, (packageJson) => ({ ...packageJson, id: SOURCE_ID }));
  const { call } = await application.restart();
  assert.equal((await call("listLocalRunRecords", SOURCE_ID)).length, 1);
});

test("the page can show in its language why a group was not written", async (t) => {
  const { call, home } = await startTestApplication(t);
  // A file's path, where no directory can be made, so that `resolveLocalProjectParentDir` fails.
  const preferredParentDir = path.join(home, "user-data/orvanta.sqlite");
  await assert.rejects(
    call("materializeServerProjectGroup", createTestGroup({ preferredParentDir })),
    ({ orvantaI18n }: any) => orvantaI18n.key === "projectGroupMaterializationFailed",
  );
});
