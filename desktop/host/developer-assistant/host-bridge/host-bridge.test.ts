/*
 * Tests the bridge over real HTTP against a board in the running test application. A shared setup
 * writes a small project to disk, imports it, starts the bridge and returns helpers that send
 * requests. The first test covers who is let in and the limits on size and number, the second a
 * whole round of changes and the events they raise, and the third the refusals, which must leave
 * the board as it was.
 */
import assert from "node:assert/strict";
import { once } from "node:events";
import { mkdir, rm, writeFile } from "node:fs/promises";
import { request } from "node:http";
import path from "node:path";
import { test, type TestContext } from "node:test";
import { startTestApplication } from "@orvanta/testing/application";
import { createBoardConfigurations } from "../board-configurations.ts";
import { startDeveloperAssistantHostBridge } from "./index.ts";

/**
 * Two options share the label "Blue", so that label cannot be resolved, while "Red" leads to "r".
 * The value "navy" still works, as values are compared first.
 */
const COLOURS = [
  { value: "r", label: "Red" },
  { value: "b", label: "Blue" },
  { value: "navy", label: "Blue" },
];

/**
 * Covers the branches of the value checks: plain text, number, boolean, one option, several
 * options and file. Only the first two have defaults.
 */
const PARAMS = [
  { name: "title", type: "string", defaultValue: "Stones" },
  { name: "size", type: "number", defaultValue: "3" },
  { name: "dark", type: "boolean" },
  { name: "colour", type: "string", options: COLOURS },
  { name: "colours", type: "string", multiple: true, options: COLOURS },
  { name: "picture", type: "file" },
];

/** The bridge of a real board in the real application, with a caller who knows the token. */
async function openBridge(t: TestContext) {
  const { home, shell, call, events, host } = await startTestApplication(t);
  const folder = path.join(home, "board");
  await mkdir(folder);
  const manifestFile = path.join(folder, "kanban.json");
  const packageJson = { id: "", name: "b", version: "1.0.0", orvanta: { projectType: "kanban" } };
  await writeFile(path.join(folder, "package.json"), JSON.stringify(packageJson));
  await writeFile(path.join(folder, "index.html"), "");
  await writeFile(manifestFile, JSON.stringify({ version: 1, params: PARAMS }));
  // The import below takes no argument; the folder reaches it through this list, so it has to be
  // pushed first.
  shell.picks.push([folder]);
  const { project } = (await call("importLocalProjectFolder"))!;

  const board = createBoardConfigurations(host.boards, project.id);
  const bridge = await startDeveloperAssistantHostBridge(board);
  // The tests may close the bridge themselves as well, since a second close gets the promise of
  // the first.
  t.after(bridge.close);
  const url = bridge.environment["WORKFLOW_DEVELOPER_ASSISTANT_HOST_BRIDGE_URL"]!;
  const token = bridge.environment["WORKFLOW_DEVELOPER_ASSISTANT_HOST_BRIDGE_TOKEN"]!;
  const headers = { authorization: `Bearer ${token}` };
  // The options are spread last and replace whole entries: `headers: {}` therefore drops the token
  // instead of adding to the headers.
  const send = async (body: string, options: RequestInit = {}, address = url) => {
    const response = await fetch(address, { method: "POST", headers, body, ...options });
    return { status: response.status, ...((await response.json()) as any) };
  };
  const ask = (operation: string, input: unknown = {}) =>
    send(JSON.stringify({ operation: `kanban.configuration.${operation}`, input }));
  return { bridge, url, headers, send, ask, project, events, manifestFile };
}

