/*
 * Drives a whole test application against a local feed of built-in projects and looks at three
 * things: the states the page is told, the registered projects and the folders on disk. start
 * launches both and follow adds helpers for reading them. Tests steer timing through the feed, by
 * slowing it down or by holding an answer back until the test sends it. Projects live under the
 * user data folder, one folder a version, beside current.json and a shared .staging folder.
 */
import assert from "node:assert/strict";
import { existsSync } from "node:fs";
import type { ServerResponse } from "node:http";
import { mkdir, readdir, readFile, rename, rm, stat, writeFile } from "node:fs/promises";
import path from "node:path";
import { test, type TestContext } from "node:test";
import { setTimeout as pause } from "node:timers/promises";
import { startTestApplication, type TestApplication } from "@orvanta/testing/application";
import {
  BUILTIN_SOURCES,
  startBuiltinFeed,
  type BuiltinFeed,
} from "@orvanta/testing/builtin-projects";
import type { BuiltinProjectState } from "./types.ts";

interface TestProjects extends TestApplication {
  feed: BuiltinFeed;
  /** The folder of a project, or something in it. */
  place(...segments: string[]): string;
  stateOf(id: string): Promise<BuiltinProjectState>;
  /**
   * The folder a project is registered with, or undefined while it isn't registered.
   */
  registered(id: string): Promise<string | undefined>;
}

async function start(t: TestContext): Promise<TestProjects> {
  const feed = await startBuiltinFeed();
  t.after(() => feed.close());
  const env = { ...feed.env, WORKFLOW_LOCAL_SOURCE_MODE: "" };
  const machine = { platform: "darwin", arch: "arm64", desktopVersion: "2.0.0" };
  // The first request to the feed is left to the test, which can prepare its releases before.
  const builtinProjects = { ...machine, isFeedAskedAtStart: false };
  return follow(await startTestApplication(t, env, { builtinProjects }), feed);
}

/**
 * Separate from start because a restarted application needs new helpers while the feed goes on.
 */
function follow(application: TestApplication, feed: BuiltinFeed): TestProjects {
  const { call, host } = application;
  const root = path.join(host.options.userDataDirectory, "builtin-projects");
  return {
    ...application,
    feed,
    place: (...segments) => path.join(root, ...segments),
    stateOf: async (id) => (await call("listBuiltinProjects")).find((state) => state.id === id)!,
    registered: async (id) =>
      (await call("listLocalProjects")).find((project) => project.builtinId === id)?.folderPath,
  };
}

/** Waits for a state that the page hears of. */
async function heard(
  { events }: TestProjects,
  isMeant: (state: BuiltinProjectState) => boolean,
): Promise<BuiltinProjectState> {
  for (;;) {
    // Looks through the events from the beginning, not just new ones, so an old state that fits is
    // returned at once. The condition has to rule out earlier downloads. There is no time limit
    // here.
    const state = events("onBuiltinProjectStateChanged").find(isMeant);
    if (state) return state;
    await pause(5);
  }
}

test("an update leaves the new version alone, and the conversations where they were", async (t) => {
  const projects = await start(t);
  const { call, events, feed, place, registered } = projects;
  const first = await call("installBuiltinProject", "conversation");
  assert.deepEqual([first.status, first.installedVersion], ["available", "1.0.0"]);
  const heardOf = events("onBuiltinProjectStateChanged").filter(({ id }) => id === "conversation");
  // The whole way of a first install in order. A state may be told twice with the same status and
  // progress.
  assert.deepEqual(
    heardOf.map(({ status, progress }) => `${status} ${progress ?? ""}`.trim()),
    [
      "checking",
      "downloading 0",
      "downloading 0",
      "downloading 100",
      "installing",
      "installing",
      "available",
    ],
  );
  assert.equal(await registered("conversation"), place("conversation", "1.0.0"));

  await feed.publish("conversation", { version: "1.10.0" });
  // Published last, but lower: 1.10.0 has to win by number, although 1.9.0 would come later as
  // text.
  await feed.publish("conversation", { version: "1.9.0" });
  const [offered] = await call("refreshBuiltinProjects");
  assert.deepEqual([offered!.status, offered!.version], ["update_available", "1.10.0"]);
  await call("installBuiltinProject", "conversation");
  // The folder of 1.0.0 is gone once the update is in place.
  assert.deepEqual(await readdir(place("conversation")), ["1.10.0", "current.json"]);
  assert.deepEqual(await readdir(place(".staging")), []);
  const [project] = await call("listLocalProjects");
  assert.equal(project!.folderPath, place("conversation", "1.10.0"));
  // The namespace has no version in it, so an update goes on with the same data.
  assert.equal(project!.dataNamespace, "builtin-conversation");

  // What is there already isn't downloaded again, whatever the feed says meanwhile.
  const asked = Promise.withResolvers<ServerResponse>();
  // The request is caught and left open, which keeps the refresh running until the test answers
  // it.
  feed.answers.set("/conversation/index.json", asked.resolve);
  const refreshed = call("refreshBuiltinProjects");
  const response = await asked.promise;
  const countDownloads = () => feed.requests.filter((path) => path.endsWith(".tgz")).length;
  const current = await call("installBuiltinProject", "conversation");
  // The status still shows the open look at the feed; the install has returned without waiting for
  // it.
  assert.deepEqual([current.status, current.installedVersion], ["checking", "1.10.0"]);
  response.writeHead(503).end();
  assert.equal((await refreshed)[0]!.status, "available_offline");
  assert.equal((await call("installBuiltinProject", "conversation")).status, "available_offline");
  // One download each for 1.0.0 and 1.10.0, none for the two later calls.
  assert.equal(countDownloads(), 2);
});

