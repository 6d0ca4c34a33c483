import assert from "node:assert/strict";
import { createServer } from "node:http";
import type { AddressInfo } from "node:net";
import { after, before, describe, test } from "node:test";
import { createTemporaryFolder } from "@orvanta/testing/folders";
import { startServer, type StandInServer } from "@orvanta/testing/server";
import { createWorkflowPersistentValueContext } from "../key-values/index.ts";
import {
  createKnowledgeDocument,
  deleteKnowledgeDocument,
  editKnowledgeDocument,
  getKnowledgeDocument,
} from "../knowledge/index.ts";
import {
  createRemoteWorkflowPersistentValueStoreFromEnv,
  RemoteWorkflowPersistentValueStore,
} from "./index.ts";

/**
 * Without a usable server the store is undefined. The context is created all the same and fails
 * only when it is used.
 */
const openFromEnv = (env: Record<string, string | undefined>) =>
  createWorkflowPersistentValueContext({
    store: createRemoteWorkflowPersistentValueStoreFromEnv(env),
    workflowName: "counting",
  });

describe("values on the server", () => {
  let server: StandInServer;
  before(async () => {
    server = await startServer();
  });
  after(() => server.close());
  // Each call builds a new store, so the contexts in these tests meet only in the server's data.
  const open = () => openFromEnv(server.env);

  test("are read as they were written, each in its namespace", async () => {
    const context = open();
    await context.setValue("a", null);
    // The same key in two namespaces must not clash. The Set comes back as an array, because
    // values travel as JSON.
    await context.workflow.setValue("a", { b: new Set([1]) });
    assert.deepEqual(await context.getValue("a"), null);
    assert.deepEqual(await context.workflow.getValue("a"), { b: [1] });
    // A missing key gives undefined, which keeps it apart from the stored null above.
    assert.equal(await context.getValue("c"), undefined);
  });

  test("don't lose an update when writers meet", async () => {
    const writers = [open(), open(), open()];
    // The first writer is given undefined: Number makes it NaN, `|| 0` makes that 0, and the
    // result is 1.
    const add = (count: unknown) => (Number(count) || 0) + 1;
    // A refused try means that another writer got through, so of three writers none should need
    // more than three of the eight tries.
    await Promise.all(writers.map((context) => context.updateValue("count", add)));
    assert.equal(await open().getValue("count"), 3);
  });

  test("hold the knowledge of a workflow, which the server changes", async () => {
    const context = { persistentValue: open() };
    const { id } = await createKnowledgeDocument(context, { title: "Tea", markdown: "Hot." });
    // No title is given, so the old one has to stay.
    await editKnowledgeDocument(context, { id, markdown: "Cold." });
    const document = await getKnowledgeDocument(context, id);
    assert.deepEqual([document?.title, document?.markdown], ["Tea", "Cold."]);
    assert.deepEqual(await deleteKnowledgeDocument(context, id), { id, deleted: true });
    await assert.rejects(editKnowledgeDocument(context, { id, markdown: "" }), {
      message: `Knowledge document "${id}" does not exist.`,
    });
  });
});

describe("a server that answers badly", () => {
  const entry = { scope: "global", key: "a" } as const;
  let answers: [status: number, body: string][] = [];
  let asked = 0;
  const server = createServer((_, response) => {
    // The answers take turns. With two of them, a get receives the first and the compare-and-set
    // after it the second, however often the pair repeats.
    const [status, body] = answers[asked % answers.length]!;
    asked += 1;
    response.writeHead(status).end(body);
  });
  let serverUrl = "";
  before(() => {
    // Port 0 lets the system choose a free port, so the address can be read only once the server
    // listens.
    server.listen(0, "127.0.0.1");
    return new Promise<void>((resolve) => {
      server.once("listening", () => {
        serverUrl = `http://127.0.0.1:${(server.address() as AddressInfo).port}`;
        resolve();
      });
    });
  });
  // Connections that are kept alive would hold up the closing, so they are ended too.
  after(() => server.close().closeAllConnections());

  const succeed = (data: unknown): [number, string] => [
    200,
    JSON.stringify({ errCode: 0, errMessage: "", data }),
  ];

  test("is told apart by its answer", async () => {
    const server = "Workflow PersistentValue server";
    // The number of requests shows how far an update came: 1 stops at the get, 2 reaches the
    // compare-and-set, and 16 is eight tries of two requests each.
    const cases: [answers: typeof answers, message: string, requests: number][] = [
      [[[502, "<html>"]], `${server} returned HTTP 502.`, 1],
      [[[200, "[]"]], `${server} returned an invalid response.`, 1],
      [[[500, '{"errCode":0,"errMessage":"Full."}']], "Full.", 1],
      [[[200, '{"errCode":4,"errMessage":""}']], `${server} storage failed with HTTP 200.`, 1],
      [[succeed({})], `${server} returned an invalid get result.`, 1],
      [
        [succeed({ exists: true, value: 1 })],
        `${server} did not return a revision for an existing value.`,
        1,
      ],
      [
        [succeed({ exists: false }), succeed({})],
        `${server} returned an invalid compare-and-set result.`,
        2,
      ],
      [
        [succeed({ exists: false }), succeed({ applied: false })],
        "Workflow PersistentValue update could not complete because the value kept changing concurrently.",
        16,
      ],
    ];
    // The extra slashes must be gone before the path is appended.
    const store = new RemoteWorkflowPersistentValueStore({
      serverUrl: `${serverUrl}//`,
      token: "secret",
    });
    for (const [given, message, requests] of cases) {
      answers = given;
      asked = 0;
      // The error becomes the result, so its message can be compared. An update that succeeds
      // would give 1, which has no message, and the test would fail.
      const failure = await store.updateValue(entry, () => 1).catch((error) => error);
      assert.equal(failure.message, message);
      assert.equal(asked, requests);
      // The token must not show up in an error that is written out as JSON, its metadata included.
      assert.equal(JSON.stringify(failure).includes("secret"), false);
    }
  });

  test("is not asked for what makes no sense", async () => {
    // The counter is shared with the test before, so it starts again at zero here.
    asked = 0;
    const store = new RemoteWorkflowPersistentValueStore({ serverUrl, token: "secret" });
    await assert.rejects(store.setValue({ ...entry, value: undefined }), /cannot be undefined/);
    await assert.rejects(store.executeNamespaceMutation(entry, { type: "sing", input: {} }), {
      message: 'Remote Workflow PersistentValue does not support namespace mutation "sing".',
    });
    // The blank token is trimmed to nothing, and the request is refused before it is sent.
    const unconfigured = new RemoteWorkflowPersistentValueStore({ serverUrl, token: " " });
    await assert.rejects(unconfigured.getValue(entry), /requires server database storage/);
    assert.equal(asked, 0);
  });
});

test("without a server every use of a value says what to configure", async (t) => {
  const home = createTemporaryFolder(t);
  // Both folders are the empty temporary one, so no sign-in saved on the machine can supply a
  // server.
  const env = { HOME: home, ORVANTA_CLI_AUTH_DIR: home };
  // The blank first variable wins over the address in the second, so this environment has no
  // server either.
  const blank = {
    ...env,
    WORKFLOW_PERSISTENT_VALUE_SERVER_URL: "",
    ORVANTA_SERVER_URL: "http://server.example",
    ORVANTA_SERVER_ADMIN_KEY: "k",
  };
  for (const variables of [env, blank]) {
    const { getValue, workflow } = openFromEnv(variables);
    for (const use of [() => getValue("a"), () => workflow.withLock!(() => 1)]) {
      await assert.rejects(use, /requires a configured local store/);
    }
  }
});