test("a stranger learns nothing, and the first check that fails decides", async (t) => {
  const { url, headers, send, ask } = await openBridge(t);
  // 24 random bytes make 48 hex digits in the path, and 32 make the 64 of the token.
  assert.match(url, /^http:\/\/127\.0\.0\.1:\d+\/host\/[0-9a-f]{48}$/);
  assert.match(headers.authorization, /^Bearer [0-9a-f]{64}$/);
  const codeOf = async (answer: Promise<any>) => {
    const { status, ok, error } = await answer;
    return `${status} ${ok} ${error?.code}`;
  };
  const notFound = "404 false HOST_BRIDGE_NOT_FOUND";
  const unauthorized = "401 false HOST_BRIDGE_UNAUTHORIZED";
  // The body must be null here, because fetch refuses a GET that has one.
  assert.equal(await codeOf(send("", { method: "GET", body: null })), notFound);
  assert.equal(await codeOf(send("{}", {}, `${url}0`)), notFound);
  // Path and token are both wrong, and the answer is still 404: the path is checked before the
  // token.
  assert.equal(await codeOf(send("{}", { headers: {} }, `${url}0`)), notFound);
  assert.equal(await codeOf(send("{}", { headers: {} })), unauthorized);
  // Far above the size limit, yet answered with 401 and not 413, since a refused caller's body is
  // read to its end without being measured against that limit.
  assert.equal(await codeOf(send("x".repeat(1_000_000), { headers: {} })), unauthorized);

  const get = JSON.stringify({ operation: "kanban.configuration.get", input: {} });
  // 262,144 bytes is exactly the limit of 256 * 1024. The padding is spaces, which JSON allows
  // after a value, and the query is cut off before the path is compared.
  assert.equal((await send(get.padEnd(262_144), {}, `${url}?a=1`)).status, 200);
  const tooLarge = "413 false HOST_CONFIGURATION_REQUEST_TOO_LARGE";
  // One byte more is too much.
  assert.equal(await codeOf(send(get.padEnd(262_145))), tooLarge);

  // Fills all four places. With this expect header Node sends the headers at once, and the server
  // says "continue" as it hands the request to its handler. Each request then waits for a body
  // that has not been sent, and so keeps its place.
  const pending = Array.from({ length: 4 }, () => {
    const started = request(url, {
      method: "POST",
      headers: { ...headers, expect: "100-continue" },
    });
    // Destroying a request that still waits emits an error, which would end the test if nobody
    // listened.
    return started.on("error", () => {});
  });
  await Promise.all(pending.map((started) => once(started, "continue")));
  assert.equal(await codeOf(ask("get")), "429 false HOST_BRIDGE_BUSY");
  // Even when the bridge is full, a caller without the token hears 401 and learns nothing of how
  // busy it is.
  assert.equal(await codeOf(send("{}", { headers: {} })), unauthorized);
  const answered = once(pending[0]!, "response");
  pending[0]!.end(get);
  const [response] = await answered;
  response.resume();
  // Finishing one of the four gives its place back before its response is written, so this request
  // gets in without a wait.
  assert.equal((await ask("get")).status, 200);
  for (const left of pending) left.destroy();
});

test("the assistant configures the board, which the page hears of", async (t) => {
  const { ask, project, events, bridge, url } = await openBridge(t);
  const first = await ask("get");
  // The ids of created, updated and deleted configurations are absent after a plain read.
  assert.deepEqual(Object.keys(first.value), [
    "action",
    "activeConfigurationId",
    "definitions",
    "configurations",
  ]);
  assert.deepEqual(first.value.definitions, PARAMS);
  const firstId = first.value.activeConfigurationId;

  // Each value takes a form that has to be converted: " 7 " is trimmed and comes back as the
  // number 7, and the label "Red" becomes the value "r", inside the list too.
  const values = { size: " 7 ", dark: true, colour: "Red", colours: ["navy", "Red"] };
  const created = (await ask("create", { values })).value;
  const createdId = created.createdConfigurationId;
  // A new configuration becomes the active one.
  assert.equal(created.activeConfigurationId, createdId);
  // The title was not given and falls back to its default, and the picture, without a value,
  // appears as an empty list.
  const params = {
    title: "Stones",
    size: 7,
    dark: true,
    colour: "r",
    colours: ["navy", "r"],
    picture: [],
  };
  // The time differs from run to run, so it is checked to be there and then left out of the
  // comparison. Index 1 is the new configuration, after the one that the board had from the start.
  assert.deepEqual(
    created.configurations.map(({ updatedAt, ...shown }: any) => (assert.ok(updatedAt), shown))[1],
    { id: createdId, name: "配置 1", active: true, params },
  );
  const [heard] = events("onKanbanConfigurationStateChanged");
  assert.equal(heard!.projectId, project.id);
  // The page gets the stored form, in which a list is JSON text, while the assistant's answer
  // above holds a real array.
  assert.equal(heard!.configurations[1]!.values["colours"], '["navy","r"]');

  // Two changes at once: neither takes back the other.
  await Promise.all([
    ask("update", { values: { title: "Shells" } }),
    ask("update", { configurationId: createdId, name: "配置 1B", values: { dark: "false" } }),
  ]);
  // The first update named no configuration and so went to the active one, which is the same one
  // that the second named by id. Both changes have to show.
  const changed = (await ask("get")).value.configurations[1];
  assert.deepEqual(
    [changed.name, changed.params],
    ["配置 1B", { ...params, title: "Shells", dark: false }],
  );
  // This name differs from "配置 1B" in the case of one letter, so the delete below has to prefer
  // the exact match.
  assert.equal((await ask("create", { name: "配置 1b" })).value.configurations.length, 3);
  const removed = await ask("delete", { configurationName: "配置 1B" });
  assert.equal(removed.value.deletedConfigurationId, createdId);
  assert.equal(removed.value.activeConfigurationId, firstId);
  // Two creations, two updates and one deletion make five; reads raise no event.
  assert.equal(events("onKanbanConfigurationStateChanged").length, 5);

  // Both calls share one promise, so closing twice at once is allowed.
  await Promise.all([bridge.close(), bridge.close()]);
  await assert.rejects(fetch(url), { message: "fetch failed" });
});