test("an install that fails leaves everything as it was", async (t) => {
  const { call, feed, place, registered, stateOf } = await start(t);
  await call("installBuiltinProject", "conversation");
  // The installed file serves as a pattern, so that the unusable releases differ in name and
  // version only.
  const packageJson = JSON.parse(
    await readFile(place("conversation", "1.0.0", "package.json"), "utf8"),
  );
  // Kept as text, to show later that the record wasn't even rewritten.
  const record = await readFile(place("conversation", "current.json"), "utf8");
  // What the registry refuses is known only when the new files are in their place.
  const createUnusable = (version: string) => ({
    version,
    files: { "package.json": JSON.stringify({ ...packageJson, version, name: "" }) },
  });
  // The first release has the version that is installed already, so its files have to make way and
  // come back. The others fail at different stages: registration, digest, archive check and
  // identity.
  const faults: [release: Parameters<typeof feed.publish>[1], error: string][] = [
    [createUnusable("1.0.0"), 'Workflow package.json must include string "name".'],
    [createUnusable("1.1.0"), 'Workflow package.json must include string "name".'],
    [{ fault: "digest" }, "Built-in resource SHA-256 verification failed."],
    [{ fault: "unsafe" }, "Built-in project archive contains an unsafe entry: ../escaped.txt."],
    [
      { fault: "identity", version: "1.9.0" },
      "Downloaded Conversation identity does not match release 1.9.0.",
    ],
  ];
  // The faults run one after the other on the same installation, so anything left behind by one
  // would show in the next.
  for (const [release, error] of faults) {
    await feed.publish("conversation", release);
    await call("refreshBuiltinProjects");
    const state = await call("installBuiltinProject", "conversation");
    assert.equal(state.status, "failed");
    assert.equal(state.error, error);
    assert.equal(state.errorI18n?.key, "builtinInstallFailedDetails");
    assert.equal(state.installedVersion, "1.0.0");
    // The failure is kept in the list and not just returned to the caller.
    assert.deepEqual(await stateOf("conversation"), state);
    // Neither the failed version nor a folder set aside may remain.
    assert.deepEqual(await readdir(place("conversation")), ["1.0.0", "current.json"]);
    assert.deepEqual(await readdir(place(".staging")), []);
    assert.equal(await readFile(place("conversation", "current.json"), "utf8"), record);
    assert.equal(await registered("conversation"), place("conversation", "1.0.0"));
  }
});

