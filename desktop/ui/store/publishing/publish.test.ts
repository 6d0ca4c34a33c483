/*
 * Runs publishing from the store down to a test server and checks what the user would see: the
 * progress, the output, the unsaved files and the versions. Most tests start from a project that
 * exists on this machine and on the server, then call publish and compare the store's state with
 * what the server holds. The server's beforeStep hook lets a test pause, fail or interfere at a
 * named step, and the store's hold does the same for a call to the host. The state is one shared
 * store, so each test reads it anew through state() and progress() instead of keeping a copy.
 */
import assert from "node:assert/strict";
import { mkdir, mkdtemp, rm, writeFile } from "node:fs/promises";
import { tmpdir } from "node:os";
import path from "node:path";
import { test } from "node:test";
import { initI18n } from "@orvanta/shared/i18n";
import { openNewProject } from "@orvanta/testing/application";
import { publishProject, type ServerOptions } from "@orvanta/testing/server";
import { startSignedInStore } from "@orvanta/testing/store";
import { formatPublishProgressText } from "../../model/publishing/index.ts";
import { apiClient } from "../../server/index.ts";
import {
  cancelPublish,
  createServerApplication,
  loadVersions,
  loadWorkflows,
  publish,
  resetPublishProgress,
  selectWorkflow,
  updateFileContent,
  updateProjectInfo,
  useDesktopStore,
  type PublishOptions,
} from "../index.ts";

// The assertions match English texts, so the language is fixed before any test runs.
initI18n({ preference: "en" });

const state = () => useDesktopStore.getState();
/**
 * The assertion is for the type alone: after a reset this does return null, and some tests compare
 * it with null.
 */
const progress = () => state().publishProgress!;

/** A project that is open and has its side on the server, where nothing has been published yet. */
async function openBoundProject(
  t: Parameters<typeof startSignedInStore>[0],
  server?: ServerOptions,
) {
  const store = await startSignedInStore(t, server);
  const { id } = await openNewProject(store.application, "");
  await loadWorkflows();
  const { data, errMessage } = await createServerApplication(id);
  assert.ok(data, errMessage);
  // The project's files arrive after the creation has answered, and the tests read them from the
  // state at once.
  await store.until(({ loading, files }) => !loading && files.length > 0);
  return { store, project: data };
}

// The save is held open so that a second edit falls between its start and its end. The first edit
// must reach the server, and the second must stay marked as unsaved.
test("a project is saved, sent, prepared and published, and what is typed meanwhile stays unsaved", async (t) => {
  const { store, project } = await openBoundProject(t);
  const phases: string[] = [];
  t.after(
    useDesktopStore.subscribe(({ publishProgress }) => {
      if (!publishProgress) return;
      const { phase, progress: percent } = publishProgress;
      // The subscriber hears of every change in the store, so a step is noted only when it differs
      // from the last one noted.
      if (phases.at(-1) !== `${phase} ${percent}`) phases.push(`${phase} ${percent}`);
    }),
  );
  const { content } = state().files[0]!;
  updateFileContent("index.ts", `${content}// 1`);
  const release = store.hold("saveLocalProjectFiles");
  // With a desktop target and no sourceMode, the mode becomes "source", which is checked below.
  // The target must equal the platform of the test host, or the publishing would be refused.
  const published = publish({
    releaseLog: " First ",
    executionTargets: { server: true, desktop: ["macos"] },
  });
  // The second edit has to wait until the save has been called with the first one.
  await store.until(() => store.calls.includes("saveLocalProjectFiles"));
  updateFileContent("index.ts", `${content}// 2`);
  release();
  assert.equal(await published, true, JSON.stringify(progress()));

  assert.deepEqual(
    phases.filter((phase) => phase !== "preparing 68"),
    ["saving 12", "saving 18", "uploading 48", "preparing 64", "publishing 82", "success 100"],
  );
  assert.match(store.questions[0]!.details![0]!, /^File count: \d$/);
  assert.match(formatPublishProgressText(progress().message), / was published as 0\.0\.1\.$/);
  assert.deepEqual([state().projectAction, state().loading], [null, false]);
  assert.deepEqual(state().dirtyFilePaths, ["index.ts"]);
  // The lists are read again after the publishing, so their new values are waited for.
  await store.until(({ versions }) => versions[0]?.sourceMode === "source");
  await store.until(({ workflows }) => workflows[0]!.latest === "0.0.1");
  assert.equal(state().nextVersion, "0.0.2");
  const { data: sent } = await apiClient.getFiles(project.id, "latest");
  // The server holds the text of the first edit, although the editor had the second one before the
  // upload began.
  assert.match(sent!.files.find((file) => file.path === "index.ts")!.content, /\/\/ 1$/);
});

