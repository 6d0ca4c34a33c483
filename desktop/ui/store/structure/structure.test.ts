/*
 * Tests how the store inspects a project's structure and keeps the permissions of its tools,
 * against a test application with real project folders. The tests edit files through the store or
 * on the disk, then count the recorded host calls or read the state. Inspections can be held back
 * to make requests overlap. The last test goes on without the page, to see what the application
 * itself has kept.
 */
import assert from "node:assert/strict";
import { writeFile } from "node:fs/promises";
import path from "node:path";
import { test } from "node:test";
import { setTimeout as pause } from "node:timers/promises";
import { openExample, openNewProject } from "@orvanta/testing/application";
import { startTestStore } from "@orvanta/testing/store";
import {
  cancelScheduledLocalStructurePreview,
  loadWorkflows,
  previewStructure,
  setToolPermissionPolicy,
  updateFileContent,
  useDesktopStore,
} from "../index.ts";
import { followDisabledTools } from "./index.ts";

const state = () => useDesktopStore.getState();

test("while one inspection runs only the newest waits, and sees what was typed until then", async (t) => {
  const store = await startTestStore(t);
  await openNewProject(store.application, "");
  await loadWorkflows();
  await store.until(({ structure }) => structure);
  // Forgets the calls that opening the project has made, so that only those of the test are
  // counted.
  store.calls.length = 0;
  const release = store.hold("inspectLocalProjectStructure");
  // Builds on the content as it is now and changes only the first title, so each edit follows from
  // the one before.
  const typed = (title: string) =>
    state()
      .files.find(({ path }) => path === "index.ts")!
      .content.replace(/title: "[^"]*"/, `title: "${title}"`);
  const previews = ["One", "Two", "Three"].map((title) => {
    updateFileContent("index.ts", typed(title));
    return previewStructure();
  });
  // Typed after the last request but before the waiting one reads the files, so its answer has to
  // show "Four" and not "Three".
  updateFileContent("index.ts", typed("Four"));
  // The test asks for each inspection itself; one started by the timer would spoil the count.
  cancelScheduledLocalStructurePreview();
  release();
  await Promise.all(previews);
  // "One" is inspected at once while the other two wait. When it ends, the second finds that it is
  // no longer the newest and leaves, and the third runs: two calls for three requests.
  assert.deepEqual(store.calls, Array(2).fill("inspectLocalProjectStructure"));
  assert.equal(state().structure!.structure.entrypoints![0]!.title, "Four");
  assert.deepEqual([state().structureLoading, state().structureError], [false, ""]);

  // One parenthesis too many, as in the middle of typing.
  const halfWritten = typed("Five").replace("defineExecutor(", "defineExecutor((");
  for (const [source, reason] of [
    [halfWritten, /^index\.ts:\d+:\d+: Executor project type could not be read/],
    ["export const nothing = 1;", /./],
  ] as const) {
    updateFileContent("index.ts", source);
    cancelScheduledLocalStructurePreview();
    await previewStructure();
    assert.match(state().structureError, reason);
    // A failed inspection sets the error and leaves the last good structure, so the form doesn't
    // vanish while the user types.
    assert.equal(state().structure!.structure.entrypoints![0]!.title, "Four");
  }
});

test("a word in a prompt or a line in a log starts no inspection, and a change of a source does", async (t) => {
  const store = await startTestStore(t);
  const { folderPath } = await openNewProject(store.application, "");
  const write = (name: string, text: string) => writeFile(path.join(folderPath, name), text);
  await write("prompt.md", "Be kind.");
  await loadWorkflows();
  await store.until(({ structure, loading }) => structure && !loading);
  const source = state().files.find((file) => file.path === "index.ts")!.content;
  const isInspected = () => store.calls.includes("inspectLocalProjectStructure");

  store.calls.length = 0;
  updateFileContent("prompt.md", "Be brief.");
  await write("debug.log", "started");
  // The pause has to begin after the page has noticed the log, or it could pass before the change
  // had any chance to start an inspection.
  await store.until(({ files }) => files.some(({ content }) => content === "started"));
  // Longer than the page waits for a further change.
  await pause(700);
  assert.equal(isInspected(), false);

  // One change comes from the editor and one from the disk, and either has to lead to an
  // inspection.
  for (const change of [
    () => updateFileContent("index.ts", `${source}// typed`),
    () => write("more.ts", "// written by another program"),
  ]) {
    store.calls.length = 0;
    await change();
    await store.until(isInspected);
  }
});

test("a tool keeps what the user chose only as long as it is declared", () => {
  const allow = (tools: string[], name: string) =>
    setToolPermissionPolicy(
      "p1",
      name,
      { enabled: false, autoApprove: true },
      {
        resolvedTarget: "dev",
        entrypointId: "main",
        tools: tools.map((tool) => ({ name: tool })),
      },
    );
  // The key is the JSON of project, target and entrypoint, so the same tool can be set differently
  // for each entrypoint.
  const readPolicies = () => state().toolPermissionPolicies['["p1","dev","main"]'];
  allow(["search", "write"], "search");
  allow(["search", "write"], "write");
  assert.deepEqual(Object.keys(readPolicies()!), ["search", "write"]);
  // Only "write" is declared now: the choice for "search" is dropped, and none is stored for
  // "unknown", although it is the tool being set.
  allow(["write"], "unknown");
  assert.deepEqual(readPolicies(), { write: { enabled: false, autoApprove: true } });
});

test("a tool that was switched off is off in a schedule's run, also while no page tells it", async (t) => {
  const { application } = await startTestStore(t);
  const { id } = await openExample(application, "postcard");
  // Has to follow the store before the change below, which it passes on to the host.
  followDisabledTools();
  const scope = { resolvedTarget: "dev", entrypointId: "send", tools: [{ name: "write-file" }] };
  setToolPermissionPolicy(id, "write-file", { enabled: false, autoApprove: true }, scope);
  const schedule = await application.call("createLocalWorkflowSchedule", id, {
    name: "Greetings",
    enabled: false,
    resolvedTarget: "dev",
    entrypointId: "send",
    timezone: "UTC",
    trigger: { kind: "cron", expression: "0 8 * * *" },
    paramValues: {},
  });
  // After the restart no page has told the host anything, so the tool can be off only because the
  // choice was stored.
  const { call } = await application.restart();
  const fire = async () => {
    await call("runLocalWorkflowSchedule", id, schedule.id);
    const readFire = async () =>
      (await call("listLocalWorkflowScheduleFires", id, schedule.id))[0]!;
    while ((await readFire()).status === "running") await pause(20);
    return readFire();
  };
  const { runId } = await fire();
  const run = await call("getLocalRunRecord", id, runId!);
  assert.match(JSON.stringify(run!.report), /Tool \\"write-file\\" is disabled/);
  // A list that can't be parsed must not pass for an empty one, which would switch every tool on
  // again; the reason of the fire names the damage.
  await writeFile(path.join(application.home, "user-data", "disabled-tools.json"), "[{");
  assert.match((await fire()).reason!, /The list of disabled tools was damaged/);
});
