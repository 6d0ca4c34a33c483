/*
 * Plays a board's whole life against a test application: import, opening, requests for files and
 * data, changes of configuration and manifest, a page that begins anew, and a second import. It is
 * one long test whose steps build on each other, so the ids, the configurations and the number of
 * events depend on everything done before. Calls go through the application's `call`, except those
 * of the board, which `ask` sends through the window with the preview's session and nonce.
 */
import assert from "node:assert/strict";
import { mkdir, readFile, symlink, writeFile } from "node:fs/promises";
import path from "node:path";
import { test } from "node:test";
import { setTimeout as pause } from "node:timers/promises";
import { openNewProject, startTestApplication } from "@orvanta/testing/application";
import type { KanbanConfigurationState } from "../store/index.ts";
import type { KanbanOpenResult } from "./index.ts";

const WORKFLOW_ID = "0b7c8f0e-5a9c-4c1d-9f3e-2a1b3c4d5e6f";

test("a board is shown with its values, asks for data, and hears when that has changed", async (t) => {
  const application = await startTestApplication(t);
  const { home, shell, call, events } = application;
  const workflow = await openNewProject(
    application,
    `await context.kv.workflow.setValue("stones.last", args[0]);`,
  );
  // The workflow gets a known id, which the board's data source can name. Listing the projects
  // afterwards lets the host notice the changed `package.json` before the board is imported.
  const packageFile = path.join(workflow.folderPath, "package.json");
  const workflowPackage = JSON.parse(await readFile(packageFile, "utf8"));
  await writeFile(packageFile, JSON.stringify({ ...workflowPackage, id: WORKFLOW_ID }));
  await call("listLocalProjects");

  const folder = path.join(home, "board");
  await mkdir(folder);
  // The second source names a project that doesn't exist: `replace` with a string changes the
  // first match alone, so the id begins with `1b7c` instead of `0b7c`.
  const dataSources = [
    { id: "stones", kind: "workflow-kv", projectId: WORKFLOW_ID, keyPrefixes: ["stones."] },
    {
      id: "gone",
      kind: "workflow-kv",
      projectId: WORKFLOW_ID.replace("0", "1"),
      keyPrefixes: ["a"],
    },
  ];
  const board = {
    id: "",
    name: "board",
    version: "1.0.0",
    orvanta: { projectType: "kanban", kanban: { dataSources } },
  };
  // `index.html` and `app.js` are to be served. `.env`, `package.json` and the name with `::$DATA`
  // are there to be refused, as is the link to `.env` made below.
  const files = {
    "package.json": JSON.stringify(board),
    "kanban.json": JSON.stringify({
      version: 1,
      params: [{ name: "size", type: "number", defaultValue: "3" }],
    }),
    "index.html": "<head></head><script>run()</script>",
    "app.js": "",
    ".env": "KEY=secret",
    "package.json::$DATA": "",
  };
  for (const [name, text] of Object.entries(files)) await writeFile(path.join(folder, name), text);
  await symlink(path.join(folder, ".env"), path.join(folder, "link.txt"));
  shell.picks.push([folder]);
  const { project } = (await call("importLocalProjectFolder"))!;

  const open = () => call("openKanban", project.id);
  const opened = await open();
  const { configurations, activeConfigurationId, missingDataSourceIds } = opened;
  assert.deepEqual(
    configurations.map(({ name, values }) => [name, values]),
    [["默认配置", { size: "3" }]],
  );
  // The source that was found starts at revision 0; the one that is gone has no revision and is
  // listed as missing.
  assert.deepEqual(opened.dataSourceRevisions, [{ sourceId: "stones", revision: "local-0" }]);
  assert.deepEqual(missingDataSourceIds, ["gone"]);

  const load = async ({ preview }: KanbanOpenResult, file = "index.html") =>
    shell.request(new URL(file, preview.url).href);
  const page = await load(opened);
  // The stored value is the text "3", but the page gets the number 3, as the parameter's type
  // says. The inline script has been given a nonce of 24 characters.
  assert.match(String(page.body), /"params":\{"size":3\}.*<script nonce="[^"]{24}">run\(\)/s);
  assert.match(page.headers!["Content-Security-Policy"]!, /^default-src 'self' data: blob:; /);
  assert.equal((await load(opened, "app.js")).status, 200);
  // The leading `./` keeps `new URL` from taking `package.json:` for a scheme, and `%2e%2e` is
  // resolved as a step to the parent folder. The file's name is compared along with the status, so
  // that a failed assertion shows which one it was.
  for (const file of [
    ".env",
    "package.json",
    "./package.json::$DATA",
    "link.txt",
    "%2e%2e/x",
    "none.js",
    ".",
  ]) {
    assert.deepEqual([(await load(opened, file)).status, file], [404, file]);
  }

  const ask = (operation: string, input: object, { preview } = opened) =>
    shell.windows[0]!.call("invokeKanbanBridge", preview.sessionId, preview.nonce, {
      requestId: "1",
      operation,
      input,
    }) as Promise<any>;
  assert.deepEqual(await ask("kv.setValue", { key: "tasks", value: [1] }), {
    ok: true,
    value: undefined,
  });
  // Both writes are sent without waiting, and the read must still see the later one, `[1]`. This
  // holds only if calls of a session take effect in the order they were sent.
  for (const value of [[1, 2], [1]]) void ask("kv.setValue", { key: "tasks", value });
  assert.deepEqual(await ask("kv.getValue", { key: "tasks" }), { ok: true, value: [1] });

  // The run stores its argument "7" under `stones.last`, which matches the prefix `stones.`, so
  // the open board hears of revision 1.
  await call("runLocalProject", WORKFLOW_ID, ["7"], { requestId: "run" } as never);
  while (events("onKanbanDataSourceRevisionChanged").length === 0) await pause(20);
  assert.deepEqual(events("onKanbanDataSourceRevisionChanged"), [
    { sessionId: opened.preview.sessionId, sourceId: "stones", revision: "local-1" },
  ]);
  const readStones = (key: string) => ask("dataSource.kv.getValue", { sourceId: "stones", key });
  assert.deepEqual(await readStones("stones.last"), { ok: true, value: "7" });
  const codeOf = async (answer: Promise<any>) => (await answer).error.code;
  // The key `other` lies outside the declared prefix and is answered like a source that is
  // missing.
  assert.equal(await codeOf(readStones("other")), "KANBAN_DATA_SOURCE_UNAVAILABLE");
  assert.equal(
    await codeOf(ask("dataSource.kv.getValue", { sourceId: "gone", key: "a" })),
    "KANBAN_DATA_SOURCE_UNAVAILABLE",
  );
  assert.equal(await codeOf(ask("kv.getValue", {})), "KANBAN_BRIDGE_INVALID_REQUEST");
  // The session's id is right and the nonce wrong, which must not be enough.
  const guessed = { ...opened, preview: { ...opened.preview, nonce: "guessed" } };
  assert.equal(
    await codeOf(ask("kv.getValue", { key: "tasks" }, guessed)),
    "KANBAN_BRIDGE_SESSION_INVALID",
  );
  assert.equal(
    await codeOf(ask("knowledge.createDocument", { id: "?", title: "a", markdown: "" })),
    "KANBAN_DATA_OPERATION_FAILED",
  );

  // A second configuration takes over, and keeps only what the manifest names.
  const id = activeConfigurationId!;
  const copy = await call("duplicateKanbanConfiguration", project.id, id);
  const second = copy.activeConfigurationId!;
  await call("saveKanbanConfiguration", project.id, second, { size: "9", other: "1" });
  assert.match(
    String((await load(await open())).body),
    /"name":"默认配置 副本","params":\{"size":9\}/,
  );

  // What it doesn't name for a while, as in another branch, comes back with it.
  const manifestFile = path.join(folder, "kanban.json");
  await writeFile(
    manifestFile,
    `{ "version": 1, "params": [{ "name": "ink", "type": "string" }] }`,
  );
  await open();
  await call("saveKanbanConfiguration", project.id, second, { ink: "red" });
  const third = await call("duplicateKanbanConfiguration", project.id, second);
  const listValues = ({ configurations }: KanbanConfigurationState) =>
    configurations.map(({ values }) => values);
  // The first configuration never got an ink and shows an empty one; the third was copied from the
  // second after "red" was saved.
  assert.deepEqual(listValues(third), [{ ink: "" }, { ink: "red" }, { ink: "red" }]);
  await writeFile(manifestFile, files["kanban.json"]);
  // The third shows 9 although it was copied while `size` was undeclared, so a copy takes along
  // the values that are hidden at the time.
  assert.deepEqual(listValues(await open()), [{ size: "3" }, { size: "9" }, { size: "9" }]);
  await call("deleteKanbanConfiguration", project.id, third.activeConfigurationId!);
  await call("deleteKanbanConfiguration", project.id, second);
  await assert.rejects(call("deleteKanbanConfiguration", project.id, id), {
    message: "The last Kanban configuration cannot be deleted.",
  });
  // Two copies, two saves and two deletions make six. The refused deletion and the openings add
  // none.
  assert.equal(events("onKanbanConfigurationStateChanged").length, 6);
  await assert.rejects(call("createKanbanConfiguration", WORKFLOW_ID), {
    message: 'Project "Test" is not a Kanban project.',
  });

  // A page that begins anew gives nothing back by itself.
  const { servePage } = await shell.windows[0]!.options.page;
  // Requesting the application's page again stands for a reload.
  await servePage({ method: "GET", url: "https://app.orvanta.localhost/", headers: {} });
  // What the board saves at its end comes a moment later.
  assert.ok((await ask("kv.setValue", { key: "a", value: 1 })).ok);
  // Not awaited, so that the old session can be watched while the new one opens: it still answers
  // at first, and the loop ends once it is refused.
  const opensAnew = open();
  while ((await ask("kv.getValue", { key: "a" })).ok) await pause(50);
  assert.equal(await codeOf(ask("kv.getValue", { key: "a" })), "KANBAN_BRIDGE_SESSION_INVALID");
  assert.equal((await load(await opensAnew)).status, 200);
  assert.equal((await load(opened)).status, 404);
  // Releasing a session that has already ended is answered like any other release.
  assert.deepEqual(await call("releaseKanbanPreview", opened.preview.sessionId), {
    released: true,
  });

  // What a board keeps for a configuration is found by its id, also when the project was off the list.
  await call("removeLocalProjectRegistration", project.id);
  shell.picks.push([folder]);
  await call("importLocalProjectFolder");
  // The first configuration is the one whose deletion was refused above, so its id must be the
  // active one again.
  assert.equal((await open()).activeConfigurationId, id);
});