test("what is wrong is said, and changes nothing", async (t) => {
  const { send, ask, events, manifestFile } = await openBridge(t);
  // Together with the default configuration this makes four. "Day" and "day" differ in case alone,
  // which makes "DAY" ambiguous below.
  for (const name of ["Day", "day", "Night"]) await ask("create", { name });
  const oneOf = "must use one of: r, b, navy.";
  // An undefined input stands for a request that lacks the field altogether.
  const refusals: [operation: string, input: unknown, message: string][] = [
    ["get", { a: 1 }, 'Unsupported host configuration field "a".'],
    ["get", undefined, "The host configuration input must be an object."],
    ["get", [], "The host configuration input must be an object."],
    ["read", {}, "The host configuration operation is unsupported."],
    ["create", { name: " " }, "name must be a non-empty string."],
    ["create", { name: "n".repeat(201) }, "name must not exceed 200 characters."],
    ["create", { values: [] }, "Kanban configuration values must be an object."],
    ["create", { values: { a: 1 } }, 'Kanban parameter "a" does not exist.'],
    ["create", { values: { dark: 1 } }, 'Kanban parameter "dark" requires a boolean.'],
    ["create", { values: { size: "1 m" } }, 'Kanban parameter "size" requires a finite number.'],
    ["create", { values: { size: " " } }, 'Kanban parameter "size" requires a finite number.'],
    ["create", { values: { title: 1 } }, 'Kanban parameter "title" requires a string.'],
    ["create", { values: { colours: "r" } }, 'Kanban parameter "colours" requires a string array.'],
    ["create", { values: { colour: "Blue" } }, `Kanban parameter "colour" ${oneOf}`],
    [
      "create",
      { values: { picture: "x" } },
      'Kanban file parameter "picture" cannot be changed by the assistant.',
    ],
    [
      "update",
      { values: {} },
      "Kanban configuration update requires a new name or at least one value.",
    ],
    [
      "update",
      { configurationId: "a", configurationName: "b" },
      "Use either configurationId or configurationName, not both.",
    ],
    ["update", { configurationId: "a" }, 'Kanban configuration id "a" does not exist.'],
    ["update", { configurationName: "a" }, 'Kanban configuration name "a" does not exist.'],
    [
      "delete",
      { configurationName: "DAY" },
      'Kanban configuration name "DAY" is ambiguous; use configurationId.',
    ],
    ["delete", {}, "Select a Kanban configuration by id or name."],
  ];
  // Counted after the setup, so that the final count shows whether a refusal changed anything.
  const changes = events("onKanbanConfigurationStateChanged").length;
  for (const [operation, input, message] of refusals) {
    const error = { code: "HOST_CONFIGURATION_INVALID_REQUEST", message };
    // Passing undefined to `ask` would bring in its default `{}`, so the request without an input
    // is built by hand.
    const answer = await (input === undefined
      ? send(JSON.stringify({ operation: `kanban.configuration.${operation}` }))
      : ask(operation, input));
    assert.deepEqual(answer, { status: 400, ok: false, error });
  }
  const messageOf = async (answer: Promise<any>) => (await answer).error.message;
  assert.equal(await messageOf(send("")), "The host configuration request is invalid JSON.");
  assert.equal(await messageOf(send("[]")), "The host configuration request must be an object.");
  // The order matters: once "Day" is gone, "DAY" matches "day" alone and is no longer ambiguous,
  // and "night" finds "Night" regardless of case.
  for (const configurationName of ["Day", "DAY", "night"]) {
    assert.equal((await ask("delete", { configurationName })).status, 200);
  }
  assert.equal(
    await messageOf(ask("delete", { configurationName: "默认配置" })),
    "The last Kanban configuration cannot be deleted.",
  );
  // Three deletions succeeded; neither the refusals nor the attempt on the last configuration
  // raised an event.
  assert.equal(events("onKanbanConfigurationStateChanged").length, changes + 3);

  // A manifest that cannot be parsed fails inside the host, so the assistant gets the general
  // message without the parser's text.
  await writeFile(manifestFile, "{");
  assert.deepEqual(await ask("get"), {
    status: 500,
    ok: false,
    error: {
      code: "HOST_CONFIGURATION_OPERATION_FAILED",
      message: "The host configuration operation failed.",
    },
  });
  // A missing manifest, unlike a broken one, is no failure: reading answers empty lists, and
  // creating is refused.
  await rm(manifestFile);
  const empty = { action: "get", definitions: [], configurations: [] };
  assert.deepEqual((await ask("get")).value, empty);
  assert.equal(
    await messageOf(ask("create")),
    "This Kanban project does not define host-managed parameters.",
  );
});