// The server is stopped at "installing" until finish is called, so cancelling hits a job that is
// surely under way.
test("the server's work goes on when the user no longer waits, and is found again", async (t) => {
  const { promise: goOn, resolve: finish } = Promise.withResolvers<void>();
  const { store, project } = await openBoundProject(t, {
    beforeStep: (step) => (step === "installing" ? goOn : undefined),
  });
  // Lets the server's step end even when an assertion fails first.
  t.after(() => finish());
  const published = publish();
  await store.until(({ publishProgress }) => publishProgress?.preparationStage === "installing");
  // Both calls pass the first check, as neither has waited yet. The one that comes second after
  // the wait reads the state again and must not disturb the result.
  await Promise.all([cancelPublish(), cancelPublish()]);
  assert.equal(await published, false);
  assert.deepEqual([progress().phase, progress().resultPhase], ["cancelled", "preparing"]);
  assert.deepEqual([state().projectAction, state().loading], [null, false]);

  resetPublishProgress();
  assert.equal(progress(), null);
  // Loading the versions finds the job that still runs on the server and shows it under its own
  // progress, which can be cancelled again.
  await loadVersions(project.id);
  assert.partialDeepStrictEqual(progress(), { phase: "preparing", progress: 66, canCancel: true });
  finish();
  // It ends as "prepared" and not as "success": following a job yields a draft, and nothing
  // publishes it.
  await store.until(({ publishProgress }) => publishProgress?.phase === "prepared");
});

// The other upload is started from within the server's "committing" step, after one's own files
// were sent and before the publishing is over.
test("what somebody else uploads meanwhile is not published as one's own", async (t) => {
  let meanwhile: (() => Promise<unknown>) | undefined;
  const { project } = await openBoundProject(t, {
    async beforeStep(step) {
      if (step !== "committing") return;
      const upload = meanwhile;
      // Cleared before the call, so the upload runs once even if it comes to "committing" itself.
      meanwhile = undefined;
      await upload?.();
    },
  });
  const { serverUrl: url, apiKey } = state().connection;
  const upload = (files: Record<string, string>) =>
    publishProject({ url, apiKey }, { ...project, files, isDraft: true });
  const [source] = state().files.filter((file) => file.path === "index.ts");

  meanwhile = () => upload({ "index.ts": `${source!.content}// theirs` });
  assert.equal(await publish(), false);
  assert.partialDeepStrictEqual(progress(), { phase: "failed", resultPhase: "publishing" });
  assert.match(formatPublishProgressText(progress().errMessage!), /^Somebody else has uploaded/);

  // An upload that the server turns down leaves one's own draft in place, so the publishing
  // succeeds.
  meanwhile = () => assert.rejects(upload({ "index.ts": "" }));
  assert.equal(await publish(), true, JSON.stringify(progress()));
});

// The server gets a folder that the test knows, so that the project can be deleted behind its back
// while the local binding remains.
test("a project that the server has lost is made anew there, under the id that it has", async (t) => {
  const dataDir = await mkdtemp(path.join(tmpdir(), "orvanta-server-"));
  t.after(() => rm(dataDir, { recursive: true, force: true }));
  const { project } = await openBoundProject(t, { dataDir });
  await rm(path.join(dataDir, "projects", project.id), { recursive: true });
  assert.equal(await publish(), true, JSON.stringify(progress()));

  const { selectedWorkflow, localProjects, workflows } = state();
  assert.equal(selectedWorkflow, project.id);
  // The local project is neither doubled nor renamed, and the progress names the same id as the
  // selection.
  assert.deepEqual([localProjects.length, progress().workflowId], [1, selectedWorkflow]);
  assert.ok(workflows.find(({ id }) => id === selectedWorkflow)!.server);
  const { projectInfo, appCard } = project;
  const described = { name: "Tea", projectInfo, appCard };
  // Editing the project's details afterwards shows that the binding works again; an empty
  // errMessage means success.
  const saved = await updateProjectInfo({
    sourceKind: "local",
    projectId: selectedWorkflow,
    ...described,
  });
  assert.equal(saved.errMessage, "");
});

test("a failure is shown at its step, with what the server says", async (t) => {
  // Read anew at each step, so the test can move the failure to another step while the same server
  // keeps running.
  let failingStep = "bundling";
  const { store, project } = await openBoundProject(t, {
    beforeStep(step) {
      if (step === failingStep) throw new Error("No room.");
    },
  });
  assert.equal(await publish(), false);
  assert.partialDeepStrictEqual(progress(), { phase: "failed", resultPhase: "preparing" });
  // A failed preparation names its stage before the reason, unlike the failure of the publishing
  // step further down.
  assert.match(formatPublishProgressText(progress().errMessage!), /^Bundling.* failed: No room\.$/);

  // As after another project.
  useDesktopStore.setState({ publishProgress: null });
  await loadVersions(project.id);
  assert.partialDeepStrictEqual(progress(), { phase: "failed", resultPhase: "preparing" });
  resetPublishProgress();
  await loadVersions(project.id);
  assert.equal(progress(), null, "it has been read and closed");

  failingStep = "publishing";
  assert.equal(await publish(), false);
  assert.partialDeepStrictEqual(progress(), { phase: "failed", resultPhase: "publishing" });
  assert.equal(formatPublishProgressText(progress().errMessage!), "No room.");

  const { content } = state().files.find((file) => file.path === "index.ts")!;
  // The import leads out of the project, so the upload fails with a message that contains
  // "cancelled". It must still count as a failure, since during the upload just the exact line
  // "Upload cancelled." means a cancellation.
  updateFileContent(
    "index.ts",
    `import * as orders from "../cancelled-orders/index.ts";\n${content}`,
  );
  assert.equal(await publish(), false);
  assert.partialDeepStrictEqual(progress(), { phase: "failed", resultPhase: "uploading" });

  // Answering no to the question before the upload ends it as cancelled at the saving step.
  store.answer = () => false;
  assert.equal(await publish(), false);
  assert.partialDeepStrictEqual(progress(), { phase: "cancelled", resultPhase: "saving" });
  assert.deepEqual([state().projectAction, state().loading], [null, false]);
});