test("a download waits, goes on and ends as the user wishes", async (t) => {
  const projects = await start(t);
  const { call, events, feed, place } = projects;
  await feed.publish("conversation", { version: "1.1.0", extraBytes: 400_000 });
  // At this speed the extra 400,000 bytes take about 0.4 seconds, time enough to pause in the
  // middle.
  feed.bytesPerSecond = 1_000_000;
  const first = call("installBuiltinProject", "conversation");
  // Asked for while the first call is running; both have to end with the same state.
  const second = call("installBuiltinProject", "conversation");
  await heard(projects, ({ progress = 0 }) => progress > 20);
  const paused = await call("pauseBuiltinProjectDownload", "conversation");
  assert.deepEqual([paused.status, paused.bytesPerSecond], ["paused", 0]);
  // Without the pause about 300,000 more bytes could arrive in this time.
  await pause(300);
  const [staging] = await readdir(place(".staging"));
  const { size } = await stat(place(".staging", staging!, "project.tgz"));
  // The file may grow a little, by what was already on its way when the pause began.
  assert.ok(size - paused.downloadedBytes! < 100_000);

  const resumed = await call("resumeBuiltinProjectDownload", "conversation");
  assert.deepEqual([resumed.status, resumed.bytesPerSecond], ["downloading", 0]);
  assert.equal((await first).status, "available");
  assert.deepEqual(await second, await first);
  // A single request shows that the second call joined the first, and that resuming went on with
  // the same download.
  assert.equal(feed.requests.filter((path) => path.endsWith(".tgz")).length, 1);

  await feed.publish("conversation", { version: "1.2.0", extraBytes: 400_000 });
  await call("refreshBuiltinProjects");
  const update = call("installBuiltinProject", "conversation");
  // The version is needed here, since the events of the 1.1.0 download with more than 20 percent
  // are still in the list.
  await heard(projects, ({ version, progress = 0 }) => version === "1.2.0" && progress > 20);
  await assert.rejects(call("removeBuiltinProject", "conversation"), {
    message: 'Built-in project "conversation" is currently installing.',
  });
  await call("pauseBuiltinProjectDownload", "conversation");
  // Cancelling works from a pause as well. The waiting install call isn't rejected but gets the
  // cancelled state.
  const cancelled = await call("cancelBuiltinProjectDownload", "conversation");
  // The installed 1.1.0 stays, so the newer release is simply on offer again.
  assert.deepEqual([cancelled.status, cancelled.installedVersion], ["update_available", "1.1.0"]);
  assert.deepEqual(await update, cancelled);
  assert.deepEqual(events("onBuiltinProjectStateChanged").at(-1), cancelled);
  assert.deepEqual(await readdir(place(".staging")), []);
  await assert.rejects(call("cancelBuiltinProjectDownload", "conversation"), {
    message: 'Built-in project "conversation" is not currently downloading.',
  });
});

test("what a later look at the feed has found stays, however late an earlier one is answered", async (t) => {
  const { call, feed, stateOf } = await start(t);
  const address = `${feed.url}/conversation/index.json`;
  // Fetched before the new release is published, so this text knows nothing of 1.1.0.
  const earlierIndex = await (await fetch(address)).text();
  const asked = Promise.withResolvers<ServerResponse>();
  feed.answers.set("/conversation/index.json", asked.resolve);
  const earlier = call("refreshBuiltinProjects");
  const response = await asked.promise;
  // The held request stays open, while later ones get the feed's normal answers again.
  feed.answers.clear();
  await feed.publish("conversation", { version: "1.1.0" });
  await call("refreshBuiltinProjects");
  // The old index arrives last, after the newer look has ended, and must not bring the older
  // version back.
  response.end(earlierIndex);
  await earlier;
  assert.equal((await stateOf("conversation")).version, "1.1.0");
});

test("a look at the feed ends, whatever is being installed", async (t) => {
  const projects = await start(t);
  const { call, feed } = projects;
  await feed.publish("opencode", { extraBytes: 400_000 });
  await call("refreshBuiltinProjects");
  // The extra bytes would take about four seconds, so the refresh below has to return while they
  // are still coming.
  feed.bytesPerSecond = 100_000;
  // The assistant needs opencode, whose download comes first.
  const installed = call("installBuiltinProject", "developer-assistant");
  await heard(projects, ({ id, status }) => id === "opencode" && status === "downloading");
  const states = await call("refreshBuiltinProjects");
  // Only opencode is shown as downloading; the assistant that waits for it still counts as not
  // installed.
  assert.deepEqual(
    states.map(({ status }) => status),
    ["not_installed", "not_installed", "downloading", "not_installed"],
  );
  // Lifts the brake so that the test needn't sit out the slow download.
  feed.bytesPerSecond = Infinity;
  assert.equal((await installed).status, "available");
});

test("a project needs what is installed, not what is offered", async (t) => {
  const { call, feed, stateOf } = await start(t);
  await call("installBuiltinProject", "opencode");
  // The release on offer is now broken, while 1.0.0 stays installed.
  await feed.publish("opencode", { fault: "digest" });
  await call("refreshBuiltinProjects");
  assert.equal((await call("installBuiltinProject", "opencode")).status, "failed");
  // The installed opencode is good enough for the assistant, so the broken offer isn't touched.
  assert.equal((await call("installBuiltinProject", "developer-assistant")).status, "available");
  assert.equal((await stateOf("opencode")).installedVersion, "1.0.0");

  // Now 1.0.0 is too old. The install has to fetch the broken release and fails with its cause in
  // the message.
  const dependencies = [{ id: "opencode", minVersion: "1.1.0" }];
  await feed.publish("developer-assistant", { dependencies });
  await call("refreshBuiltinProjects");
  const failed = await call("installBuiltinProject", "developer-assistant");
  // The assistant's own earlier version survives the failure of its dependency.
  assert.deepEqual([failed.status, failed.installedVersion], ["failed", "1.0.0"]);
  assert.equal(
    failed.error,
    'Unable to install built-in project dependencies: Built-in dependency "opencode" is unavailable: ' +
      "Built-in resource SHA-256 verification failed.",
  );
});

test("projects that need each other fail, also when both are asked for at once", async (t) => {
  const { call, feed } = await start(t);
  await feed.publish("codex", { dependencies: [{ id: "opencode", minVersion: "1.0.0" }] });
  await feed.publish("opencode", { dependencies: [{ id: "codex", minVersion: "1.0.0" }] });
  await call("refreshBuiltinProjects");
  const ids = ["codex", "opencode"];
  // First one project alone, then both at the same moment, where two installs that wait for each
  // other could hang for good.
  for (const asked of [["codex"], ids]) {
    const states = await Promise.all(asked.map((id) => call("installBuiltinProject", id)));
    for (const { status, error } of states) {
      assert.equal(status, "failed");
      // Which project opens the cycle depends on the one that was asked for, so either direction
      // is accepted.
      assert.match(
        error!,
        /dependency cycle: (codex -> opencode -> codex|opencode -> codex -> opencode)\./,
      );
    }
  }
  // Nothing was installed, and removing that is no error.
  assert.equal((await call("removeBuiltinProject", "codex")).removed, false);
  await assert.rejects(call("installBuiltinProject", "other"), {
    message: 'Unknown built-in project "other".',
  });
});

test("the next start restores what a killed one has left half done", async (t) => {
  const application = await start(t);
  const { call, feed, place } = application;
  // The assistant brings opencode along, which is why that has a record to read below.
  for (const id of ["conversation", "codex", "developer-assistant"]) {
    await call("installBuiltinProject", id);
  }
  const current = place("opencode", "current.json");
  const record = await readFile(current, "utf8");
  const newer = { ...JSON.parse(record), version: "1.1.0" };
  // The application has to be gone before its files are rearranged; the steps below imitate what a
  // sudden end leaves on disk.
  await application.shell.quit();

  // The same version was being put in place again.
  await rename(
    place("conversation", "1.0.0"),
    place("conversation", "1.0.0.previous-1790000000000"),
  );
  // A first install was registered, but not on record yet.
  await rm(place("codex", "current.json"));
  // An update was registered, but not on record yet.
  await rename(place("opencode", "1.0.0"), place("opencode", "1.1.0"));
  // Folder and record now both say 1.1.0, while the application had registered 1.0.0 before it
  // quit. The next start is expected to register the new folder.
  await writeFile(current, JSON.stringify(newer));
  // The assistant's version had been replaced by one that was not accepted yet.
  const assistant = place("developer-assistant", "1.0.0");
  await rename(assistant, `${assistant}.previous-${Date.now()}`);
  // An empty folder now stands in the version's place, with the good one set aside next to it.
  await mkdir(assistant);
  // Remains of an unpacking that never finished.
  await mkdir(place(".staging", "codex-1"), { recursive: true });
  // The restarted application has its own calls and events, so the old helpers are of no use.
  const updated = follow(await application.restart(), feed);
  assert.equal(await updated.registered("opencode"), place("opencode", "1.1.0"));
  assert.equal((await updated.stateOf("conversation")).installedVersion, "1.0.0");
  assert.equal(await updated.registered("conversation"), place("conversation", "1.0.0"));
  assert.equal((await updated.stateOf("developer-assistant")).installedVersion, "1.0.0");
  // With no record the registration is dropped, and the project can be installed afresh.
  assert.equal(await updated.registered("codex"), undefined);
  assert.equal((await updated.call("installBuiltinProject", "codex")).status, "available");
  assert.deepEqual(await readdir(place(".staging")), []);
});