test("what can't be published is refused before anything begins", async (t) => {
  const { store, project } = await openBoundProject(t);
  // Takes the desktop platforms as a rest list: targets(true, "windows") gives { server: true,
  // desktop: ["windows"] }.
  const targets = (server: boolean, ...desktop: ("macos" | "windows")[]) => ({ server, desktop });
  const refused: [options: PublishOptions, errCode: number, message: RegExp][] = [
    [{ executionTargets: targets(false) }, 400, /must enable Server execution/],
    [{ executionTargets: targets(true, "windows") }, 400, /only the local execution target/],
    [
      { executionTargets: targets(true, "macos"), sourceMode: "bundled" },
      400,
      /require sourceMode/,
    ],
  ];
  const assertRefused = async (options: PublishOptions, errCode: number, message: RegExp) => {
    assert.equal(await publish(options), false);
    const { output } = state();
    assert.ok(output.type === "error");
    assert.equal(output.errCode, errCode);
    assert.match(output.errMessage, message);
    // A refusal goes to the output and must not leave a progress behind.
    assert.equal(progress(), null);
  };
  for (const refusal of refused) await assertRefused(...refusal);
  useDesktopStore.setState(({ connection }) => ({ connection: { ...connection, apiKey: "" } }));
  await assertRefused({}, 401, /signing in/);
  // The key is still empty here, so the 409 also shows that a missing package id is told before
  // the sign-in is asked for.
  useDesktopStore.setState({ localProjects: [{ ...project, packageId: null }] });
  await assertRefused({}, 409, /UUID binding/);
  // Covers all the refusals above: the command-line tool was not started for one of them.
  assert.deepEqual(
    store.calls.filter((name) => name === "runOrvantaCli"),
    [],
  );
});

// The board is written to disk by hand and opened through the folder dialog, while its data source
// is an ordinary project that exists on the server but has no published version yet.
test("a board is published together with the project whose data it reads", async (t) => {
  const store = await startSignedInStore(t);
  const { application } = store;
  const workflow = await openNewProject(application, "");
  await loadWorkflows({ selectDefault: false });
  const { data: source } = await createServerApplication(workflow.id);
  const folder = path.join(application.home, "board");
  await mkdir(folder);
  const dataSources = [
    { id: "tea", kind: "workflow-kv", projectId: source!.id, keyPrefixes: ["tea:"] },
  ];
  const boardId = crypto.randomUUID();
  const packageJson = {
    id: boardId,
    name: "board",
    version: "1.0.0",
    orvanta: { projectType: "kanban", kanban: { dataSources } },
  };
  await writeFile(path.join(folder, "package.json"), JSON.stringify(packageJson));
  await writeFile(path.join(folder, "index.html"), "<h1>Tea</h1>");
  await writeFile(path.join(folder, "kanban.json"), JSON.stringify({ version: 1, params: [] }));
  // Queued before the call, because the folder dialog takes its answer from here.
  application.shell.picks.push([folder]);
  await application.call("openLocalWorkspaceDirectory");
  await loadWorkflows({ selectDefault: false });
  assert.equal(await selectWorkflow(boardId), true);
  await store.until(({ loading }) => !loading);

  const { folderPath } = source!;
  const tea = { sourceId: "tea", projectId: source!.id };
  // Either list alone would make this a project group, which the tool publishes in one go.
  const published = await publish({
    sourceMode: "source",
    dependencies: [{ ...tea, path: folderPath }],
    dataGrants: [{ ...tea, keyPrefixes: ["tea:"] }],
  });
  assert.equal(published, true, JSON.stringify(progress()));
  // The version comes from the server's count and not from package.json, which says 1.0.0.
  assert.equal(progress().version, "0.0.1");
  // Both projects must reach 0.0.1, which shows that the source was published along with the
  // board.
  await store.until(({ workflows }) => workflows.every(({ latest }) => latest === "0.0.1"));
  const { data } = await apiClient.getProjectDependencies(boardId, "latest");
  // The server must know the source as delivered with the board and its data as open to it.
  assert.partialDeepStrictEqual(data!.dependencies[0], {
    dependency: { delivery: "included", version: "0.0.1" },
    dataAuthorized: true,
  });
});