test("a project stays as long as another one or a process needs it", async (t) => {
  const { call, feed, host, place, registered } = await start(t);
  await call("installBuiltinProject", "developer-assistant");
  const [assistant] = await call("listLocalProjects");
  assert.deepEqual([assistant!.builtinId, assistant!.requiresLogin], ["developer-assistant", true]);
  // From here to its disposal the run holds the assistant and the opencode version it was given.
  const run = await host.builtinProjects.prepareRun(assistant!);
  assert.deepEqual(run.env, {
    WORKFLOW_BUILTIN_OPENCODE_ENTRY: place("opencode", "1.0.0", "index.ts"),
  });

  await feed.publish("opencode");
  await call("refreshBuiltinProjects");
  assert.equal((await call("installBuiltinProject", "opencode")).installedVersion, "1.1.0");
  // The running 1.0.0 stays beside the new version, since its path has been handed out in the
  // environment.
  assert.deepEqual(await readdir(place("opencode")), ["1.0.0", "1.1.0", "current.json"]);
  const assertKept = (id: string, key: string, values: object) =>
    assert.rejects(call("removeBuiltinProject", id), {
      orvantaI18n: { namespace: "desktop", key, values },
    });
  await assertKept("developer-assistant", "builtinRemoveRunningBlockedDetails", {
    name: "Project Assistant",
  });
  // Ends the hold of the run. Nothing is asserted about the old folder until the next install.
  run[Symbol.dispose]();
  await feed.publish("opencode");
  await call("refreshBuiltinProjects");
  await call("installBuiltinProject", "opencode");
  // That install clears away both older versions, 1.0.0 and 1.1.0.
  assert.deepEqual(await readdir(place("opencode")), ["1.2.0", "current.json"]);

  await assertKept("opencode", "builtinRemoveDependencyBlockedDetails", {
    name: "OpenCode",
    dependent: "Project Assistant",
  });
  // The order counts: opencode can go only after the assistant that needs it.
  for (const id of ["developer-assistant", "opencode"]) {
    assert.deepEqual(await call("removeBuiltinProject", id), { id, removed: true });
    assert.equal(await registered(id), undefined);
    assert.equal(existsSync(place(id)), false);
  }
  // The project object is from before the removal; what it needs is looked up again when a run is
  // prepared.
  await assert.rejects(host.builtinProjects.prepareRun(assistant!), {
    message: "OpenCode is not installed. Prepare the developer assistant again.",
  });
});

test("without a feed nobody is asked, and what is installed goes on", async (t) => {
  const application = await start(t);
  await application.call("installBuiltinProject", "conversation");
  // Answers every request for this index with 503 from now on.
  application.feed.answers.set("/conversation/index.json", (response) =>
    response.writeHead(503).end(),
  );
  const [offline] = await application.call("refreshBuiltinProjects");
  // A feed that can't be reached is told as an error, but the installed version remains usable.
  assert.deepEqual([offline!.status, offline!.installedVersion], ["available_offline", "1.0.0"]);
  const message = "Unable to check built-in project updates: ";
  assert.equal(offline!.error, `${message}Unable to fetch built-in project index (503).`);
  await application.call("removeBuiltinProject", "conversation");
  // The page leaves it by the first, and the second says why there is no other.
  const told = application.events("onBuiltinProjectStateChanged").slice(-2);
  assert.deepEqual(
    told.map(({ status }) => status),
    ["not_installed", "failed"],
  );

  // This application gets no address of a feed, and the error has to name the variable that is
  // missing.
  const { call } = await startTestApplication(t, { WORKFLOW_LOCAL_SOURCE_MODE: "" });
  const [missing] = await call("refreshBuiltinProjects");
  assert.equal(missing!.status, "failed");
  assert.match(missing!.error!, /WORKFLOW_BUILTIN_PROJECTS_URL/);
});

test("whoever works on built-in projects runs them from their sources", async (t) => {
  const { call, host } = await startTestApplication(t, {
    WORKFLOW_BUILTIN_PROJECTS_SOURCE_ROOT: BUILTIN_SOURCES,
  });
  const states = await call("refreshBuiltinProjects");
  // In this mode the sources count as installed without any install call.
  assert.deepEqual(
    states.map(({ source, status, installedVersion }) => [source, status, installedVersion]),
    states.map(() => ["development", "available", "1.0.0"]),
  );
  assert.equal((await call("installBuiltinProject", "developer-assistant")).status, "available");
  const assistant = (await call("listLocalProjects")).find(({ homeVisible }) => !homeVisible);
  // Disposed at the end of the test, so that the run doesn't hold the projects any longer.
  using run = await host.builtinProjects.prepareRun(assistant!);
  const opencode = path.join(BUILTIN_SOURCES, "build-in-opencode", "index.ts");
  assert.deepEqual(run.env, { WORKFLOW_BUILTIN_OPENCODE_ENTRY: opencode });
  const removal = await call("removeBuiltinProject", "opencode");
  // A removal is answered with false and leaves the source folder untouched.
  assert.deepEqual(removal, { id: "opencode", removed: false });
  assert.ok(existsSync(opencode));
});
